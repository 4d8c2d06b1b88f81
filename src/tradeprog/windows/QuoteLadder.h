#pragma once

#include <QLabel>

#include "tradeprog/order/CodeTable.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog {

/// The order book of one code, with three levels. A click on the best ask or bid begins an order at that
/// price.
class TQuoteLadder : public QWidget {
    Q_OBJECT
public:
    explicit TQuoteLadder(QWidget* parent = nullptr);

    /// nullptr: no quote yet.
    void ShowQuote(const TClientQuote* quote, const TPriceLimits& limits);

Q_SIGNALS:
    void AskClicked();
    void BidClicked();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct TRow {
        TClientQuote::EField Price;
        QLabel* Value;
        int Volume;  // the field with the volume, or -1
        QLabel* VolumeValue;
    };
    void AddRow(const QString& caption, TClientQuote::EField price, int volume, const QColor& color);

    QList<TRow> rows_;
    QWidget *bestAsk_ = nullptr, *bestBid_ = nullptr;
};

}  // namespace tradeprog
