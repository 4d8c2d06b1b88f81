#pragma once

#include <array>

#include "views/page/ViewPage.h"
#include "views/prices/DayStats.h"

namespace views {

/// Fonts and measures of the page, which comes in two sizes.
struct TStatsLook {
    int TextSize, TitleSize, LabelSize, TotalsSize;
    int FirstRow;  // where the rows begin
    int HeaderHeight;
    int SummaryLine, SummaryPen, SummaryHeight;
    const char16_t* Reserved;  // the room at the right is as wide as this text
    const char16_t* Caption;   // key of the page's caption
};

/// The page "价格统计": a bar for each price of the day, split into opened and closed positions, or into what
/// buyers took at the ask and sellers at the bid. A click switches between the two.
class TBaseGraph_PricesStats : public TViewPage, public pages::INotification {
public:
    TBaseGraph_PricesStats(const TStatsLook& look, datacenter::TMarketServices& services, QWidget* parent);

    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override { stats_.QuotesUpdated(); }
    void OnHisData(const datacenter::THisEventParam& answer) override { stats_.TakeHistory(answer); }
    void LoadSettings(QDomElement node) override { LoadSettingsNode(node); }
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;

    qintptr Notify(QObject*, int, quintptr, quintptr) override { return 0; }
    QString GetCaption() override;

protected:
    void CodeChanged(bool isSame) override;
    void PaintPage(controls::TXGraphic& graphic) override;
    void Clicked(const QPointF&) override;
    bool KeyPressed(int key, Qt::KeyboardModifiers modifiers) override;

private:
    struct TPlot;  // what the rows have in common

    /// A small page always has the small look.
    const TStatsLook& Look() const;
    bool LoadSettingsNode(QDomElement node);
    bool ShowsLongShort() const { return !openCloseAllowed_ || showLongShort_; }
    QString CodeText(const char16_t* key, const QStringList& more = {}) const;
    void PaintSummary(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintAxis(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintRows(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintBar(controls::TXGraphic& graphic, double from, double to, double y, bool isFirst) const;

    const TStatsLook& look_;
    TDayStats stats_;
    bool openCloseAllowed_ = false, showLongShort_ = false;
    bool style2013_ = true;
    QString style_;
    QString titleFont_;

    /// The colours, with their names in settings files.
    std::array<std::pair<const char*, QColor*>, 7> Colors();
    QColor openflatleft{Qt::blue}, openflatright{Qt::yellow}, BuySellleft{Qt::red}, BuySellright{Qt::green},
        fontcolcor{Qt::yellow}, backgoundcolcor{Qt::black}, movesigncolor{Qt::red};
};

class TPricesStats : public TBaseGraph_PricesStats {
public:
    TPricesStats(datacenter::TMarketServices& services, QWidget* parent);
};

class TPricesStats1 : public TBaseGraph_PricesStats {
public:
    TPricesStats1(datacenter::TMarketServices& services, QWidget* parent);
};

}  // namespace views
