#include "tradeprog/papers/AddPages.h"

#include <QAction>
#include <QEvent>

#include "foundation/Dialogs.h"
#include "tradeprog/later/ConditionPage.h"
#include "tradeprog/papers/BillForm.h"
#include "tradeprog/papers/ExchangeGuide.h"
#include "tradeprog/papers/InfoWindows.h"
#include "tradeprog/papers/ServerDate.h"
#include "tradeprog/windows/MainForm.h"
#include "tradeprog/windows/OptionsPage.h"

namespace tradeprog::papers {

namespace {

const QString Help = QStringLiteral("帮助(&H)");

/// Looks for a newer exchange guide whenever the options page is shown.
class TOptionsWatch : public QObject {
public:
    TOptionsWatch(QWidget& options, TGuidePage& guide) : QObject(&options), guide_(&guide) {
        options.installEventFilter(this);
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Show && guide_) guide_->Query();
        return false;
    }

private:
    const QPointer<TGuidePage> guide_;
};

}  // namespace

void AddPages(TMainForm& form) {
    TOrderDesk& desk = form.GetDesk();
    const TClientSettings& settings = desk.Settings();
    auto* guide = new TGuidePage(desk);
    form.AddPage(QStringLiteral("交易所"), guide, {}, settings.HiddenPages);
    if (auto* options = form.findChild<TOptionsPage*>()) new TOptionsWatch(*options, *guide);
    if (auto* conditions = form.findChild<later::TConditionPage*>())
        QObject::connect(conditions, &TQueryPage::Refreshed, guide, &TGuidePage::ReloadExchangeGuide);

    const auto add = [&form](const QString& menu, const QString& caption, auto act) {
        auto* action = new QAction(caption, &form);
        QObject::connect(action, &QAction::triggered, &form, act);
        form.AddCommand(menu, action);
        return action;
    };
    const auto showBill = [&form, &desk] {
        // Not modal, so that the user can trade during a slow download.
        auto* bill = form.findChild<TFormBill*>();
        if (bill == nullptr) bill = new TFormBill(desk, &form);
        dialogs::BringToFront(*bill);
    };
    add({}, QStringLiteral("结算单(&V)"), showBill);
    auto* bill = new QAction(QStringLiteral("结算单"), &form);
    QObject::connect(bill, &QAction::triggered, &form, showBill);
    form.AddListCommand(bill);
    add({}, QStringLiteral("交易商信息(&T)"), [&form, &desk] { ShowClientInfo(desk, &form); });
    add(Help, QStringLiteral("客服热线(&Z)..."), [&form, &settings] { ShowHotline(settings, &form); });
    const auto openSite = [&settings] {
        if (!foundation::GetDialogs().OpenDocument(settings.UserHttpStr))
            foundation::GetDialogs().ShowMessage(
                QStringLiteral("没有程序可以打开 %1").arg(settings.UserHttpStr));
    };
    add(Help, QStringLiteral("关于本公司(&Y)..."), openSite)->setEnabled(!settings.UserHttpStr.isEmpty());
    add(Help, QStringLiteral("关于我们"), [&form] { ShowAboutPicture(&form); });
    add({}, QStringLiteral("进入网站"), openSite)->setEnabled(!settings.UserHttpStr.isEmpty());
    add({}, QStringLiteral("退  出(&R)"), [&form] { form.close(); });
    new TServerDate(form);
}

}  // namespace tradeprog::papers
