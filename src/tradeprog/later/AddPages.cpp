#include "tradeprog/later/AddPages.h"

#include "foundation/Dialogs.h"
#include "tradeprog/later/ConditionPage.h"
#include "tradeprog/later/PreOrdersPage.h"
#include "tradeprog/later/WaitingFiles.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog::later {

void AddPages(TMainForm& form) {
    TOrderDesk& desk = form.GetDesk();
    const bool withdrawn = BelongsToAnotherServer(desk);
    auto* prepared = new TPreOrdersPage(desk, withdrawn);
    form.AddPage(QStringLiteral("F9 入[撤]预备指令"), prepared, Qt::Key_F9, true, QStringLiteral("历史成交"));
    form.AddEndWarning([prepared] { return prepared->GetEndWarning(); });

    auto* conditions = new TConditionPage(desk, withdrawn);
    // Without the tab, rows of today's file would be sent unseen.
    const auto isShown = [&desk, conditions] {
        return desk.Settings().HiddenPages || !conditions->IsEmpty();
    };
    form.AddPage(QStringLiteral("自动单"), conditions, {}, isShown());
    QObject::connect(conditions, &TConditionPage::RowsChanged, &form,
                     [&form, conditions, isShown] { form.SetTabVisible(conditions, isShown()); });
    form.AddEndWarning([conditions] { return conditions->GetEndWarning(); });

    const QStringList unknown = prepared->GetUnknown() + conditions->GetUnknown();
    if (unknown.isEmpty()) return;
    const QString text =
        QStringLiteral(
            "上次退出时，以下委托正在发出，结果未知。请在“委托查询”中核对，不要马上重复下单。\n\n") +
        unknown.join(u'\n');
    QMetaObject::invokeMethod(
        &form, [text] { foundation::GetDialogs().ShowMessage(text); }, Qt::QueuedConnection);
}

}  // namespace tradeprog::later
