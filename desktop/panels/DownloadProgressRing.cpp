/*
 * Draws a download's progress as an arc on a grey circle, with an icon in the middle. Render keeps
 * the phase and the percentage and asks for a repaint only when one of them has changed; Draw
 * later works from these two members alone. Icon and arc both take their colour from SignOf, so
 * they match.
 */
#include "desktop/panels/DownloadProgressRing.h"

#include "ui/Drawing.h"
#include "ui/Icon.h"
#include "ui/Theme.h"

namespace Quillmere {

namespace {

// The ring's measures, on a square of 32 × 32.
constexpr double Square = 32;
// With half the stroke the ring reaches 13.9 from the centre, which leaves 2.1 free up to the edge
// of the square.
constexpr double Radius = 13;
constexpr double StrokeWidth = 1.8;

// The icon's part of the ring's size: a ring of 34 gets an icon of 16.
constexpr double IconShare = 0.48;

struct Sign
{
    AppIconKind Icon;
    QColor Color;
};

Sign SignOf(DownloadPhase phase, bool isPercentKnown)
{
    switch (phase) {
    case DownloadPhase::Preparing: return {AppIconKind::More, Colors::Accent};
    case DownloadPhase::Downloading:
        return {isPercentKnown ? AppIconKind::Download : AppIconKind::More, Colors::Accent};
    case DownloadPhase::Paused: return {AppIconKind::Pause, Colors::Warning};
    case DownloadPhase::Failed: return {AppIconKind::Close, Colors::Error};
    case DownloadPhase::Completed: return {AppIconKind::Check, Colors::Success};
    case DownloadPhase::Empty:
    case DownloadPhase::Canceled: break;
    }
    return {AppIconKind::Download, Colors::Secondary};
}

}

DownloadProgressRing::DownloadProgressRing(int size, const Properties& properties)
    : Grid("*", "*", properties),
      m_ring(Add(new Drawing([this](QPainter& painter, const QRect& room) { Draw(painter, room); }))),
      m_icon(
          Add(new Icon(AppIconKind::Download, qRound(size * IconShare), Colors::Secondary, {.H = Center, .V = Center})))
{
    Set({.Width = size, .Height = size, .H = Center, .V = Center, .HitTest = false});
}

void DownloadProgressRing::Render(const DownloadPresentation& download)
{
    // While preparing, a percentage already known is held back, so the arc first appears with the
    // download itself.
    const std::optional<int> percent = download.Phase == DownloadPhase::Preparing ? std::nullopt : download.Percent();
    // A first Render of an empty download ends here, too. The icon from the constructor is already
    // the one that SignOf gives for Empty.
    if (download.Phase == m_phase && percent == m_percent)
        return;
    m_phase = download.Phase;
    m_percent = percent;
    const Sign sign = SignOf(m_phase, percent.has_value());
    m_icon->Apply(sign.Icon, sign.Color);
    m_ring->update();
}

void DownloadProgressRing::Draw(QPainter& painter, const QRect& room) const
{
    if (m_phase == DownloadPhase::Empty)
        return;
    painter.translate(room.topLeft());
    // From here on all measures are in units of the square, the stroke's width included: at 64
    // pixels everything doubles.
    painter.scale(room.width() / Square, room.height() / Square);
    const QRectF circle(Square / 2 - Radius, Square / 2 - Radius, 2 * Radius, 2 * Radius);
    painter.setPen(QPen(Colors::Border, StrokeWidth));
    painter.drawEllipse(circle);
    // This also covers an absent percentage, which the arc below must not read. A canceled
    // download keeps the bare circle.
    if (m_percent.value_or(0) <= 0 || m_phase == DownloadPhase::Canceled)
        return;
    painter.setPen(QPen(SignOf(m_phase, true).Color, StrokeWidth, Qt::SolidLine, Qt::RoundCap));
    constexpr int top = 90 * 16, wholeTurn = 360 * 16; // counter-clockwise from the right
    // Qt counts in sixteenths of a degree, and a negative span runs clockwise. 25% gives -1440, a
    // quarter turn from the top to the right.
    painter.drawArc(circle, top, -wholeTurn * *m_percent / 100);
}

}
