/*
 * Puts back, up and the path side by side above a file list. It keeps no history: clicks on the
 * two buttons come out as `BackWanted` and `UpWanted`, and a chosen part of the path goes straight
 * to `open`. Its owner has to answer with `ShowPath` and `Enable`, as neither button changes state
 * by itself.
 */
#include "desktop/views/FolderPath.h"

#include "desktop/panels/BreadcrumbBar.h"
#include "ui/Button.h"
#include "ui/Icon.h"

namespace Quillmere {

FolderPath::FolderPath(Window& frame, std::function<void(const QString& key)> open)
    : Columns("30,30,*", {.Spacing = 6}),
      m_back(Add(ToolButton(AppIconKind::ChevronLeft, "返回", [this] { BackWanted(); }))),
      m_up(Add(ToolButton(AppIconKind::ChevronUp, "上一级", [this] { UpWanted(); }))),
      m_path(Add(new BreadcrumbBar(std::move(open), [&frame] { return &frame; })))
{
    m_back->setObjectName("back");
    m_up->setObjectName("up");
    m_path->setObjectName("breadcrumbs");
}

void FolderPath::ShowPath(std::vector<BreadcrumbSegment> segments, const QString& whole)
{
    m_path->SetSegments(std::move(segments), whole);
}

void FolderPath::Enable(bool canGoBack, bool canGoUp)
{
    m_back->Enable(canGoBack);
    m_up->Enable(canGoUp);
}

Button* ToolButton(AppIconKind icon, const QString& toolTip, std::function<void()> click)
{
    return new Button(new Icon(icon, 18, Colors::Secondary), std::move(click),
                      {.Size = {30, 30}, .Padding = 0, .V = Center, .Style = "flat", .ToolTip = toolTip});
}

}
