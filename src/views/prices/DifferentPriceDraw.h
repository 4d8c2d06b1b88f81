#pragma once

#include "views/page/ViewPage.h"
#include "views/prices/DayStats.h"

namespace views {

/// The page "分价表": every price at which the code was traded today, with its volume, its share of the day's
/// volume, and how much was traded at the ask and at the bid.
class TDifferentPriceDraw : public TViewPage {
public:
    TDifferentPriceDraw(datacenter::TMarketServices& services, QWidget* parent);

    void OnRealHQ(const datacenter::TDailyHQ& change) override { stats_.TakeQuote(change); }
    void OnQuotesUpdated() override { stats_.QuotesUpdated(); }
    void OnHisData(const datacenter::THisEventParam& answer) override { stats_.TakeHistory(answer); }
    void LoadSettings(QDomElement node) override;
    void SaveSettings(QDomElement node) override;

protected:
    void CodeChanged(bool isSame) override;
    void PaintPage(controls::TXGraphic& graphic) override;
    void RightClicked(const QPointF& at) override;
    void WheelTurned(bool up) override { TurnPage(up ? -1 : 1); }
    bool KeyPressed(int key, Qt::KeyboardModifiers modifiers) override;

private:
    struct TTable;  // layout and fonts of one picture

    TTable Layout() const;
    /// Sets the widths of the columns. In a small page, they are fitted to the texts, and some are left out.
    void PlaceColumns(TTable& table) const;
    void TurnPage(int step);
    void PaintTitle(controls::TXGraphic& graphic, const TTable& table);
    void PaintHeader(controls::TXGraphic& graphic, const TTable& table) const;
    void PaintRow(controls::TXGraphic& graphic, const TTable& table, int index, double y) const;
    QString VolumeText(qint64 volume) const;

    TDayStats stats_;
    int firstRow_ = 0;
    int pageRows_ = 1;  // as painted last

    int DateTextFontSize = 16, NameTextFontsize = 22, CaptionFontsize = 22;
    QColor CaptionColor{Qt::yellow}, NameTextColor{Qt::yellow};
    bool IsAutoFixFontSize = true;
};

}  // namespace views
