#include "kline/page/ChartOptions.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "controls/NumberLine.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "foundation/TextTables.h"

namespace kline {

using foundation::K;
using foundation::KList;

namespace {

constexpr int FewestBars = 4, MostBars = 2000;

class TFormwh : public dialogs::TFormVSkin {
public:
    explicit TFormwh(QWidget* parent) : TFormVSkin(parent) {
        setWindowTitle(K("str144"));
        btnMin->hide();
        btnNormal->hide();
        auto* layout = new QVBoxLayout(pnlClient);
        layout->setContentsMargins(20, 16, 20, 16);
        layout->setSpacing(controls::theme::Margin);
        auto* choices = new QHBoxLayout;
        for (QRadioButton* button : {ForCode, ForZoom})
            choices->addWidget(button);
        layout->addLayout(choices);
        auto* ok = new QPushButton(K("str55"));
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, &QDialog::accept);
        layout->addWidget(ok, 0, Qt::AlignHCenter);
        setFixedSize(std::max(sizeHint().width(), 300), sizeHint().height());
    }
    QRadioButton* ForCode = new QRadioButton(K("str145"));
    QRadioButton* ForZoom = new QRadioButton(K("str146"));
};

}  // namespace

TFrmConfig::TFrmConfig(const TChartOptions& options, QWidget* parent)
    : TOkCancelForm(K("str129"), parent), options_(options) {
    const auto addSection = [this](const char* caption) {
        auto* label = new QLabel(K(caption) + QStringLiteral("："));
        label->setEnabled(false);
        Contents->addWidget(label);
        auto* grid = new QGridLayout;
        grid->setHorizontalSpacing(24);
        grid->setContentsMargins(12, 0, 0, 6);
        Contents->addLayout(grid);
        return grid;
    };
    struct TRow {
        const char* Caption;
        bool TChartOptions::*Field;
        bool Inverted = false;
    };
    const auto fill = [this](QGridLayout& grid, std::initializer_list<TRow> rows) {
        for (const TRow& row : rows) {
            auto* box = new controls::TCheckBox(K(row.Caption));
            box->setChecked(options_.*row.Field != row.Inverted);
            box->setEnabled(row.Field != &TChartOptions::Gradient || options_.CanHaveGradient);
            const int place = grid.count();
            grid.addWidget(box, place / 2, place % 2);
            switches_.push_back({box, row.Field, row.Inverted});
        }
    };
    using O = TChartOptions;
    fill(*addSection("str131"), {{"str180", &O::LastValueMarks},
                                 {"str163", &O::Gradient},
                                 {"StrConst68", &O::LeftAxis},
                                 {"str186", &O::Countdown},
                                 {"str181", &O::DaySplit},
                                 {"str164", &O::DrawPictures},
                                 {"str193", &O::KeepView}});
    classic_ =
        AddChoice(K("str148"), KList("str159").value(0), KList("str159").value(1), options_.KMode == 0);

    fill(*addSection("str132"), {{"str192", &O::SnapCrosshair, true}});
    switches_.push_back(
        {AddChoice(K("str135"), K("str134"), K("str133"), options_.MoveWhole), &O::MoveWhole, false});
    switches_.push_back(
        {AddChoice(K("str144"), K("str145"), K("str146"), options_.WheelForCode), &O::WheelForCode, false});

    auto* row = new QHBoxLayout;
    row->setContentsMargins(12, 0, 0, 0);
    row->addWidget(new QLabel(K("str194") + QStringLiteral("：")));
    barCount_ = new controls::TNumberLine(QString::number(options_.BarCount));
    barCount_->setMaximumWidth(80);
    connect(barCount_, &QLineEdit::textEdited, this, &TFrmConfig::CheckBarCount);
    row->addWidget(barCount_);
    row->addStretch();
    Contents->addLayout(row);
}

QRadioButton* TFrmConfig::AddChoice(const QString& label, const QString& on, const QString& off, bool isOn) {
    auto* row = new QHBoxLayout;
    row->setContentsMargins(12, 0, 0, 0);
    row->addWidget(new QLabel(label + QStringLiteral("：")));
    auto* group = new QButtonGroup(this);
    auto *onButton = new QRadioButton(on), *offButton = new QRadioButton(off);
    for (QRadioButton* button : {onButton, offButton}) {
        group->addButton(button);
        row->addWidget(button);
    }
    (isOn ? onButton : offButton)->setChecked(true);
    row->addStretch();
    Contents->addLayout(row);
    return onButton;
}

void TFrmConfig::CheckBarCount(const QString& text) {
    bool isNumber = false;
    text.toInt(&isNumber);
    if (isNumber || text.isEmpty()) return;
    barCount_->clear();
    WarnOfBarCount();
}

void TFrmConfig::WarnOfBarCount() {
    dialogs::Warn(K("str194") + QStringLiteral("必须是 %1 到 %2 的整数").arg(FewestBars).arg(MostBars),
                  barCount_);
}

void TFrmConfig::OkClick() {
    bool isNumber = false;
    const int barCount = barCount_->text().toInt(&isNumber);
    if (!isNumber || barCount < FewestBars || barCount > MostBars) return WarnOfBarCount();
    options_.BarCount = barCount;
    options_.KMode = classic_->isChecked() ? 0 : 1;
    for (const TSwitch& entry : switches_)
        options_.*entry.Field = entry.Button->isChecked() != entry.Inverted;
    accept();
}

bool AskForWheel(QWidget* parent) {
    TFormwh window(parent);
    window.exec();
    return window.ForCode->isChecked();
}

}  // namespace kline
