#include "tradedialogs/ServerSettings.h"

#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <algorithm>

#include "controls/NumberLine.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"

namespace tradedialogs {

using controls::TColorCheckBox;
using trading::TProxyParam;
using trading::TServerParam;

namespace {

constexpr int HttpProxy = 4;

void ShowMessage(const QString& text) {
    foundation::GetDialogs().ShowMessage(text);
}

/// The port in a field, or `usual` if the field is empty. 0 if it contains anything else.
int ReadPort(const QLineEdit& edit, int usual) {
    const QString text = edit.text().trimmed();
    return text.isEmpty() ? usual : text.toUShort();
}

/// Tells the user if the field contains no port, and returns false.
bool CheckPort(QLineEdit& edit) {
    if (ReadPort(edit, 1) > 0) return true;
    dialogs::Warn(QStringLiteral("端口“%1”不正确，应该是1到65535的整数").arg(edit.text()), &edit);
    return false;
}

/// A line below a field, which says where its setting has no effect.
QLabel* MakeNote(const QString& text = {}) {
    auto* note = new QLabel(text);
    QPalette colors = note->palette();
    colors.setColor(QPalette::WindowText, controls::theme::DimText);
    note->setPalette(colors);
    return note;
}

class TServerOptionForm : public dialogs::TOkCancelForm {
public:
    TServerOptionForm(const TServerParam& server, bool withKinds, QWidget* parent)
        : TOkCancelForm(QStringLiteral("服务器信息"), parent),
          server_(server),
          LabeledEdit1(new QLineEdit(server.Name)),
          LabeledEdit2(new QLineEdit(server.Host)),
          ComboBox1(new QComboBox),
          LabeledEdit3(new controls::TNumberLine(QString::number(server.TradePort))),
          LabeledEdit4(new controls::TNumberLine(QString::number(server.PricePort))),
          CheckBox1(new TColorCheckBox(QStringLiteral("通讯加密"))) {
        ComboBox1->addItems({QStringLiteral("柜台一"), QStringLiteral("柜台二"), QStringLiteral("柜台三")});
        // For a new counter, the user chooses: with the wrong kind, orders work, but cancels don't.
        ComboBox1->setPlaceholderText(QStringLiteral("请选择"));
        ComboBox1->setCurrentIndex(withKinds && server.Name.isEmpty() ? -1 : std::max(server.JK, 0));
        LabeledEdit2->setInputMethodHints(Qt::ImhLatinOnly);
        CheckBox1->setChecked(server.Encrypt);
        auto* form = new QFormLayout;
        form->addRow(QStringLiteral("服务器名"), LabeledEdit1);
        form->addRow(QStringLiteral("IP地址"), LabeledEdit2);
        form->addRow(QStringLiteral("接口："), ComboBox1);
        form->setRowVisible(ComboBox1, withKinds);
        form->addRow(QStringLiteral("交易端口"), LabeledEdit3);
        form->addRow(QStringLiteral("行情/成交回报端口"), LabeledEdit4);
        form->addRow(QString(), CheckBox1);
        if (withKinds) form->addRow(MakeNote(QStringLiteral("期货柜台的连接不加密，通讯加密不起作用")));
        Contents->addLayout(form);

        if (server.Name.isEmpty()) {
            const auto follow = [this] { ButtonOk->setEnabled(!LabeledEdit1->text().trimmed().isEmpty()); };
            connect(LabeledEdit1, &QLineEdit::textChanged, this, follow);
            follow();
        } else {
            LabeledEdit1->setEnabled(false);
        }
    }

