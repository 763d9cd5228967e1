#pragma once

#include "desktop/panels/coupons/CouponPage.h"
#include "ui/Button.h"

namespace Quillmere {

class ScrollViewer;
class TextBlock;

/// What stands around the pages of the coupon center: their entries, the buttons that turn a history's pages, and the
/// line that tells how things went.
class CouponCenterView : public Border
{
public:
    /// The hint stands beside the title.
    explicit CouponCenterView(const QString& hint);

    void Select(CouponTab tab);
    void FocusTab() { m_selected->FocusVisibly(); }
    /// Shows a page from its beginning.
    void ShowPage(Element* content);
    /// Shows where the user is in a history. Nothing for a page without one.
    void ShowPosition(const std::optional<HistoryPosition>& position);
    /// Says, in place of a page, that it couldn't be read. The buttons that turn it stay as they are.
    void ShowFailure();
    void SetBusy(bool isBusy);
    void Tell(const QString& text, const QColor& color);

    Event<CouponTab> TabChosen;
    Event<Turn> TurnWanted;
    Event<> RefreshWanted;
    Event<> CloseWanted;

private:
    Element* MakeNavigation();
    Button* MakeEntry(CouponTab tab);
    void UpdateButtons();

    std::optional<HistoryPosition> m_position;
    bool m_isBusy = false;

    Button* const m_refresh;
    std::map<CouponTab, Button*> m_entries;
    Button* m_selected = nullptr;
    ScrollViewer* const m_viewer;
    TextBlock* const m_place;
    Button* const m_previous;
    Button* const m_next;
    Element* const m_turns;
    TextBlock* const m_status;
};

}
