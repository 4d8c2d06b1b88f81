#pragma once

#include <QWidget>

#include "details/BlockTable.h"
#include "details/DealListPane.h"
#include "details/DealRows.h"
#include "feeds/DealFeed.h"

class QToolButton;

namespace details {

/// The window with the detailed deal list: the day's trades in blocks side by side, as wide as the main
/// window. It belongs to the deal list that opened it.
class TDetailAcceptListGraph : public QWidget {
    Q_OBJECT
public:
    /// `texts` are those of the deal list, which always shows the same code.
    TDetailAcceptListGraph(datacenter::TMarketServices& services, const pages::TDealTexts& texts,
                           QWidget* owner);

    void SetLook(const TDealLook& look);
    /// Shows a code, first in this form. With `choosesForm`, the right mouse button changes the form.
    void ShowCode(const datacenter::TQuoteCode& code, EDealForm form, bool choosesForm, QStringList headings);
    void TakeHistory(const datacenter::THisEventParam& answer) { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) { feed_.TakeQuote(change); }
    void QuotesUpdated() {
        feed_.QuotesUpdated();
        table_->update();  // the colours of the prices may have changed
    }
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
    TDealRows rows_;
    TBlockTable* table_;
    QList<QToolButton*> buttons_;
    EDealForm form_ = EDealForm::Parts;
    bool choosesForm_ = true;
    QStringList headings_;
};

}  // namespace details