    TServerParam Server() const {
        TServerParam server = server_;
        if (server.Name.isEmpty()) server.Name = LabeledEdit1->text().trimmed();
        server.Host = LabeledEdit2->text().trimmed();
        server.JK = ComboBox1->currentIndex();
        server.TradePort = ReadPort(*LabeledEdit3, trading::DefaultTradePort);
        server.PricePort = ReadPort(*LabeledEdit4, trading::DefaultPushPort);
        server.Encrypt = CheckBox1->isChecked();
        return server;
    }

protected:
    void OkClick() override {
        const QString error =
            server_.Name.isEmpty() ? trading::TServerList::GetNameError(Server().Name) : QString();
        if (!error.isEmpty()) return dialogs::Warn(error, LabeledEdit1);
        if (ComboBox1->currentIndex() < 0) return dialogs::Warn(QStringLiteral("请选择接口"), ComboBox1);
        if (CheckPort(*LabeledEdit3) && CheckPort(*LabeledEdit4)) accept();
    }

private:
    TServerParam server_;
    QLineEdit* LabeledEdit1;
    QLineEdit* LabeledEdit2;
    QComboBox* ComboBox1;
    QLineEdit* LabeledEdit3;
    QLineEdit* LabeledEdit4;
    TColorCheckBox* CheckBox1;
};

class TfrmServerSet : public dialogs::TOkCancelForm {
public:
    TfrmServerSet(trading::TServerList& servers, const QString& name, QWidget* parent)
        : TOkCancelForm(QStringLiteral("服务器参数设置"), parent),
          servers_(servers),
          before_(name),
          ServerList(new QComboBox),
          ProxyTypes(new QComboBox),
          LabeledEditProxyIp(new QLineEdit),
          LabeledEditProxyPort(new controls::TNumberLine),
          LabeledEditProxyUser(new QLineEdit),
          LabeledEditProxyPassword(new QLineEdit),
          CheckBoxProxyNtlm(new TColorCheckBox(QStringLiteral("NTLM"))),
          EditProxyDomain(new QLineEdit) {
        ButtonOk->setText(QStringLiteral("确认"));
        for (QLineEdit* edit : {LabeledEditProxyIp, LabeledEditProxyUser, EditProxyDomain})
            edit->setInputMethodHints(Qt::ImhLatinOnly);
        ServerList->setMinimumContentsLength(18);
        ServerList->addItems(servers_.GetNames());
        ServerList->model()->sort(0);
        ServerList->setCurrentIndex(ServerList->findText(name));
        Contents->addWidget(MakeServerGroup());
        Contents->addWidget(MakeProxyGroup());
    }

    QString Name() const { return ServerList->currentText(); }

protected:
    void OkClick() override {
        const bool hasProxy = ProxyTypes->currentIndex() > 0;
        if (hasProxy && LabeledEditProxyIp->text().trimmed().isEmpty())
            return dialogs::Warn(QStringLiteral("请填写代理地址"), LabeledEditProxyIp);
        if (hasProxy && !CheckPort(*LabeledEditProxyPort)) return;
        const TProxyParam proxy = Proxy();
        servers_.WriteProxy(proxy);
        if (!Name().isEmpty()) servers_.SaveLast(Name());
        accept();
    }

private:
    QGroupBox* MakeServerGroup() {
        auto* group = new QGroupBox(QStringLiteral("服务器设置"));
        auto* column = new QFormLayout(group);
        column->addRow(QStringLiteral("地址"), ServerList);
        auto* buttons = new QHBoxLayout;
        const std::pair<QString, void (TfrmServerSet::*)()> commands[] = {
            {QStringLiteral("增加"), &TfrmServerSet::ButtonAddServerClick},
            {QStringLiteral("修改"), &TfrmServerSet::ButtonChangeServerClick},
            {QStringLiteral("删除"), &TfrmServerSet::ButtonDeleteServerClick}};
        for (const auto& [caption, click] : commands) {
            auto* button = new QPushButton(caption);
            connect(button, &QPushButton::clicked, this, click);
            buttons->addWidget(button);
        }
        column->addRow(buttons);
        return group;
    }

