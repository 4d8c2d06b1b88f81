#pragma once

#include <QList>
#include <QObject>
#include <QPointer>
#include <QToolButton>

#include <vector>

namespace kline {

class TChartPanel;

/// The controls that a chart page puts into the strip above the desktop's pages: compare, layouts, periods.
class TToolStrip : public QObject {
    Q_OBJECT
public:
    explicit TToolStrip(TChartPanel& page);
    ~TToolStrip() override;

    QList<QWidget*> Controls() const;
    /// Checks the button of the current period, and shows the name of the layout.
    void Update();

private:
    struct TPeriodButton {
        QPointer<QToolButton> Button;
        int MenuTag;
    };

    void AddGap();
    QToolButton* AddButton(const QString& caption, int width);

    TChartPanel& page_;
    QList<QPointer<QWidget>> controls_;  // the strip that owns them may be deleted first
    QPointer<QToolButton> layouts_;
    std::vector<TPeriodButton> periods_;
};

}  // namespace kline
