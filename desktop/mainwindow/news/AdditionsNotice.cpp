/*
 * A timer calls Check every five minutes, which starts Ask unless the user was told today, a
 * request is running or the last one is too recent. Ask fetches what was added since the stored
 * cursor, and Tell turns it into a desktop notice. The checkpoint file has the last word on
 * whether this copy of the program may show it, and what it holds afterwards becomes m_last.
 */
#include "desktop/mainwindow/news/AdditionsNotice.h"

#include "base/Text.h"
#include "core/service/News.h"
#include "desktop/mainwindow/MainWindowState.h"

#include <QDateTime>
#include <QLocale>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto Pause = 5min;
constexpr qsizetype LongestTitle = 44;

// The day in the user's own time zone: 20:00 UTC on 3 March is 4 March at UTC+8.
QDate DayOf(const DateTime& time)
{
    return QDateTime::fromMSecsSinceEpoch(time.ToUnixTime().count()).date();
}

QString TextAbout(const CatalogAdditionPage& additions)
{
    QString text = CatalogAdditionsDateLabel(additions) + " · 新增 " +
                   QLocale(QLocale::Chinese).toString(additions.Total) + " 份可下载资料";
    if (!additions.Items.IsEmpty()) {
        const QString title = additions.Items[0].Title.simplified();
        text += "\n" + Truncated(title, LongestTitle) + (title.size() > LongestTitle ? "…" : "");
    }
    return text + "\n点击查看本次新增";
}

}

QString CatalogAdditionsDateLabel(const CatalogAdditionPage& additions)
{
    if (!additions.FirstAt || !additions.LastAt)
        return "近 7 天";
    const QDate first = DayOf(*additions.FirstAt), last = DayOf(*additions.LastAt);
    // Leaves out what both days share: 28 March to 2 April gives "3 月 28 日至4 月 2 日", and a single
    // day gives "3 月 3 日".
    if (first.year() != last.year())
        return first.toString("yyyy 年 M 月 d 日至") + last.toString("yyyy 年 M 月 d 日");
    if (first.month() != last.month())
        return first.toString("M 月 d 日至") + last.toString("M 月 d 日");
    return first == last ? first.toString("M 月 d 日") : first.toString("M 月 d–") + last.toString("d 日");
}

AdditionsNotice::AdditionsNotice(MainWindowState& state, Setup setup)
    : m_state(state),
      m_setup(std::move(setup)),
      m_file(state.DataFolder + "/catalog-additions-checkpoint.txt"),
      m_last(CatalogAdditionsCheckpoint::Read(m_file))
{
    m_timer.callOnTimeout([this] { Check(); });
    m_timer.start(Pause);
}

void AdditionsNotice::Check()
{
    const bool isToldToday = m_last && m_last->Date == QDate::currentDate(); // a later day comes from a wrong clock
    // m_next starts out expired, so the first check needn't wait for a pause to end.
    if (!isToldToday && !m_isAsking && m_next.hasExpired() && m_setup.CanShow())
        Spawn(this, Ask());
}

Task<> AdditionsNotice::Ask()
{
    m_isAsking = true;
    try {
        const CatalogAdditionPage additions = co_await OnWorker(this, &LibraryClient::CatalogAdditions, m_state.Client,
                                                                m_last ? m_last->Cursor : "", QString(), 1, 1);
        // With nothing new the checkpoint stays untouched, so the day's notice is still to come
        // and the service is asked again after the pause.
        if (additions.Total > 0)
            co_await Tell(additions);
    } catch (const std::exception&) {
        // It can wait.
    }
    // Reached after a failure too, as the exception ends above. The pause counts from the end of
    // the request, however long that took.
    m_next.setRemainingTime(Pause);
    m_isAsking = false;
}

Task<> AdditionsNotice::Tell(CatalogAdditionPage additions)
{
    const AdditionsRange range{additions.After, additions.Through};
    const QString text = TextAbout(additions);
    const auto show = [&] {
        // The desktop may keep the notice longer than this object lives.
        return m_setup.CanShow() && m_setup.Show("资料上新", text, [range, open = m_setup.Open] { open(range); });
    };
    const auto outcome = co_await CatalogAdditionsCheckpoint::TryDispatch(
        this, m_file, m_last, {QDate::currentDate(), additions.Through}, show);
    // Taken over even when nothing was shown: if another copy has told the user today, Check now
    // keeps quiet for the rest of the day.
    m_last = outcome.Stored;
    if (!outcome.IsDispatched)
        co_return;
    m_lastText = text;
    m_setup.Shown(range);
}

}
