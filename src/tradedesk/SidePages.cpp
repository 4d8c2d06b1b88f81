#include "tradedesk/SidePages.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QStackedWidget>
#include <QToolButton>

namespace tradedesk {

namespace {
constexpr int LeastWidth = 36;
}

TSidePages::TSidePages(QWidget* parent)
    : QWidget(parent),
      buttons_(new QButtonGroup(this)),
      column_(new QVBoxLayout),
      pages_(new QStackedWidget) {
    column_->setSpacing(0);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addLayout(column_);
    row->addWidget(pages_, 1);
    connect(buttons_, &QButtonGroup::idClicked, pages_, &QStackedWidget::setCurrentIndex);
}

void TSidePages::Add(const QString& caption, QWidget* page, const QString& hint) {
    auto* button = new QToolButton;
    button->setText(caption);
    button->setToolTip(hint);
    button->setCheckable(true);
    button->setAutoRaise(true);
    button->setMinimumWidth(LeastWidth);
    button->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Expanding);
    button->setChecked(pages_->count() == 0);
    buttons_->addButton(button, pages_->count());
    column_->addWidget(button);
    pages_->addWidget(page);
}

}  // namespace tradedesk
