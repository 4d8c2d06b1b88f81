#include "tradeprog/windows/StatusBar.h"

#include <QBoxLayout>
#include <QLabel>
#include <QTextDocument>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "tradeprog/core/Settings.h"

namespace tradeprog {
namespace {

constexpr int FixedStatusWidth = 80;

}  // namespace

TStatusBar::TStatusBar(const TClientSettings& settings)
    : CheckBox1(new controls::TColorCheckBox(QStringLiteral("隐藏行情"))) {
    // Says why an order wasn't taken, which a note with many urgent messages may not show.
    dialogs::KeepFreeOfNotes(*this);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(8, 2, 8, 2);
    layout->setSpacing(16);
    for (QLabel** label : {&PanelUser, &PanelFutureStatus, &PanelResponse, &PanelHint}) {
        *label = new QLabel;
        (*label)->setTextFormat(Qt::PlainText);
        layout->addWidget(*label, label == &PanelResponse ? 1 : 0);
    }
    PanelResponse->setMinimumWidth(0);
    PanelResponse->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    ShowUsualHint();
    if (!settings.FutureStatusWidthAutoAdjust) PanelFutureStatus->setFixedWidth(FixedStatusWidth);
    CheckBox1->setFocusPolicy(Qt::NoFocus);
    CheckBox1->hide();
    layout->addWidget(CheckBox1);
}

void TStatusBar::ShowUser(const QString& text) {
    PanelUser->setText(text);
}

void TStatusBar::ShowExchange(const QString& state, bool isLost) {
    PanelFutureStatus->setText(isLost ? QStringLiteral("行情中断") : state);
    PanelFutureStatus->setToolTip(
        Qt::convertFromPlainText(QStringLiteral("交易所状态: ") + state, Qt::WhiteSpaceNormal));
    PanelFutureStatus->setStyleSheet(
        isLost ? QStringLiteral("color:%1").arg(controls::theme::ErrorText.name()) : QString());
}

void TStatusBar::ShowResponse(const QString& text) {
    response_ = text;
    ShowWords();
}

void TStatusBar::ShowAwaited(const QString& text) {
    awaited_ = text;
    ShowWords();
}

void TStatusBar::ShowWords() {
    const QString& text = awaited_.isEmpty() ? response_ : awaited_;
    PanelResponse->setText(text.simplified());
    PanelResponse->setToolTip(text.isEmpty() ? text : Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
}

void TStatusBar::ShowHint(const QString& text) {
    PanelHint->setText(text);
}

void TStatusBar::ShowUsualHint() {
    ShowHint(QStringLiteral("F5 刷新数据"));
}

void TStatusBar::SetBoard(QWidget* board) {
    CheckBox1->show();
    connect(CheckBox1, &QCheckBox::toggled, board, &QWidget::setHidden);
}

}  // namespace tradeprog
