#include "dialogs/ProxyOption.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

#include "controls/NumberLine.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

constexpr int LastPort = 65535;

class TfrmProxyOption : public TOkCancelForm {
public:
    TfrmProxyOption(const TProxyOption& option, QWidget* parent)
        : TOkCancelForm(QStringLiteral("代理设置"), parent) {
        use_ = new controls::TCheckBox(QStringLiteral("使用代理服务器"));
        host_ = new QLineEdit(option.Host);
        host_->setInputMethodHints(Qt::ImhLatinOnly);
        port_ = new controls::TNumberLine(option.Port > 0 ? QString::number(option.Port) : QString());
        connect(use_, &QCheckBox::toggled, this, [this](bool on) {
            host_->setEnabled(on);
            port_->setEnabled(on);
        });
        host_->setEnabled(false);
        port_->setEnabled(false);
        use_->setChecked(option.Use);

        auto* form = new QFormLayout;
        form->setSpacing(theme::Margin);
        form->addRow(use_);
        form->addRow(QStringLiteral("地址"), host_);
        form->addRow(QStringLiteral("端口"), port_);
        form->addRow(new QLabel(QStringLiteral("代理只用于资讯和网页，不用于行情。")));
        Contents->addLayout(form);
        setFixedSize(337, sizeHint().height());
    }

    TProxyOption Option() const {
        return {use_->isChecked(), host_->text().trimmed(), port_->text().toInt()};
    }

protected:
    void OkClick() override {
        const TProxyOption option = Option();
        if (!option.Use) return accept();
        if (option.Host.isEmpty() || port_->text().isEmpty())
            return Warn(QStringLiteral("请填写代理服务器的地址和端口."),
                        option.Host.isEmpty() ? host_ : port_);
        if (option.Port < 1 || option.Port > LastPort)
            return Warn(QStringLiteral("端口必须是 1 到 65535 之间的数字."), port_);
        accept();
    }

private:
    QCheckBox* use_;
    QLineEdit* host_;
    QLineEdit* port_;
};

}  // namespace

bool EditProxyOption(TProxyOption& option, QWidget* parent) {
    TfrmProxyOption form(option, parent);
    if (form.exec() != QDialog::Accepted || form.Option() == option) return false;
    option = form.Option();
    foundation::GetDialogs().ShowMessage(QStringLiteral("配置已改变需要重启应用程序."));
    return true;
}

}  // namespace dialogs
