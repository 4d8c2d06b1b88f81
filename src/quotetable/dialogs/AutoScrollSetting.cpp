#include "quotetable/dialogs/AutoScrollSetting.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QGroupBox>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFrmAutoScrollSetting : public dialogs::TOkCancelForm {
public:
    TFrmAutoScrollSetting(const TAutoScroll& scroll, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitAutoScrollSettingFormCaption), parent),
          LabeledEdit1(MakeNumber(scroll.Interval, TAutoScroll::ShortestInterval)),
          LabeledEdit2(MakeNumber(scroll.Rows, 1)),
          RadioButton1(new QRadioButton(PriceText(cUnitAutoScrollSettingMoveByScreen))),
          RadioButton2(new QRadioButton(PriceText(cUnitAutoScrollSettingMoveByLine))) {
        auto* form = new QFormLayout;
        form->addRow(PriceText(cUnitAutoScrollSettingSetTime), LabeledEdit1);
        Contents->addLayout(form);
        auto* group = new QGroupBox(PriceText(cUnitAutoScrollSettingMode));
        auto* modes = new QVBoxLayout(group);
        modes->addWidget(RadioButton1);
        modes->addWidget(RadioButton2);
        auto* rows = new QWidget;
        auto* row = new QHBoxLayout(rows);
        row->setContentsMargins({});
        row->addWidget(new QLabel(PriceText(cUnitAutoScrollSettingMoveOfLines)));
        row->addWidget(LabeledEdit2, 1);
        modes->addWidget(rows);
        Contents->addWidget(group);
        (scroll.Type == TAutoScroll::ByRows ? RadioButton2 : RadioButton1)->setChecked(true);
        rows->setEnabled(RadioButton2->isChecked());
        connect(RadioButton2, &QRadioButton::toggled, rows, &QWidget::setEnabled);
        resize(320, sizeHint().height());
    }

    void Take(TAutoScroll& scroll) const {
        scroll.Interval = LabeledEdit1->text().toInt();
        scroll.Type = RadioButton2->isChecked() ? TAutoScroll::ByRows : TAutoScroll::ByPage;
        if (LabeledEdit2->hasAcceptableInput()) scroll.Rows = LabeledEdit2->text().toInt();
    }

protected:
    void OkClick() override {
        QLineEdit* wrong = !LabeledEdit1->hasAcceptableInput()                                ? LabeledEdit1
                           : RadioButton2->isChecked() && !LabeledEdit2->hasAcceptableInput() ? LabeledEdit2
                                                                                              : nullptr;
        if (!wrong) return accept();
        foundation::GetDialogs().ShowMessage(
            wrong == LabeledEdit1
                ? QStringLiteral("时间间隔至少为 %1 毫秒").arg(TAutoScroll::ShortestInterval)
                : PriceText(cUnitAutoScrollSettingRefresh),
            PriceText(cUCodeDispRemark));
        wrong->selectAll();
        wrong->setFocus();
    }

private:
    static QLineEdit* MakeNumber(int value, int least) {
        auto* edit = new QLineEdit(QString::number(value));
        edit->setValidator(new QIntValidator(least, std::numeric_limits<int>::max(), edit));
        return edit;
    }

    QLineEdit* LabeledEdit1;
    QLineEdit* LabeledEdit2;
    QRadioButton* RadioButton1;
    QRadioButton* RadioButton2;
};

}  // namespace

bool ShowAutoScrollSetting(TAutoScroll& scroll, QWidget* parent) {
    TFrmAutoScrollSetting form(scroll, parent);
    if (form.exec() != QDialog::Accepted) return false;
    form.Take(scroll);
    return true;
}

}  // namespace quotetable
