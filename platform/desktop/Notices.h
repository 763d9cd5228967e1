#pragma once

#include <QObject>

#include <functional>
#include <map>

class QDBusMessage;

namespace Quillmere {

struct Notice
{
    QString Title;
    QString Text;
    bool Quiet = false; // without sound, and not at all while the user wants no notices
};

/// What becomes of a notice. Any may be missing.
struct NoticeEvents
{
    std::function<void()> Shown;
    std::function<void()> Clicked;
    std::function<void()> Ended; // always, and last
};

/// Notices that the desktop shows on the program's behalf. For the UI thread.
class Notices : public QObject
{
    Q_OBJECT

public:
    Notices();
    /// Takes back what is still shown, without events.
    ~Notices() override;

    /// False, and no events, when the desktop shows no notices.
    bool Show(const Notice& notice, NoticeEvents events);

private slots:
    void TakeClick(uint id, const QString& action);
    void TakeActivation(uint id, const QString& token);
    void TakeEnd(uint id);

private:
    void Ask(const QString& method, const QVariantList& arguments, std::function<void(const QDBusMessage&)> then);

    std::map<uint, NoticeEvents> m_open;
};

}
