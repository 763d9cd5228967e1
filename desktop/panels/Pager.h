#pragma once

#include "ui/Panels.h"

#include <optional>

namespace Quillmere {

class Button;
class TextBlock;

/// Leads through a list that is shown page by page.
class Pager : public HStack
{
public:
    /// `go` takes the number of the page that the user wants.
    explicit Pager(std::function<void(int page)> go);

    /// `pages` is absent as long as nobody knows how many there are. While a page loads, no other can be asked for.
    void Tell(int page, std::optional<int> pages, bool isLoading);

    /// How many pages the items take: at least one.
    static int CountPages(int items, int pageSize);

private:
    int m_page = 1;
    Button* const m_previous;
    TextBlock* const m_label;
    Button* const m_next;
};

}
