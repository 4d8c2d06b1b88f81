#pragma once

#include <functional>

#include "dialogs/FormVSkin.h"
#include "foundation/Dialogs.h"
#include "platform/Background.h"
#include "tradedesk/TradeDesk.h"

class QCheckBox;
class QComboBox;

namespace tradedesk {

class TContractPicker;
class TPriceButtons;

/// What order windows have in common: account, contract, live prices and quantity, and what happens around an
/// order. The user confirms it, may type the next one while it is under way, and is told what became of it.
/// Then the window closes, unless it is to stay or he has begun that next order.
class TOrderWindow : public dialogs::TFormVSkin {
    Q_OBJECT
protected:
    /// Gets what the server said of the order.
    using TDone = std::function<void(const QString& text)>;

    /// `accounts` are the names to choose from, `stay` is the caption of the box that keeps the window open.
    /// `decimals`: at least so many has a price.
    TOrderWindow(ITradeDesk& desk, const QString& caption, QComboBox* accounts, const QString& stay,
                 int decimals, QWidget* parent);

    /// Where an order begins to be typed.
    virtual QWidget& GetFirstField() const = 0;
    /// After IsSending has changed, and whatever else decides it.
    virtual void EnableFields() = 0;
    /// Asks for the largest quantities, in the background. The user has reached the quantity.
    virtual void RefreshMaxima() = 0;
    /// Those that are shown are of another order.
    virtual void ForgetMaxima() = 0;

    bool Confirm(const QString& question, const std::function<QString()>& getChange,
                 foundation::EAnswers answers);
    bool IsSending() const { return isSending_; }
    void SetSending(bool on);
    /// What the caption says meanwhile.
    virtual QString GetWaitingText() const { return QStringLiteral("正在等待柜台答复"); }
    /// After that text has changed.
    void ShowWaiting();
    /// For the answer to a confirmed order, which the user learns also when the window is closed by then. To
    /// be called once, from the event loop, as it opens a window.
    TDone MakeTeller(const trading::TPlacedOrder& order);
    /// The order needs no answer: it was put away for later.
    void TellPutAway(const QString& text);

    bool eventFilter(QObject* watched, QEvent* event) override;

    ITradeDesk& desk_;
    QComboBox* const cbbUserList;
    TContractPicker* const contract_;
    TPriceButtons* const prices_;
    QComboBox* const cbbAmount;
    QCheckBox* const chkNotClose;
    platform::TBackgroundTask maxima_;

private:
    void NoteFields();
    void NoteTyping() { hasTyped_ = true; }
    /// Since then, or he has tried to.
    bool HasBegunNext() const;
    void Finish(const QString& text);

    const QString caption_;
    bool isSending_ = false;
    QStringList confirmed_;  // what the fields showed
    bool hasTyped_ = false;  // since then
};

}  // namespace tradedesk