    QGroupBox* MakeProxyGroup() {
        const TProxyParam proxy = servers_.ReadProxy();
        ProxyTypes->addItems({QStringLiteral("不通过代理"), QStringLiteral("Socks4"),
                              QStringLiteral("Socks4A"), QStringLiteral("Socks5"), QStringLiteral("HTTP")});
        ProxyTypes->setCurrentIndex(proxy.Version);
        LabeledEditProxyIp->setText(proxy.Host);
        LabeledEditProxyPort->setText(QString::number(proxy.Port));
        LabeledEditProxyUser->setText(proxy.UserId);
        LabeledEditProxyPassword->setText(proxy.Password);
        LabeledEditProxyPassword->setEchoMode(QLineEdit::Password);
        CheckBoxProxyNtlm->setChecked(proxy.Ntlm);
        EditProxyDomain->setText(proxy.Domain);

        auto* group = new QGroupBox(QStringLiteral("代理设置"));
        auto* form = new QFormLayout(group);
        QLabel* const note = MakeNote();
        form->addRow(QStringLiteral("代理模式"), ProxyTypes);
        form->addRow(note);
        form->addRow(QStringLiteral("代理地址"), LabeledEditProxyIp);
        form->addRow(QStringLiteral("代理端口"), LabeledEditProxyPort);
        form->addRow(QStringLiteral("用户名"), LabeledEditProxyUser);
        form->addRow(QStringLiteral("密码"), LabeledEditProxyPassword);
        form->addRow(QString(), CheckBoxProxyNtlm);
        form->addRow(QStringLiteral("域"), EditProxyDomain);
        const auto follow = [this, form, note] {
            const bool http = ProxyTypes->currentIndex() == HttpProxy;
            note->setText(http ? QStringLiteral("交易不支持HTTP代理，会直接连接")
                          : servers_.HasKinds()
                              ? QStringLiteral("只用于做市交易和远期交易，期货柜台和行情直接连接")
                              : QString());
            form->setRowVisible(note, !note->text().isEmpty());
            form->setRowVisible(CheckBoxProxyNtlm, http);
            form->setRowVisible(EditProxyDomain, http);
            EditProxyDomain->setEnabled(http && CheckBoxProxyNtlm->isChecked());
        };
        connect(ProxyTypes, &QComboBox::currentIndexChanged, this, follow);
        connect(CheckBoxProxyNtlm, &QCheckBox::toggled, this, follow);
        follow();
        return group;
    }

    TProxyParam Proxy() const {
        return {LabeledEditProxyIp->text().trimmed(),
                ReadPort(*LabeledEditProxyPort, TProxyParam().Port),
                LabeledEditProxyUser->text(),
                LabeledEditProxyPassword->text(),
                EditProxyDomain->text(),
                CheckBoxProxyNtlm->isChecked(),
                ProxyTypes->currentIndex()};
    }

    void ButtonAddServerClick() {
        TServerParam server;
        if (!EditServerEntry(server, servers_.HasKinds(), this)) return;
        // In the file, "main" would take the place of "Main".
        while (ServerList->findText(server.Name, Qt::MatchFixedString) >= 0) {
            ShowMessage(QStringLiteral("服务名已经存在"));
            server.Name.clear();
            if (!EditServerEntry(server, servers_.HasKinds(), this)) return;
        }
        servers_.Add(server.Name);
        servers_.WriteServer(server);
        ServerList->addItem(server.Name);
        ServerList->model()->sort(0);
        ServerList->setCurrentIndex(ServerList->findText(server.Name));
    }

    void ButtonChangeServerClick() {
        if (Name().isEmpty()) return;
        TServerParam server = servers_.ReadServer(Name());
        if (EditServerEntry(server, servers_.HasKinds(), this)) servers_.WriteServer(server);
    }

    void ButtonDeleteServerClick() {
        if (Name().isEmpty()) return;
        if (!foundation::GetDialogs().AskBeforeDestroying(
                QStringLiteral("确定马上删除服务器“%1”？\n以后按“取消”也不能恢复它。").arg(Name())))
            return;
        servers_.Delete(Name());
        ServerList->removeItem(ServerList->currentIndex());
        // Otherwise, 确认 would choose the next server in the list.
        ServerList->setCurrentIndex(ServerList->findText(before_));
        ServerList->setFocus();  // a further Enter would delete that server
        ShowMessage(QStringLiteral("已经删除"));
    }

    trading::TServerList& servers_;
    const QString before_;  // the server that was chosen when the window opened
    QComboBox* ServerList;
    QComboBox* ProxyTypes;
    QLineEdit* LabeledEditProxyIp;
    QLineEdit* LabeledEditProxyPort;
    QLineEdit* LabeledEditProxyUser;
    QLineEdit* LabeledEditProxyPassword;
    TColorCheckBox* CheckBoxProxyNtlm;
    QLineEdit* EditProxyDomain;
};

}  // namespace

bool ShowServerSettings(trading::TServerList& servers, QString& name, QWidget* parent) {
    TfrmServerSet form(servers, name, parent);
    if (form.exec() != QDialog::Accepted) return false;
    name = form.Name();
    return true;
}

bool EditServerEntry(trading::TServerParam& server, bool withKinds, QWidget* parent) {
    TServerOptionForm form(server, withKinds, parent);
    if (form.exec() != QDialog::Accepted) return false;
    server = form.Server();
    return true;
}

}  // namespace tradedialogs
