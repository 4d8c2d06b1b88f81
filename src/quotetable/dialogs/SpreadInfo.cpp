#include "quotetable/dialogs/SpreadInfo.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "quotetable/model/PriceTexts.h"
#include "spreads/SpreadFile.h"

namespace quotetable {

namespace {

constexpr int LongestName = 50;  // bytes of a code's name

class TFrmSelGS : public dialogs::TOkCancelForm {
public:
    TFrmSelGS(const TSpreadInfo& info, const QStringList& sectors,
              const std::function<QString(const QString&)>& problemOf, QWidget* parent)
        : TOkCancelForm(PriceText(cUntTlFormCaption), parent),
          problemOf_(problemOf),
          ListBox1(new QListWidget),
          LabeledEdit1(new QLineEdit(info.Name)),
          LabeledEdit2(new controls::TNumberLine(info.Decimals)),
          Memo1(new QPlainTextEdit(info.Memo)) {
        ListBox1->addItems(sectors);
        ListBox1->setCurrentRow(0);
        ListBox1->setFixedWidth(140);
        Memo1->setTabChangesFocus(true);
        auto* left = new QVBoxLayout;
        left->addWidget(new QLabel(PriceText(cUntTlGsFormCaption)));
        left->addWidget(ListBox1, 1);
        auto* right = new QVBoxLayout;
        const auto add = [right](EPriceText caption, QWidget* field) {
            right->addWidget(new QLabel(PriceText(caption)));
            right->addWidget(field);
        };
        add(cUntTlGsName, LabeledEdit1);
        add(cUntTlGsDotText, LabeledEdit2);
        add(cUntTlGSUseText, Memo1);
        auto* row = new QHBoxLayout;
        row->setSpacing(controls::theme::Margin);
        row->addLayout(left);
        row->addLayout(right, 1);
        Contents->addLayout(row, 1);
        resize(460, 320);
        LabeledEdit1->selectAll();
        LabeledEdit1->setFocus();
    }

    TSpreadInfo GetInfo() const {
        return {LabeledEdit1->text().simplified(), LabeledEdit2->text().trimmed(), Memo1->toPlainText()};
    }

protected:
    void OkClick() override {
        const QString problem = FindProblem(GetInfo());
        if (problem.isEmpty()) return accept();
        foundation::GetDialogs().ShowMessage(problem);
    }

private:
    QString FindProblem(const TSpreadInfo& info) const {
        if (info.Name.isEmpty()) return PriceText(cUntTlNotSetName);
        if (platform::GbkLength(info.Name) > LongestName) return QStringLiteral("名称太长");
        bool isNumber = false;
        const int decimals = info.Decimals.toInt(&isNumber);
        const bool isGood = isNumber && decimals >= 0 && decimals <= spreads::MaxDecimals;
        if (!info.Decimals.isEmpty() && !isGood)
            return QStringLiteral("小数位应为 0 到 %1 的整数").arg(spreads::MaxDecimals);
        return problemOf_(info.Name);
    }

    const std::function<QString(const QString&)>& problemOf_;
    QListWidget* ListBox1;
    QLineEdit* LabeledEdit1;
    QLineEdit* LabeledEdit2;
    QPlainTextEdit* Memo1;
};

}  // namespace

bool EditSpreadInfo(TSpreadInfo& info, const QStringList& sectors,
                    const std::function<QString(const QString&)>& problemOf, QWidget* parent) {
    TFrmSelGS form(info, sectors, problemOf, parent);
    if (form.exec() != QDialog::Accepted) return false;
    info = form.GetInfo();
    return true;
}

}  // namespace quotetable
