/*
 * Keeps the picture in step with the account. The account's events lead to Follow, which starts a
 * load only when the user differs from m_user. Load shows the copy on the disk first and asks the
 * service only if that copy is old or unusable. File and network work runs on workers, while
 * m_user and m_picture change outside them.
 */
#include "desktop/mainwindow/account/UserAvatar.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/panels/AccountVisuals.h"

#include <QDateTime>
#include <QFileInfo>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto Lifetime = 24h;
constexpr auto LongestWait = 15s;

struct KeptPicture
{
    QImage Picture;
    bool IsFresh = false;
};

QString PathOf(const QString& dataFolder, const QString& user)
{
    // The hash turns the user's id into a name of fixed length without characters that a path
    // can't take.
    return dataFolder + "/Avatars/" + Digest::Of(Digest::Sha256, user.toUtf8()).toHex().toUpper() + ".img";
}

KeptPicture ReadKept(const QString& path)
{
    try {
        const QImage picture = AccountAvatarView::Read(ReadFile(path, Avatars::LongestPicture));
        // A file written 23 hours ago is fresh, one of 25 hours is still shown but fetched anew.
        const bool isFresh = QFileInfo(path).lastModified() > QDateTime::currentDateTime().addDuration(-Lifetime);
        return {picture, !picture.isNull() && isFresh};
    } catch (const Exception&) {
        return {};
    }
}

QImage Fetch(const std::shared_ptr<LibraryClient>& client, const QString& session, const QString& path,
             std::stop_token stop)
{
    const std::optional<QByteArray> file = client->AvatarPicture(session, stop);
    const QImage picture = AccountAvatarView::Read(file.value_or(QByteArray()));
    // Only a picture that can be decoded replaces the file, so a bad answer leaves the old copy in
    // place.
    if (!picture.isNull()) {
        MakeFolderOf(path);
        ReplaceFile(path, *file);
    }
    return picture;
}

}

UserAvatar::UserAvatar(MainWindowState& state) : m_state(state)
{
    state.User.Changed.Add(this, [this] { Follow(); });
    state.User.Updated.Add(this, [this] { Follow(); });
}

void UserAvatar::Follow()
{
    const Account& account = m_state.User;
    const QString user = account.IsSignedIn() && account.User()->BaiduBound ? account.User()->Id : "";
    // Both events may come again for the same user; then the picture and any running load stay.
    if (std::exchange(m_user, user) == user)
        return;
    // Needed here too, since without a new user no Load follows that would end the old one.
    m_loads.Begin();
    Show({});
    if (!user.isEmpty())
        Spawn(this, Load(user));
}

void UserAvatar::Show(const QImage& picture)
{
    m_picture = picture;
    Changed();
}

Task<> UserAvatar::Load(QString user)
{
    const std::stop_token replaced = m_loads.Begin().Stop;
    // Covers replacement and the time limit; `replaced` alone is asked for at the end, where the
    // two must be told apart.
    const StillMine mine(this, {replaced, StopAfter(this, LongestWait)});
    const QString path = PathOf(m_state.DataFolder, user);
    const KeptPicture kept = co_await OnWorker(this, &ReadKept, path);
    if (!mine)
        co_return;
    if (!kept.Picture.isNull())
        Show(kept.Picture);
    if (kept.IsFresh)
        co_return;
    try {
        const QImage picture =
            co_await OnWorker(this, &Fetch, m_state.AccountClient, m_state.User.Token(), path, mine.Stop());
        if (mine && !picture.isNull())
            Show(picture);
    } catch (const Exception&) { // without a picture, or with the old one
    }
    // With m_user empty, the next account event counts as a change and loads again. After a
    // replacement m_user belongs to the newer load and must stay.
    if (!replaced.stop_requested() && m_picture.isNull())
        m_user.clear(); // it may come when the account is read next
}

}
