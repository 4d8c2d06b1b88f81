#pragma once

#include <QWidget>

#include "details/BlockTable.h"
#include "details/DealListPane.h"
#include "details/DealRows.h"
#include "feeds/DealFeed.h"

class QToolButton;

namespace details {

/// The detailed deal list: the day's trades in blocks side by side, over the whole width of the main window.
/// Belongs to the deal list that opened it.
class TDetailAcceptListGraph : public QWidget {
    Q_OBJECT
public:
    TDetailAcceptListGraph(datacenter::TMarketServices& services, QWidget* owner);

    void SetLook(const TDealLook& look);
    /// The form that the code's market begins with; `choosesForm`: the right mouse button may change it.
    void ShowCode(const datacenter::TQuoteCode& code, EDealForm form, bool choosesForm, QStringList headings);
    void TakeHistory(const datacenter::THisEventParam& answer) { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) { feed_.TakeQuote(change); }
    void QuotesUpdated() { feed_.QuotesUpdated(); }
    const feeds::TDealFeed& Feed() const { return feed_; }
    TBlockTable& Table() { return *table_; }

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void ChooseColumns();

    datacenter::TMarketServices& services_;
    feeds::TDealFeed feed_;
    pages::TDealTexts texts_;
    TDealRows rows_;
    TBlockTable* table_;
    QList<QToolButton*> buttons_;
    EDealForm form_ = EDealForm::Parts;
    bool choosesForm_ = true;
    QStringList headings_;
};

}  // namespace details
