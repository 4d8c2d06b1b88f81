#pragma once

#include <QObject>

#include "trading/Sides.h"

class QComboBox;
class QLayout;
class QLineEdit;
class QPushButton;

namespace tradedesk {
class TNumberBox;
}

namespace tradesets {

/// The fields for an order with a take-profit and a stop-loss price. A click on a position fills them.
class TStopPanel : public QObject {
    Q_OBJECT
public:
    struct TOrder {
        QString Code;
        int Amount = 0;
        trading::EBuySell BuySell = trading::EBuySell::None;  // the side that closes the position
        QString GainPrice, LossPrice;

        QString Name() const;
    };

    /// `hint` is shown beside the button.
    TStopPanel(const QString& hint, QObject* parent);
    QLayout* Bar() const { return bar_; }

    /// The field of the take-profit price, the first one that the user changes after `Fill`.
    QWidget& GetFirstField() const;
    /// While an order is being sent, the next one is refused.
    void SetSending(bool on) { isSending_ = on; }
    /// `side` is the one on which the position was opened; empty if the user has to click a position.
    void Fill(const QString& code, const QString& side, const QString& price, const QString& amount);

Q_SIGNALS:
    /// The user has typed another code. The other fields are still those of the previous position.
    void CodeTyped(const QString& code);
    /// The field has another code, whether typed or from `Fill`.
    void CodeChanged(const QString& code);
    /// The user wants to send this order. Its fields have been checked.
    void Wanted(const TOrder& order);

private:
    void Check();

    bool isSending_ = false;
    QLineEdit* code_;
    QComboBox* side_;
    tradedesk::TNumberBox* gain_;
    tradedesk::TNumberBox* loss_;
    QLineEdit* amount_;
    QPushButton* button_;
    QLayout* bar_;
};

}  // namespace tradesets
