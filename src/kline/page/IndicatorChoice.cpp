#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "kline/page/ChartMenus.h"
#include "kline/page/ChartPanel.h"

#include <algorithm>

/// The functions of `TChartPanel` for choosing indicators.
namespace kline {

void TChartPanel::ChooseIndicator(const QString& name, const QString& caption) {
    TChart& chart = Chart();
    if (chart.Panes.empty()) return;
    if (const TSubGraphic* pane = chart.Pane(chart.ActivePaneIndex)) {
        if (pane->IndicatorName != name && !chart.Practice.IsOn)
            model_.SetPaneIndicator(chart.ActivePaneIndex, name);
        return;
    }
    QStringList& items = chart.Strips.IndicatorListItems;
    const int clicked = chart.Strips.IndicatorListItem;
    if (items.value(clicked) == QStringLiteral("+")) {
        for (qsizetype i = 0; i + 1 < items.size(); ++i)
            if (items[i].section(u'(', 0, 0) == name) return;
        items[clicked] = caption;
        constexpr int MostIndicators = 10;
        if (items.size() < MostIndicators && items.last() != QStringLiteral("+"))
            items.append(QStringLiteral("+"));
    }
    Redraw();
}

void TChartPanel::TellMissing(const QString& indicator) {
    // Queued, so that one message names all missing indicators of a layout, once it is loaded.
    if (missing_.isEmpty())
        QMetaObject::invokeMethod(
            this,
            [this] {
                QString text = std::exchange(missing_, {}).join(u'、') + u':' + foundation::K("str147");
                const foundation::TZBManager& catalogue = foundation::KLineIndicators();
                if (catalogue.GetRoot().firstChildElement().firstChildElement().isNull()) {
                    if (!std::exchange(Common().TellNoIndicators, false)) return;
                    text = QStringLiteral("文件 %1 里没有可用的指标，图上只有K线。").arg(catalogue.GetFile());
                }
                foundation::GetDialogs().ShowMessage(text);
            },
            Qt::QueuedConnection);
    if (!missing_.contains(indicator)) missing_ += indicator;
}

void TChartPanel::TakeIndicator(const QString& before, const QString& now) {
    state_.Layouts.RenameIndicator(before, now);
    state_.PeriodLayouts.RenameIndicator(before, now);
    for (QString& item : Chart().Strips.IndicatorListItems)
        if (item.section(u'(', 0, 0) == before)
            item = IndicatorCaption(
                now, foundation::KLineIndicators().FindByName(now).attribute(QStringLiteral("Key")));
    bool isShown = false;
    for (const auto& pane : Chart().Panes) {
        if (pane->IndicatorName != before) continue;
        pane->IndicatorName = now;
        isShown = true;
    }
    if (isShown) model_.ReloadIndicators();
}

void TChartPanel::ToggleSeries(TSubGraphic& pane, controls::TSeries& series) {
    const auto visible = std::ranges::count_if(pane.Series, [](const auto& other) { return other->Visible; });
    if (series.Visible && visible < 2) return;
    series.Visible = !series.Visible;
    if (pane.ShowParams) model_.Indicators().SaveSeriesVisibility(pane);
    Redraw();
}

void TChartPanel::ShowNextIndicator(const TSubGraphic& pane) {
    const QDomElement entry = foundation::KLineIndicators().FindByName(pane.IndicatorName);
    if (entry.isNull() || !pane.ShowParams) return;
    QDomElement next = entry.nextSiblingElement();
    if (next.isNull()) next = entry.parentNode().firstChildElement();
    if (next == entry) return;
    const auto index =
        std::ranges::find_if(Chart().Panes, [&](const auto& other) { return other.get() == &pane; });
    model_.SetPaneIndicator(int(index - Chart().Panes.begin()), next.attribute(QStringLiteral("Name")));
}

}  // namespace kline
