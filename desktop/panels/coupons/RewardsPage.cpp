/*
 * Shows what submissions have earned, page by page, from a list that is fetched in one piece. Read
 * loads it for Stay and First and goes to the first page; Next and Previous only move m_page over
 * the list at hand. First and End cut the page out of it, and Position tells from the same numbers
 * which turns are possible.
 */
#include "core/commerce/WalletRecords.h"
#include "desktop/panels/coupons/HistoryPage.h"

namespace Quillmere {

namespace {

using namespace CouponVisuals;
using WorkspaceVisuals::Note;

// The note at the end of Read names this number too.
constexpr size_t MostRewards = 100;

QString Offer(std::optional<int> coupons)
{
    // No number, or a negative one, promises nothing; 0 means that rewards are stopped.
    if (!coupons || *coupons < 0)
        return "奖励数量以实际发放记录为准。";
    return *coupons == 0 ? "当前投稿奖励已停用。"
                         : "每份通过审核并正式发布的非重复资料，奖励 " + QString::number(*coupons) + " 张Tarvane券。";
}

QString State(const QString& status)
{
    return status == "credited" ? "已到账" : status == "unavailable" ? "暂无法核对" : "处理中";
}

Element* Show(const CouponReward& reward)
{
    return Entry({Bold(State(reward.Status)), Note("投稿编号 " + reward.SubmissionId)},
                 {Bold("+" + QString::number(reward.RewardCount) + " 张", 14,
                       reward.Status == "credited" ? Colors::Success : Colors::Secondary)});
}

/// All of the history comes at once. Its pages are turned without the service.
class RewardsPage : public CouponPage
{
public:
    using CouponPage::CouponPage;

    Task<Element*> Read(Turn turn) override
    {
        if (!IsAtHand(turn)) {
            m_rewards =
                co_await Ask([](const CouponCall& call) { return call.Client.CouponRewards(call.Session, call.Stop); });
            // Reached only when the request has succeeded, so a failed one leaves list and page as
            // they were.
            m_page = 0;
        }
        // The turn must be one that Position allows, as m_page isn't bounded here.
        m_page += turn == Turn::Next ? 1 : turn == Turn::Previous ? -1 : 0;
        auto* content = new VStack(8, {WorkspaceVisuals::Header("投稿奖励", Offer(m_rewards.SubmissionRewardCoupons))});
        for (size_t i = First(); i < End(); i++)
            content->Add(Show(m_rewards.Items[i]))->setObjectName(m_rewards.Items[i].SubmissionId);
        if (First() == End())
            content->Add(WorkspaceVisuals::Empty("暂无投稿奖励"));
        content->Add(Note(Count() == MostRewards ? "显示最近 100 条奖励记录。" : ""));
        co_return content;
    }

    std::optional<HistoryPosition> Position() const override
    {
        // If a page held 20, the third page of 45 rewards would begin at 40, show 5 and have no
        // next.
        return HistoryPosition{m_page + 1, int(End() - First()), m_page > 0, End() < Count()};
    }
    bool IsAtHand(Turn turn) const override { return turn == Turn::Next || turn == Turn::Previous; }

private:
    size_t Count() const { return std::min(m_rewards.Items.size(), MostRewards); }
    size_t First() const { return size_t(m_page) * HistoryPageSize; }
    size_t End() const { return std::min(Count(), First() + HistoryPageSize); }

    CouponRewardPage m_rewards;
    int m_page = 0;
};

}

std::unique_ptr<CouponPage> MakeRewardsPage(const CouponPage::Setup& setup)
{
    return std::make_unique<RewardsPage>(setup);
}

}
