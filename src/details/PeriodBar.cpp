#include "details/PeriodBar.h"

#include <QHBoxLayout>
#include <QPainter>

#include "controls/chart/XBitbtn.h"
#include "controls/TextFont.h"
#include "details/DetailTexts.h"

namespace details {

using datacenter::EPeriodKind;

namespace {

constexpr int ClassicHeight = 22, NewHeight = 66;
constexpr int ButtonTop = 36;  // below the title line
constexpr int TitleBottom = 30;

struct TChoice {
    EPeriodKind Kind;
    int Multiplier;
    const char* TextName;  // nullptr: the caption is the number of minutes
    int Width;
    int GapBefore;
};
constexpr TChoice Choices[] = {
    {EPeriodKind::Ticks, 1, "TDetailDailyFenBi", 44, 10},
    {EPeriodKind::Minutes, 1, "TDetailDailyFenShi", 44, 3},
    {EPeriodKind::MinuteBars, 1, nullptr, 22, 3},
    {EPeriodKind::MinuteBars, 3, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 1, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 2, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 3, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 6, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 12, nullptr, 22, 0},
    {EPeriodKind::FiveMinuteBars, 24, nullptr, 26, 0},
    {EPeriodKind::FiveMinuteBars, 36, nullptr, 26, 0},
    {EPeriodKind::Day, 1, "TDetailDailyRi", 22, 3},
    {EPeriodKind::Week, 1, "TDetailDailyZhou", 22, 0},
    {EPeriodKind::Month, 1, "TDetailDailyYue", 22, 0},
    {EPeriodKind::Year, 1, "TDetailDailyNian", 22, 0},
};

}  // namespace

TPeriodBar::TPeriodBar(QWidget* parent) : QWidget(parent), row_(new QHBoxLayout(this)) {
    row_->setSpacing(0);
    allData_ = AddButton(Text("TDetailDailyQuanBu"), 66);
    connect(allData_, &QToolButton::clicked, this, &TPeriodBar::AllDataClicked);
    for (const TChoice& choice : Choices) {
        if (choice.GapBefore) row_->addSpacing(choice.GapBefore);
        const int minutes = choice.Multiplier * (choice.Kind == EPeriodKind::FiveMinuteBars ? 5 : 1);
        controls::TXBitbtn* button =
            AddButton(choice.TextName ? Text(choice.TextName) : QString::number(minutes), choice.Width);
        button->setCheckable(true);
        connect(button, &QToolButton::clicked, this,
                [this, &choice] { Q_EMIT PeriodChosen(choice.Kind, choice.Multiplier); });
        items_.push_back({choice.Kind, choice.Multiplier, button});
    }
    row_->addStretch();
    SetNewStyle(false);
}

controls::TXBitbtn* TPeriodBar::AddButton(const QString& caption, int width) {
    auto* button = new controls::TXBitbtn(this);
    button->setText(caption);
    button->setFixedSize(width, 20);
    button->setFocusPolicy(Qt::NoFocus);
    button->Normal = {{54, 54, 54}, {54, 54, 54}, {72, 72, 72}, {223, 250, 255}};
    button->Hot = {{247, 252, 253}, {195, 196, 196}, {153, 153, 153}, {0, 111, 157}};
    button->Down = {{255, 255, 114}, {250, 168, 68}, {153, 153, 153}, {8, 33, 57}};
    row_->addWidget(button, 0, Qt::AlignVCenter);
    return button;
}

QList<QWidget*> TPeriodBar::Buttons() const {
    QList<QWidget*> buttons{allData_};
    for (const TItem& item : items_)
        buttons.append(item.Button);
    return buttons;
}

void TPeriodBar::SetNewStyle(bool on) {
    newStyle_ = on;
    setFixedHeight(on ? NewHeight : ClassicHeight);
    row_->setContentsMargins(2, on ? ButtonTop : 0, 2, on ? NewHeight - ButtonTop - 24 : 0);
    update();
}

void TPeriodBar::SetTitle(const QString& title) {
    title_ = title;
    update();
}

void TPeriodBar::SetPeriod(EPeriodKind kind, int multiplier) {
    for (const TItem& item : items_)
        item.Button->setChecked(item.Kind == kind && item.Multiplier == multiplier);
}

void TPeriodBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), newStyle_ ? QColor(33, 33, 33) : QColor(Qt::black));
    if (!newStyle_) return;
    QFont font(Text("TDetailAcceptListGraphFontName"), 11);
    font.setBold(true);
    controls::TTextFont::Get(font)->Draw(painter, 20, 6, title_, QColor(211, 210, 210));
    painter.setPen(QColor(53, 53, 53));
    painter.drawLine(0, TitleBottom, width(), TitleBottom);
}

}  // namespace details
