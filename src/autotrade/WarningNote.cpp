#include "autotrade/WarningNote.h"

#include <QBoxLayout>
#include <QPlainTextEdit>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Times.h"

namespace autotrade {

namespace theme = controls::theme;

TWarningNote::TWarningNote(QWidget* parent) : TFormVSkin(parent), text_(new QPlainTextEdit) {
    setWindowTitle(QStringLiteral("自动交易提醒"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowFlag(Qt::WindowStaysOnTopHint);
    btnMin->hide();
    btnNormal->hide();
    text_->setReadOnly(true);
    text_->setFocusPolicy(Qt::ClickFocus);
    auto* close = new QPushButton(QStringLiteral("知道了"));
    close->setAutoDefault(false);
    close->setFocusPolicy(Qt::NoFocus);
    connect(close, &QPushButton::clicked, this, &QWidget::hide);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->addWidget(text_, 1);
    column->addWidget(close, 0, Qt::AlignRight);
    resize(520, 220);
}

void TWarningNote::Add(const QString& text) {
    if (!isVisible()) text_->clear();
    const QString time =
        foundation::FromSec1900(foundation::BeijingNow()).toString(QStringLiteral("HH:mm:ss"));
    text_->appendPlainText(QStringLiteral("%1  %2\n").arg(time, text));
    show();
    raise();
}

}  // namespace autotrade
