#pragma once

#include <QBasicTimer>

#include "details/DealLook.h"
#include "details/TableRows.h"
#include "feeds/DealFeed.h"
#include "pages/PageInterfaces.h"

class QAction;
class QMenu;

namespace details {

class TDetailAcceptListGraph;

/// The columns that a deal list shows. A click on the headings switches to the next form.
enum class EDealForm { Parts, Nature, Short };  // with 开仓 and 平仓; with 性质; as `ShownDealColumns`
EDealForm NextForm(EDealForm form);
/// Indexes of the form's columns among the deal list's seven.
std::vector<int> FormColumns(EDealForm form);

/// The deal list: the newest trades of one code, the newest at the bottom. Can open the detailed list, which
/// is as wide as the window, and hide small trades.
class TAcceptListGraph : public QWidget,
                         public pages::TPageComponent,
                         public pages::INotification,
                         public pages::ICodeReset {
    Q_OBJECT
public:
    TAcceptListGraph(datacenter::TMarketServices& services, QWidget* parent);

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return feed_.Code(); }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void Reload() override;
    void SaveSettings(QDomElement) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return style_; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;
    bool GetUseSelfCode() override { return hasOwnCode_; }

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;
    QString GetCaption() override;
    void CodeReset(const datacenter::TQuoteCode& code) override;

    /// Hides trades of fewer lots; without a number, shows all.
    void SetBigOrders(std::optional<int> lots);
    EDealForm Form() const { return form_; }
    /// The trades on screen, oldest first.
    std::vector<pages::TDeal> ShownDeals() const;
    void ShowDetailList();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

private:
    void Load(const datacenter::TQuoteCode& code);
    void LoadDeals(const datacenter::TQuoteCode& code);
    void LoadLook();
    void ReadSettlement();
    void BuildMenu();
    void ChangeFont(int step);
    void AskBigOrders();
    void FillPopup();
    void FillHeight();
    int VisibleRows() const;
    std::vector<TTableColumn> PlaceColumns(std::span<const pages::TDeal> rows) const;
    void PaintHeadings(QPainter& painter, const std::vector<TTableColumn>& columns) const;
    void PaintRows(QPainter& painter, const std::vector<TTableColumn>& columns,
                   std::span<const pages::TDeal> rows) const;
    void PaintMarks(QPainter& painter) const;
    int HeadingHeight() const;
    QString Heading(int column) const;

    datacenter::TMarketServices& services_;
    feeds::TDealFeed feed_;
    pages::TDealTexts texts_;
    TDealLook look_;
    QString style_;
    bool fontChanged_ = false;
    bool active_ = false;
    bool hasOwnCode_ = false;
    bool valid_ = false;
    EDealForm form_ = EDealForm::Parts;
    bool choosesForm_ = true;       // the user can switch forms, as the market has all columns
    std::optional<int> bigOrders_;  // in lots, as its codes may have different volume decimals
    int lastLots_ = 0;              // limit that the user typed last
    QMenu* menu_ = nullptr;
    QAction* bigOrdersItem_ = nullptr;
    TDetailAcceptListGraph* popup_ = nullptr;
    QBasicTimer repaint_;
};

}  // namespace details
