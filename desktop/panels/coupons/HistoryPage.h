#pragma once

#include "core/commerce/OrderRecords.h"
#include "desktop/panels/coupons/CouponPage.h"
#include "desktop/panels/coupons/CouponVisuals.h"
#include "ui/WorkspaceVisuals.h"

#include <QVariant>

#include <algorithm>

namespace Quillmere {

/// How many items of a history stand on a page.
constexpr size_t HistoryPageSize = 10;

/// A page with a history whose items are the cursors to those after them.
template <class Item>
class HistoryPage : public CouponPage
{
public:
    using Cursor = decltype(Item::Id);

    HistoryPage(const Setup& setup, const QString& title) : CouponPage(setup), m_title(title) {}

    Task<Element*> Read(Turn turn) override
    {
        const List<Item> items = co_await ReadFrom(m_pager.CursorFor(turn));
        m_count = std::min(items.size(), HistoryPageSize);
        m_pager.Take(turn, items.size() > m_count ? std::optional(items[m_count - 1].Id) : std::nullopt);
        auto* content = new VStack(10, {CouponVisuals::Heading(m_title)});
        for (size_t i = 0; i < m_count; i++)
            content->Add(Show(items[i]))->setObjectName(QVariant(items[i].Id).toString());
        if (m_count == 0)
            content->Add(
                WorkspaceVisuals::Empty("暂无" + m_title, Position()->HasPrevious ? "可返回上一页，或刷新记录。" : ""));
        co_return content;
    }

    std::optional<HistoryPosition> Position() const override { return m_pager.Position(m_count); }

protected:
    /// Reads the items after `cursor`: more than a page holds, if there are more.
    virtual Task<List<Item>> ReadFrom(Cursor cursor) = 0;
    virtual Element* Show(const Item& item) = 0;

private:
    const QString m_title;
    HistoryPager<Cursor> m_pager;
    size_t m_count = 0;
};

}
