#include "core/pipelines/submissions/SubmissionItems.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "platform/Moves.h"
#include "platform/ReplaceByTmp.h"

#include <algorithm>

namespace Quillmere {

namespace {

/// Brings an item that was read from the file up to date. One that was running is paused now: the program that ran it
/// has ended.
void TakeUp(SubmissionQueueItem& item)
{
    if (item.CloudSource && item.CloudSource->Provider.isNull())
        item.CloudSource->Provider = "baidu";
    if (item.State == "running") {
        item.State = "paused";
        item.Message = "上次上传中断，点击继续后核对并恢复";
    } else if (item.State == "done" && item.ServerStatus.isEmpty() && item.TrackedId()) {
        item.Message = "已提交";
    }
}

}

SubmissionItems::SubmissionItems(const QString& path, std::function<void()> changed)
    : m_path(path), m_changed(std::move(changed)), m_items(Load())
{
}

SubmissionList SubmissionItems::All() const
{
    const std::scoped_lock guard(m_mutex);
    return m_items;
}

void SubmissionItems::Change(const std::function<bool(SubmissionList& items)>& change)
{
    {
        const std::scoped_lock saving(m_saving);
        SubmissionList items;
        {
            const std::scoped_lock guard(m_mutex);
            if (!change(m_items))
                return;
            items = m_items;
        }
        Save(items);
    }
    m_changed();
}

void SubmissionItems::Show(const QUuid& id, const std::function<void(SubmissionQueueItem& item)>& change)
{
    {
        const std::scoped_lock guard(m_mutex);
        if (SubmissionQueueItem* item = FindItem(m_items, id))
            change(*item);
    }
    m_changed();
}

SubmissionList SubmissionItems::Load()
{
    try {
        const auto list = ReadJson<List<SubmissionQueueItem>>(ReadFile(m_path), JsonNames::AsDeclared);
        SubmissionList items = list ? SubmissionList(list->begin(), list->end()) : SubmissionList();
        items.resize(std::min(items.size(), Most));
        std::ranges::for_each(items, TakeUp);
        return items;
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::Json || error.Kind() == ErrorKind::InvalidData)
            MoveAside();
        else
            m_isLocked = error.Kind() != ErrorKind::NotFound;
    }
    m_persistenceFailed = m_isLocked;
    return {};
}

/// Moves a damaged file to a free name.
void SubmissionItems::MoveAside()
{
    for (int number = 1;; number++) {
        try {
            return MoveWithoutReplacing(m_path, m_path + ".damaged" + QString::number(number));
        } catch (const Exception& error) {
            m_isLocked = error.Kind() != ErrorKind::AlreadyExists;
            if (m_isLocked)
                return;
        }
    }
}

void SubmissionItems::Save(const SubmissionList& items)
{
    if (m_isLocked)
        return;
    try {
        MakeFolderOf(m_path);
        ReplaceByTmp(m_path, WriteJson(List(items), JsonNames::AsDeclared));
        m_persistenceFailed = false;
    } catch (const Exception&) {
        m_persistenceFailed = true;
    }
}

SubmissionQueueItem* FindItem(SubmissionList& items, const QUuid& id)
{
    const auto found = std::ranges::find(items, id, &SubmissionQueueItem::Id);
    return found == items.end() ? nullptr : &*found;
}

}
