#include "tradedesk/OrderWindow.h"

#include <QApplication>
#include <QComboBox>
#include <QFocusEvent>
#include <QHash>
#include <QLineEdit>
#include <QPointer>
#include <QTimer>

#include <utility>

#include "controls/skin/ColorCheckBox.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "dialogs/Warn.h"
#include "tradedesk/AmountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/SendOrder.h"

namespace tradedesk {

namespace {

QStringList FieldTexts(const QWidget& window) {
    QStringList texts;
    for (const auto* line : window.findChildren<QLineEdit*>())
        texts += line->text();
    for (const auto* box : window.findChildren<QComboBox*>())
        texts += box->currentText();
    return texts;
}

}  // namespace

TOrderWindow::TOrderWindow(ITradeDesk& desk, const QString& caption, QComboBox* accounts, const QString& stay,
                           int decimals, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      cbbUserList(accounts),
      contract_(new TContractPicker),
      prices_(new TPriceButtons(desk, this, decimals)),
      cbbAmount(MakeAmountBox()),
      chkNotClose(new controls::TColorCheckBox(stay)),
      caption_(caption) {
    dialogs::KeepFreeOfNotes(*this);
    setAttribute(Qt::WA_DeleteOnClose);
    ClosesByEscape = true;
    btnMin->hide();
    btnNormal->hide();
    cbbAmount->installEventFilter(this);
    connect(cbbUserList, &QComboBox::currentIndexChanged, this, [this] { ForgetMaxima(); });
    static QHash<QString, bool> stays;  // as the user last chose it for this kind of window
    chkNotClose->setChecked(stays.value(caption));
    connect(chkNotClose, &QCheckBox::clicked, this, [caption](bool on) { stays[caption] = on; });
}

bool TOrderWindow::eventFilter(QObject* watched, QEvent* event) {
    // Asks for the largest quantities, but not when the focus only returns with the window, as after a
    // message box. Delayed, as this may open a message box itself.
    if (watched == cbbAmount && event->type() == QEvent::FocusIn &&
        !dialogs::IsOfWindow(*static_cast<QFocusEvent*>(event)))
        QTimer::singleShot(0, this, [this] { RefreshMaxima(); });
    if (event->type() == QEvent::MouseButtonPress) NoteTyping();
    return TFormVSkin::eventFilter(watched, event);
}

void TOrderWindow::ShowWaiting() {
    setWindowTitle(isSending_ ? caption_ + QStringLiteral(" - ") + GetWaitingText() : caption_);
}

void TOrderWindow::SetSending(bool on) {
    isSending_ = on;
    ShowWaiting();
    EnableFields();
}

void TOrderWindow::NoteFields() {
    confirmed_ = FieldTexts(*this);
    hasTyped_ = false;
    for (auto* line : findChildren<QLineEdit*>()) {
        connect(line, &QLineEdit::textEdited, this, &TOrderWindow::NoteTyping, Qt::UniqueConnection);
        line->installEventFilter(this);
    }
}

bool TOrderWindow::HasBegunNext() const {
    return hasTyped_ || QApplication::activePopupWidget() || focusWidget() != &GetFirstField() ||
           FieldTexts(*this) != confirmed_;
}

bool TOrderWindow::Confirm(const QString& question, const std::function<QString()>& getChange,
                           foundation::EAnswers answers) {
    if (!dialogs::AskAndRecheck(question, getChange, answers, GetFirstField())) return false;
    NoteFields();
    return true;
}

TOrderWindow::TDone TOrderWindow::MakeTeller(const trading::TPlacedOrder& order) {
    return
        [window = QPointer(this), order, server = GetServerName()](bool isAccepted, const QString& answer) {
            // Names the order, as the window may show another account and contract by now.
            TellResult(isAccepted, NamedResult(order, answer, server));
            if (!window) return;
            window->SetSending(false);
            window->Finish();
        };
}

void TOrderWindow::TellPutAway(const QString& text, foundation::EMessageKind kind) {
    dialogs::BeginNext(GetFirstField());  // else the next Enter would store the order again
    NoteFields();
    foundation::GetDialogs().Tell(text, kind);
    Finish();
}

void TOrderWindow::Finish() {
    ForgetMaxima();  // the order may have opened a position to close
    if (!chkNotClose->isChecked() && !HasBegunNext())
        close();
    else if (focusWidget() == cbbAmount)
        RefreshMaxima();  // for the next order
}

}  // namespace tradedesk
