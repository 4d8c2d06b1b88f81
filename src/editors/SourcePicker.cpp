#include "editors/SourcePicker.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFileInfo>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

#include "controls/NumberLine.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "pages/CodePicker.h"

namespace editors {

using datacenter::TQuoteCode;
using foundation::K;

namespace {

const QStringList& FieldNames() {
    static const QStringList names =
        QStringLiteral("开盘价 收盘价 最高价 最低价 成交量 持仓量 均价").split(u' ');
    return names;
}

/// A dialog for a text, which is chosen with the button beside it, and a second value below.
class TFrmParamSelect : public dialogs::TOkCancelForm {
protected:
    TFrmParamSelect(const QString& title, const char* textLabel, const char* secondLabel, QWidget* second,
                    QWidget* parent)
        : TOkCancelForm(title, parent), Text(new QLineEdit), Button(new QPushButton(QStringLiteral("..."))) {
        Button->setFixedWidth(36);
        Button->setAutoDefault(false);
        connect(Button, &QPushButton::clicked, this, [this] { Choose(); });
        auto* row = new QHBoxLayout;
        row->addWidget(Text, 1);
        row->addWidget(Button);
        auto* form = new QFormLayout;
        form->addRow(K(textLabel) + u'：', row);
        form->addRow(K(secondLabel) + u'：', second);
        Contents->addLayout(form);
        setFixedSize(360, sizeHint().height());
    }
    virtual void Choose() = 0;

    QLineEdit* Text;
    QPushButton* Button;
};

class TCodeSource : public TFrmParamSelect {
public:
    TCodeSource(datacenter::TMarketServices& services, const QString& present, QWidget* parent)
        : TFrmParamSelect(K("str29"), "str29", "str100", new QComboBox, parent),
          services_(services),
          fields_(findChild<QComboBox*>()) {
        fields_->addItems(FieldNames());
        fields_->setCurrentText(present.section(u'_', -1));
        Text->setReadOnly(true);
        Text->setFocusPolicy(Qt::NoFocus);
        Button->setFocus();
        SetCode(datacenter::ParseCodeKey(present.section(u'_', 0, -2)));
    }

    QString Source() const {
        return QStringLiteral("%1|%2_%3").arg(code_.Market).arg(code_.Code, fields_->currentText());
    }

protected:
    void Choose() override {
        const TQuoteCode code = pages::SelectQuoteCode(services_, this);
        if (!code.IsEmpty()) SetCode(code);
    }
    void OkClick() override {
        if (!code_.IsEmpty()) return accept();
        foundation::GetDialogs().ShowMessage(K("str104"), K("str9"));
    }

private:
    void SetCode(const TQuoteCode& code) {
        code_ = code;
        if (code.IsEmpty()) return;
        Text->setText(services_.Codes.GetTradeCode(code) + u' ' + services_.Codes.GetCodeName(code));
    }

    datacenter::TMarketServices& services_;
    QComboBox* fields_;
    TQuoteCode code_;
};

class TFileSource : public TFrmParamSelect {
public:
    TFileSource(const QString& present, QWidget* parent)
        : TFileSource(present, new controls::TNumberLine(QStringLiteral("2")), parent) {}

    QString Source() const { return Text->text() + u'|' + number_->text().trimmed(); }

protected:
    void Choose() override {
        const QString file =
            foundation::GetDialogs().AskOpenFile(K("str101"), Text->text(), QStringLiteral("所有文件 (*)"));
        if (!file.isEmpty()) Text->setText(file);
    }
    void OkClick() override {
        bool isNumber = false;
        const int number = number_->text().trimmed().toInt(&isNumber);
        const char* complaint = !QFileInfo(Text->text()).isFile() ? "str105"
                                : !isNumber || number < 0         ? "str106"
                                                                  : nullptr;
        if (!complaint) return accept();
        foundation::GetDialogs().ShowMessage(K(complaint), K("str9"));
    }

private:
    TFileSource(const QString& present, QLineEdit* number, QWidget* parent)
        : TFrmParamSelect(K("str101"), "str102", "str103", number, parent), number_(number) {
        if (!present.contains(u'|')) return;
        Text->setText(present.section(u'|', 0, -2));
        number_->setText(present.section(u'|', -1));
    }

    QLineEdit* number_;
};

}  // namespace

QString PickCodeSource(datacenter::TMarketServices& services, const QString& present, QWidget* parent) {
    TCodeSource form(services, present, parent);
    return form.exec() == QDialog::Accepted ? form.Source() : QString();
}

QString PickFileSource(const QString& present, QWidget* parent) {
    TFileSource form(present, parent);
    return form.exec() == QDialog::Accepted ? form.Source() : QString();
}

}  // namespace editors
