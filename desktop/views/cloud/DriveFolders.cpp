#include "desktop/views/cloud/DriveFolders.h"

#include "base/Text.h"
#include "desktop/panels/DialogFrame.h"

namespace Quillmere {

DriveFolders::DriveFolders(Reader read, std::stop_token left)
    : Place(new OverflowText({}, {.V = Center, .FontSize = 13, .Foreground = Colors::Text})),
      Up(DialogFrame::Action("上一级", "ghost", [this] { GoUp(); })),
      More(DialogFrame::Action("加载更多目录", "ghost", [this] { Spawn(this, Read()); })),
      m_read(std::move(read)),
      m_left(std::move(left))
{
    Up->Enable(false);
    More->Show(false);
}

StackPanel* DriveFolders::MakeRows(const QUuid& except)
{
    m_except = except;
    m_rows = new VStack(6);
    Arrived += [this](const CloudPage& page, bool isFirst) {
        if (isFirst)
            m_rows->Clear();
        AddRows(page);
    };
    return m_rows;
}

void DriveFolders::AddRows(const CloudPage& page)
{
    for (const CloudFile& file : page.Items) {
        if (!file.IsDirectory || file.Id == m_except)
            continue;
        Button* row = DialogFrame::DirectoryRow(file.Name, [=, this] { Enter(file); });
        row->setObjectName("folder:" + file.Name);
        row->SetSuccessor(Up);
        m_rows->Add(row);
    }
}

void DriveFolders::Open(std::vector<CloudLocation> path)
{
    m_path = std::move(path);
    m_next = {.Folder = Folder()};
    Place->SetText(PathText());
    if (m_rows)
        m_rows->Clear();
    Spawn(this, Read());
}

void DriveFolders::Open(Reader read, std::vector<CloudLocation> path)
{
    m_read = std::move(read);
    Open(std::move(path));
}

void DriveFolders::Enter(const CloudFile& folder)
{
    std::vector<CloudLocation> path = m_path;
    path.push_back({GuidText(folder.Id), folder.Name});
    Open(std::move(path));
}

void DriveFolders::GoUp()
{
    Open({m_path.begin(), m_path.end() - 1});
}

void DriveFolders::Enable(bool isEnabled)
{
    m_isEnabled = isEnabled;
    EnterPhase(m_phase);
}

QString DriveFolders::PathText() const
{
    QStringList names;
    for (const CloudLocation& folder : m_path)
        names += folder.Name;
    return names.join(" > ");
}

bool DriveFolders::IsBottom() const
{
    return IsReady() && !m_hasMore && m_rows->Children().empty();
}

void DriveFolders::EnterPhase(Phase phase)
{
    m_phase = phase;
    const bool isIdle = m_isEnabled && phase != Phase::Reading;
    Up->Enable(isIdle && m_path.size() > 1);
    More->SetText(phase == Phase::Failed ? "重试" : "加载更多目录");
    More->Show(isIdle && !m_path.empty() && (m_hasMore || phase == Phase::Failed));
    if (m_rows)
        m_rows->Enable(isIdle);
    Changed();
}

Task<> DriveFolders::Read()
{
    const StillMine mine(this, {m_left, m_requests.Begin().Stop});
    EnterPhase(Phase::Reading);
    try {
        const CloudAnswer answer = co_await OnWorker(this, m_read, m_next, mine.Stop());
        if (mine)
            Take(answer);
    } catch (const std::exception&) {
        if (!mine)
            co_return;
        EnterPhase(Phase::Failed);
        Failed(std::current_exception());
    }
}

void DriveFolders::Take(const CloudAnswer& answer)
{
    const bool isFirst = m_next.Page == 1;
    m_next = m_next.Following(answer);
    m_path.back().Id = m_next.Folder;
    m_hasMore = answer.Page.HasMore;
    Arrived(answer.Page, isFirst);
    EnterPhase(Phase::Ready);
}

}
