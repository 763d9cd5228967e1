/*
 * Shows the page number between two buttons that ask for the page before or after. A click only
 * passes the wanted number to `go`; m_page and the label change when the owner calls Tell.
 */
#include "desktop/panels/Pager.h"

#include "ui/Button.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

Pager::Pager(std::function<void(int page)> go)
    : HStack(8),
      m_previous(Add(new Button("上一页", [=, this] { go(m_page - 1); }))),
      m_label(Add(new TextBlock({}, {.FontSize = 12, .Foreground = Colors::Secondary, .V = Center}))),
      m_next(Add(new Button("下一页", [=, this] { go(m_page + 1); })))
{
    m_previous->setObjectName("previous");
    m_next->setObjectName("next");
    for (Button* button : {m_previous, m_next})
        button->Set({.Style = "secondary", .Width = 76, .Height = 32});
    // Both buttons are off until the owner tells the first real state.
    Tell(1, {}, true);
}

void Pager::Tell(int page, std::optional<int> pages, bool isLoading)
{
    m_page = page;
    m_label->SetText("第 " + QString::number(page) + (pages ? " / " + QString::number(*pages) : QString()) + " 页");
    m_previous->Enable(!isLoading && page > 1);
    // Without a page count there is no going forward, while going back needs none.
    m_next->Enable(!isLoading && pages && page < *pages);
}

int Pager::CountPages(int items, int pageSize)
{
    // Rounds up: at 20 a page, 40 items take 2 pages and 41 take 3. The sum is made in 64 bits so
    // that it can't overflow.
    return pageSize > 0 ? std::max(1, int((qint64(items) + pageSize - 1) / pageSize)) : 1;
}

}
