#include "tradeprog/later/AddPages.h"

#include <QTimer>

#include "foundation/Dialogs.h"
#include "platform/InstanceLock.h"
#include "tradeprog/later/ConditionPage.h"
#include "tradeprog/later/PreOrdersPage.h"
#include "tradeprog/later/WaitingFiles.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog::later {
namespace {

constexpr int LookInterval = 1000;
constexpr int TimeToHear = 3000;  // in ms, for the other program to learn of this logon and to end

/// Lets only one of several programs of a user watch, save and send waiting orders: the one that holds the
/// lock. The others show them, and one takes over when the first has ended.
class TKeeper : public QObject {
public:
    TKeeper(TMainForm& form, TPreOrdersPage& prepared, TConditionPage& conditions)
        : QObject(&form),
          prepared_(prepared),
          conditions_(conditions),
          lock_(std::make_unique<platform::TInstanceLock>(LockName(form.GetDesk().Logon().User))) {
        // The user has logged on elsewhere. This program ends, and another one may take over at once.
        connect(&form.GetDesk(), &TOrderDesk::LoggedOut, this, [this] { lock_.reset(); });
        connect(lock_.get(), &platform::TInstanceLock::Taken, this, [this] { Begin(false); });
        connect(&look_, &QTimer::timeout, this, [this] {
            prepared_.Query();
            conditions_.Query();
        });
        if (lock_->TakeOrWait())
            Begin(true);
        else
            WaitForOther();
    }

private:
    void WaitForOther() {
        look_.start(LookInterval);
        QTimer::singleShot(TimeToHear, this, [this] {
            // A program at another server isn't told of this logon, and rightly runs on.
            if (look_.isActive() && conditions_.IsWatchedHere())
                foundation::GetDialogs().Tell(OtherHangsText, foundation::EMessageKind::Urgent);
        });
    }
    void Begin(bool isStart) {
        look_.stop();
        QStringList unknown = prepared_.Begin();
        conditions_.Begin(isStart);
        unknown += conditions_.GetUnknown();
        const auto tell = [this, unknown] {
            if (!unknown.isEmpty())
                foundation::GetDialogs().Tell(
                    QStringLiteral("上次退出时，以下委托正在发出，结果未知。请在“委托查询”中核对，"
                                   "不要马上重复下单。\n\n") +
                        unknown.join(u'\n'),
                    foundation::EMessageKind::Urgent);
            conditions_.AskAboutPaused();
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);  // when the main window is shown
    }

    TPreOrdersPage& prepared_;
    TConditionPage& conditions_;
    std::unique_ptr<platform::TInstanceLock> lock_;
    QTimer look_;
};

}  // namespace

void AddPages(TMainForm& form) {
    TOrderDesk& desk = form.GetDesk();
    auto* prepared = new TPreOrdersPage(desk);
    form.AddPage(QStringLiteral("F9 入[撤]预备指令"), prepared, Qt::Key_F9, true, QStringLiteral("历史成交"));
    form.AddEndWarning([prepared] { return prepared->GetEndWarning(); });

    auto* conditions = new TConditionPage(desk);
    // While there are rows, the tab is shown: otherwise they would be sent unseen.
    const auto isShown = [&desk, conditions] {
        return desk.Settings().HiddenPages || !conditions->IsEmpty();
    };
    form.AddPage(QStringLiteral("自动单"), conditions, {}, isShown());
    QObject::connect(conditions, &TConditionPage::RowsChanged, &form,
                     [&form, conditions, isShown] { form.SetTabVisible(conditions, isShown()); });
    form.AddEndWarning([conditions] { return conditions->GetEndWarning(); });

    new TKeeper(form, *prepared, *conditions);
}

}  // namespace tradeprog::later
