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
    /// Presses the button of the present period and names the layout.
    void Update();

private:
    struct TPeriodButton {
        QPointer<QToolButton> Button;
        int MenuTag;
    };

    void AddGap();
    QToolButton* AddButton(const QString& caption, int width);

    TChartPanel& page_;
    QList<QPointer<QWidget>> controls_;  // the strip that takes them may end first
    QPointer<QToolButton> layouts_;
    std::vector<TPeriodButton> periods_;
};

}  // namespace kline
