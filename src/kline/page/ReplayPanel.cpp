#include "kline/page/ReplayPanel.h"

#include <QButtonGroup>
#include <QCloseEvent>
#include <QGridLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>

#include "foundation/TextTables.h"

namespace kline {

using foundation::K;

namespace {

constexpr std::array Speeds{1, 5, 30, 60, 300};

}  // namespace

// The panel never takes the focus, so that the user can still type codes in the main window.
TFormRelay::TFormRelay(QWidget* parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(8, 6, 8, 6);
    grid->setSpacing(5);
    const auto add = [&](const char* caption, int row, int column, void (TFormRelay::*signal)()) {
        auto* button = new QPushButton(K(caption));
        button->setFocusPolicy(Qt::NoFocus);
        button->setMinimumWidth(64);
        grid->addWidget(button, row, column);
        if (signal) connect(button, &QPushButton::clicked, this, signal);
        return button;
    };
    connect(add("str170", 0, 0, nullptr), &QPushButton::clicked, this, [this] {
        SetStatus(K("str172"));
        Q_EMIT DataWanted();
    });
    steering_ = {add("str166", 0, 1, &TFormRelay::Played), add("str167", 0, 2, &TFormRelay::Paused),
                 add("str168", 0, 3, nullptr), add("str169", 0, 4, nullptr)};
    connect(steering_[2], &QPushButton::clicked, this, [this] { ChangeSpeed(-1); });
    connect(steering_[3], &QPushButton::clicked, this, [this] { ChangeSpeed(1); });
    connect(add("str171", 0, 5, nullptr), &QPushButton::clicked, this, &QWidget::close);

    speeds_ = new QButtonGroup(this);
    for (size_t i = 0; i < Speeds.size(); ++i) {
        auto* speed = new QRadioButton(QStringLiteral("x%1").arg(Speeds[i]));
        speed->setChecked(i == 0);
        speeds_->addButton(speed, int(i));
        grid->addWidget(speed, 1, int(i));
    }
    progress_ = new QProgressBar;
    progress_->setTextVisible(false);
    progress_->setFixedHeight(10);
    grid->addWidget(progress_, 2, 0, 1, 3);
    status_ = new QLabel;
    grid->addWidget(status_, 2, 3, 1, 3);
    adjustSize();
}

int TFormRelay::Speed() const {
    return Speeds[size_t(speeds_->checkedId())];
}

void TFormRelay::AllowHighestSpeed(bool allowed) {
    QAbstractButton* highest = speeds_->buttons().last();
    highest->setEnabled(allowed);
    if (!allowed && highest->isChecked()) ChangeSpeed(-1);
}

void TFormRelay::ChangeSpeed(int direction) {
    const int wanted = speeds_->checkedId() + direction;
    QAbstractButton* button = speeds_->button(wanted);
    if (button && button->isEnabled()) button->setChecked(true);
}

void TFormRelay::SetStatus(const QString& text) {
    status_->setText(text);
}

void TFormRelay::SetReady(bool ready) {
    for (QPushButton* button : steering_)
        button->setEnabled(ready);
}

void TFormRelay::SetPaused(bool paused) {
    steering_[1]->setText(K(paused ? "str176" : "str167"));
}

void TFormRelay::SetProgress(int position, int count) {
    progress_->setRange(0, std::max(count, 1));
    progress_->setValue(position);
}

void TFormRelay::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (event->spontaneous()) return;
    SetStatus({});
    SetReady(false);
    SetPaused(false);
    SetProgress(0, 1);
}

void TFormRelay::closeEvent(QCloseEvent* event) {
    QWidget::closeEvent(event);
    Q_EMIT Left();
}

void TFormRelay::mousePressEvent(QMouseEvent* event) {
    dragFrom_ = event->globalPosition().toPoint() - pos();
}

void TFormRelay::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) move(event->globalPosition().toPoint() - dragFrom_);
}

}  // namespace kline
