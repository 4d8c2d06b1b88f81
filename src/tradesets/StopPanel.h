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

/// The fields for a stop-gain and stop-loss order, which a click on a position fills.
class TStopPanel : public QObject {
    Q_OBJECT
public:
    struct TOrder {
        QString Code;
        int Amount = 0;
        trading::EBuySell BuySell = trading::EBuySell::None;  // closes the position
        QString GainPrice, LossPrice;
    };

    TStopPanel(const QString& hint, QObject* parent);
    QLayout* Bar() const { return bar_; }

    /// While an order is under way, the next one may be typed, but not sent.
    void SetSending(bool on);
    /// `side`: how the position was opened.
    void Fill(const QString& code, const QString& side, const QString& price, const QString& amount);

Q_SIGNALS:
    /// A whole order, which the user has asked for.
    void Wanted(const TOrder& order);

private:
    void Check();

    QLineEdit* code_;
    QComboBox* side_;
    tradedesk::TNumberBox* gain_;
    tradedesk::TNumberBox* loss_;
    QLineEdit* amount_;
    QPushButton* button_;
    QLayout* bar_;
};

}  // namespace tradesets
