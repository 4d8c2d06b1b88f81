#include "autotrade/WarningNote.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>

#include "controls/skin/Theme.h"
#include "foundation/Times.h"

namespace autotrade {

namespace theme = controls::theme;

namespace {
constexpr QPoint FromCorner{-20, 90};  // of the main window: order windows open in the middle
constexpr int ReadingTime = 1500;
}  // namespace

TWarningNote::TWarningNote(QWidget* parent)
    : TFormVSkin(parent), text_(new QPlainTextEdit), close_(new QPushButton(QStringLiteral("知道了"))) {
    setWindowTitle(QStringLiteral("自动交易提醒"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowFlag(Qt::WindowStaysOnTopHint);
    btnMin->hide();
    btnNormal->hide();
    text_->setReadOnly(true);
    text_->setFocusPolicy(Qt::ClickFocus);
    close_->setAutoDefault(false);
    close_->setFocusPolicy(Qt::NoFocus);
    connect(close_, &QPushButton::clicked, this, &QWidget::hide);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->addWidget(text_, 1);
    column->addWidget(close_, 0, Qt::AlignRight);
    resize(520, 220);
    unread_.setSingleShot(true);
    unread_.setInterval(ReadingTime);
    connect(&unread_, &QTimer::timeout, this, [this] { EnableClosing(true); });
}

void TWarningNote::EnableClosing(bool on) {
    close_->setEnabled(on);
    btnClose->setEnabled(on);
}

void TWarningNote::Add(const QString& text) {
    if (!isVisible()) {
        text_->clear();
        move(parentWidget()->geometry().topRight() - QPoint(width(), 0) + FromCorner);
    }
    // A click that was meant for what lies below must not take it away.
    EnableClosing(false);
    unread_.start();
    // With its day: the program may have been left alone for some.
    const QString time = foundation::BeijingTime().toString(QStringLiteral("MM-dd HH:mm:ss"));
    // The newest is read first. Only it is laid out: a crash may bring thousands.
    QTextCursor(text_->document()).insertText(QStringLiteral("%1  %2\n\n").arg(time, text));
    text_->verticalScrollBar()->setValue(0);
    show();
    raise();
    QApplication::alert(parentWidget());  // perhaps the program is minimised
}

}  // namespace autotrade
