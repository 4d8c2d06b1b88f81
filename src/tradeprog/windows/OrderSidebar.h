#pragma once

#include "tradeprog/windows/OrderPanel.h"

class QToolButton;

namespace tradeprog {

class TQueryPage;
class TQuoteLadder;

/// The area beside the pages that take orders: the order panel, and the order book of its code.
class TOrderSidebar : public QWidget {
    Q_OBJECT
public:
    explicit TOrderSidebar(TOrderDesk& desk);

    TOrderPanel& Panel() { return *panel_; }
    /// Shows what the active page needs. nullptr hides the whole area.
    void Follow(const TQueryPage* page);

Q_SIGNALS:
    void Hinted(const QString& text);
    /// The user wants the quick-order window in place of the main window.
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
