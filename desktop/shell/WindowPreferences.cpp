/*
 * Keeps the main window's size, place and chosen views in a JSON file, and brings the window back
 * onto the present screens. TakePlacement fills in what Save writes. RestorePlacement reads only X
 * and Y and starts from the window's present size, so Width and Height must be applied to the
 * window before it.
 */
#include "desktop/shell/WindowPreferences.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "ui/Window.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

#include <algorithm>

namespace Quillmere {

namespace {

/// Room that stays free for the window's title bar.
constexpr int FreeRoom = 40;

/// The longest side that is believed: more than any screen has, and small enough to calculate with.
constexpr double LongestSide = 100'000;

// Clamping gives the area's nearest point, so a point inside has distance 0. One at x = 2019
// beside an area that ends at 1919 is 100 away.
double Distance(const QRect& area, const QPointF& point)
{
    const double x = std::clamp(point.x(), double(area.left()), double(area.right()));
    const double y = std::clamp(point.y(), double(area.top()), double(area.bottom()));
    return QLineF(point, {x, y}).length();
}

QRect NearestWorkArea(const QPointF& point)
{
    const QList<QScreen*> screens = QGuiApplication::screens();
    const auto distance = [&](const QScreen* screen) { return Distance(screen->geometry(), point); };
    // Needs at least one screen. Distances go by whole screens, but the answer leaves out panels
    // and docks.
    return (*std::ranges::min_element(screens, {}, distance))->availableGeometry();
}

/// The place nearest to `wanted` that keeps `length` between the ends. Where it is too long, the first end counts.
int Fit(double wanted, int first, int last, int length)
{
    // Between 0 and 1920, a length of 800 wanted at 1500 lands at 1120. For a length of 2000 the
    // upper limit would be -80; `max` raises it to 0, as clamp needs ordered limits.
    return int(std::clamp(wanted, double(first), double(std::max(first, last - length))));
}

}

WindowPreferences WindowPreferences::Load(const QString& path)
{
    try {
        auto preferences =
            ReadJson<WindowPreferences>(ReadFile(path), JsonNames::AsDeclared).value_or(WindowPreferences());
        // X and Y stay as read, since RestorePlacement fits them to a screen.
        for (double* length : {&preferences.Width, &preferences.Height})
            *length = std::clamp(*length, 0., LongestSide);
        return preferences;
    } catch (const Exception&) {
        return {};
    }
}

void WindowPreferences::Save(const QString& path, bool rethrow) const
{
    try {
        MakeFolderOf(path);
        ReplaceFile(path, WriteJson(*this, JsonNames::AsDeclared));
    } catch (const Exception& error) {
        if (rethrow || !IsFileError(error.Kind()))
            throw;
    }
}

void WindowPreferences::TakePlacement(const QWidget& window)
{
    Width = window.width();
    Height = window.height();
    X = Window::HavePlaces() ? std::optional<double>(window.x()) : std::nullopt;
    Y = Window::HavePlaces() ? std::optional<double>(window.y()) : std::nullopt;
}

void WindowPreferences::RestorePlacement(QWidget& window) const
{
    const QRect area = X && Y ? NearestWorkArea({*X, *Y}) : QGuiApplication::primaryScreen()->availableGeometry();
    // The window's height leaves out its title bar, so room for that is taken off here.
    const QSize room = area.size() - QSize(0, FreeRoom);
    // Must come before the resize, which can't go below the minimum height.
    window.setMinimumHeight(std::min(window.minimumHeight(), room.height()));
    window.resize(window.size().boundedTo(room));
    if (!Window::HavePlaces())
        return;
    const QPoint middle = QRect(area.topLeft(), room).center() - window.rect().center();
    window.move(Fit(X.value_or(middle.x()), area.left(), area.left() + room.width(), window.width()),
                Fit(Y.value_or(middle.y()), area.top(), area.top() + room.height(), window.height()));
}

}
