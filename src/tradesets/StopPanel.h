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

        QString Name() const;
    };

    TStopPanel(const QString& hint, QObject* parent);
    QLayout* Bar() const { return bar_; }

    /// The user types the next order from here.
    QWidget& GetFirstField() const;
    /// While one is under way, the next one isn't sent.
    void SetSending(bool on) { isSending_ = on; }
    /// `side`: how the position was opened.
    void Fill(const QString& code, const QString& side, const QString& price, const QString& amount);
    /// Empty: the user has to click a position.
    void SetSide(const QString& side);

Q_SIGNALS:
    /// The side is still that of another position.
    void CodeTyped(const QString& code);
    /// A whole order, which the user has asked for.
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
