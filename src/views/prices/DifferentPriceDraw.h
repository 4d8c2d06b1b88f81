#pragma once

#include "views/page/ViewPage.h"
#include "views/prices/DayStats.h"

namespace views {

/// 分价表: every price at which the code was traded today, with its volume, its share of the day's and what
/// of it was bought at the ask and sold at the bid.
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
    struct TTable;  // places and fonts of one paint

    TTable Layout() const;
    /// As wide as the page has it, or as its texts need: in a small cell some columns stay away.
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
