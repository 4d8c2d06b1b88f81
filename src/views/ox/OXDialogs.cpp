#include "views/ox/OXDialogs.h"

#include <QAbstractSpinBox>
#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include <cmath>

#include "controls/NumberLine.h"
#include "controls/skin/ColorCheckBox.h"
#include "dialogs/ColorBox.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace views {

using foundation::K;

namespace {

QString Text(double value) {
    return QString::number(value, 'g', 15);
}

std::optional<double> ReadNumber(const QString& text) {
    bool isNumber = false;
    const double value = text.trimmed().toDouble(&isNumber);
    return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

/// A field for any text, with arrows that step to the next number.
class TNumberEdit : public QAbstractSpinBox {
public:
    TNumberEdit(double value, double step) : step_(step) {
        setLineEdit(new controls::TNumberLine);
        lineEdit()->setText(Text(value));
        selectAll();
    }
    void stepBy(int steps) override {
        const std::optional<double> value = ReadNumber(text());
        lineEdit()->setText(Text(std::max(std::round(value.value_or(0) / step_) + steps, 1.0) * step_));
    }

protected:
    StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }

private:
    const double step_;
};

class TFormOXSet : public dialogs::TOkCancelForm {
public:
    TFormOXSet(const QString& caption, double value, double step, double most, QWidget* parent)
        : TOkCancelForm(K("str183"), parent),
          Edit1(new TNumberEdit(value, step)),
          isWhole_(step == 1),
          most_(most) {
        Contents->addWidget(new QLabel(caption));
        Contents->addWidget(Edit1);
    }
    double Value = 0;

protected:
    void OkClick() override {
        const std::optional<double> value = ReadNumber(Edit1->text());
        if (!value || *value <= 0 || *value > most_ || (isWhole_ && *value != std::floor(*value)))
            return foundation::GetDialogs().ShowMessage(
                QStringLiteral("请输入大于0、不超过%1的%2！")
                    .arg(QString::number(most_, 'f', 0),
                         isWhole_ ? QStringLiteral("整数") : QStringLiteral("数字")));
        Value = *value;
        accept();
    }

private:
    TNumberEdit* Edit1;
    const bool isWhole_;
    const double most_;
};

}  // namespace

std::optional<double> AskOXNumber(const QString& caption, double value, double step, double most,
                                  QWidget* parent) {
    TFormOXSet form(caption, value, step, most, parent);
    return form.exec() == QDialog::Accepted ? std::optional(form.Value) : std::nullopt;
}

TForm1::TForm1(const TOXLook& look, const TOXScale& scale, std::pair<double, double> range, QWidget* parent)
    : TOkCancelForm(K("str183"), parent), look_(look) {
    MakeRange(scale, range);
    MakeSymbols();
    auto* save = new QPushButton(QStringLiteral("保存"));
    save->setAutoDefault(false);
    save->setToolTip(QStringLiteral("应用，并且以后同类合约都用这个价格范围"));
    Buttons->insertWidget(0, save);
    connect(save, &QPushButton::clicked, this, [this] {
        isSaved_ = true;
        OkClick();
    });
}

void TForm1::MakeRange(const TOXScale& scale, std::pair<double, double> range) {
    Edit1 = new controls::TNumberLine(Text(range.second));
    Edit2 = new controls::TNumberLine(Text(range.first));
    CheckBox1 = new controls::TColorCheckBox(QStringLiteral("自动"));
    CheckBox2 = new controls::TColorCheckBox(K("str230"));
    CheckBox2->setTristate(true);
    CheckBox2->setToolTip(QStringLiteral("不选：没有网格；选中：全部；半选：只在有价格的地方"));
    CheckBox2->setCheckState(look_.GridTag == 0   ? Qt::Unchecked
                             : look_.GridTag == 1 ? Qt::Checked
                                                  : Qt::PartiallyChecked);
    auto* grid = new QGridLayout;
    grid->addWidget(new QLabel(K("str3") + QStringLiteral("：")), 0, 0);
    grid->addWidget(Edit1, 0, 1);
    grid->addWidget(CheckBox1, 0, 2);
    grid->addWidget(new QLabel(K("str4") + QStringLiteral("：")), 1, 0);
    grid->addWidget(Edit2, 1, 1);
    grid->addWidget(CheckBox2, 1, 2);
    Contents->addLayout(grid);
    connect(CheckBox1, &QCheckBox::toggled, this, [this](bool on) {
        Edit1->setEnabled(!on);
        Edit2->setEnabled(!on);
    });
    CheckBox1->setChecked(!scale.Range);
}

void TForm1::MakeSymbols() {
    auto* grid = new QGridLayout;
    rising_ = new QButtonGroup(this);
    auto* falling = new QButtonGroup(this);
    int row = 0;
    const auto addColor = [&](const QString& caption, const QColor& color, int column) {
        auto* box = new dialogs::TColorBox;
        box->SetColor(color);
        grid->addWidget(new QLabel(caption), row, 0);
        grid->addWidget(box, row, column);
        return box;
    };
    clrbx4 = addColor(K("str231"), look_.GridColor, 3);
    ++row;
    clrbx3 = addColor(K("str232"), look_.BackColor, 3);
    for (auto* group : {rising_, falling}) {
        ++row;
        auto* circle = new QRadioButton(QStringLiteral("o"));
        auto* cross = new QRadioButton(QStringLiteral("X"));
        group->addButton(circle, 1);
        group->addButton(cross, 0);
        group->button(look_.UpIsO == (group == rising_) ? 1 : 0)->setChecked(true);
        grid->addWidget(circle, row, 1);
        grid->addWidget(cross, row, 2);
        (group == rising_ ? clrbx1 : clrbx2) =
            addColor(group == rising_ ? K("str233") : K("str234"),
                     group == rising_ ? look_.upColor : look_.downColor, 3);
    }
    // Rising and falling boxes always have different symbols.
    connect(rising_, &QButtonGroup::idToggled, falling, [falling](int id, bool on) {
        if (on) falling->button(1 - id)->setChecked(true);
    });
    connect(falling, &QButtonGroup::idToggled, rising_, [this](int id, bool on) {
        if (on) rising_->button(1 - id)->setChecked(true);
    });
    Contents->addLayout(grid);
}

TOXLook TForm1::GetLook() const {
    TOXLook look = look_;
    look.GridColor = clrbx4->GetColor();
    look.BackColor = clrbx3->GetColor();
    if (look.BackColor != look_.BackColor) look.NewStyle = false;  // its gradient would cover the colour
    look.upColor = clrbx1->GetColor();
    look.downColor = clrbx2->GetColor();
    look.UpIsO = rising_->checkedId() == 1;
    look.GridTag = CheckBox2->checkState() == Qt::Unchecked ? 0
                   : CheckBox2->checkState() == Qt::Checked ? 1
                                                            : 2;
    return look;
}

std::optional<std::pair<double, double>> TForm1::GetRange() const {
    if (CheckBox1->isChecked()) return std::nullopt;
    return TOXScale::MakeRange(ReadNumber(Edit2->text()), ReadNumber(Edit1->text()));
}

void TForm1::OkClick() {
    if (!CheckBox1->isChecked() && !GetRange()) {
        isSaved_ = false;
        return foundation::GetDialogs().ShowMessage(
            QStringLiteral("最高价和最低价必须是数字，并且最高价大于最低价！"));
    }
    accept();
}

}  // namespace views
