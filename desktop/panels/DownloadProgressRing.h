#pragma once

#include "desktop/panels/DownloadPresentation.h"
#include "ui/Panels.h"

namespace Quillmere {

class Drawing;
class Icon;

/// How far a download is: a ring that closes around an icon of its state.
class DownloadProgressRing : public Grid
{
public:
    explicit DownloadProgressRing(int size, const Properties& properties = {});

    void Render(const DownloadPresentation& download);

private:
    void Draw(QPainter& painter, const QRect& room) const;

    DownloadPhase m_phase = DownloadPhase::Empty;
    std::optional<int> m_percent;
    Drawing* const m_ring;
    Icon* const m_icon;
};

}
