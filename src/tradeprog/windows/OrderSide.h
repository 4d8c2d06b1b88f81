#pragma once

#include "tradeprog/windows/OrderPanel.h"

class QToolButton;

namespace tradeprog {

class TQueryPage;
class TQuoteLadder;

/// What stands beside the pages that take orders: the order panel and the order book of its code.
class TOrderSide : public QWidget {
    Q_OBJECT
public:
    explicit TOrderSide(TOrderDesk& desk);

    TOrderPanel& Panel() { return *panel_; }
    /// As the active page needs it; nullptr hides it all.
    void Follow(const TQueryPage* page);

Q_SIGNALS:
    void Hinted(const QString& text);
    /// The small order window in place of this one.
    void QuickWanted();

private:
    void ShowLadder();
    void TakeQuote(const QString& code);
    void TakeLadder(EBuySell side);

    TOrderDesk& desk_;
    TOrderPanel* panel_;
    TQuoteLadder* ladder_;
    QPushButton* quickButton_;
    bool showLadder_ = true;
};

}  // namespace tradeprog
