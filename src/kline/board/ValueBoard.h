#pragma once

#include "kline/board/BoardValues.h"

#include <QWidget>

#include <optional>

namespace kline {

/// A small board over the chart page with the figures of the bar under the crosshair. The user can drag it,
/// and choose a larger or smaller font.
class TEGHintForm : public QWidget {
    Q_OBJECT
public:
    TEGHintForm(const datacenter::TMarketServices& services, QWidget* page);

    /// Rows and captions for the code, from the settings of the default chart page.
    void LoadBoardRows(const datacenter::TQuoteCode& code, const QString& section);
    /// `previousClose` and `basis` are prices as users read them.
    void ShowBarValues(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                       const datacenter::TKLineBar& bar, double previousClose, double basis);
    /// In small charts.
    void SetBoardLayout(bool small);

    void LoadBoardStyle(const QDomElement& settings);
    void SaveBoardStyle(QDomElement settings) const;
    /// Name of the field that the second change is counted from.
    QString BasisField() const { return basisField_; }

    void EnlargeValueFont() { ChangeValueFont(1); }
    void ShrinkValueFont() { ChangeValueFont(-1); }

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QFont CaptionFont() const;
    QFont ValueFont() const;
    QFont TimeFont() const;
    /// Two lines, the date and what follows it.
    QStringList TimeLines() const;
    std::vector<const TBoardRow*> ShownRows() const;
    void ChangeValueFont(int points);
    void FitSize();

    const datacenter::TMarketServices& services_;
    std::vector<TBoardRow> rows_;
    TBoardValues values_;
    bool small_ = false;
    std::optional<QPoint> grip_;  // of the mouse while it moves the board

    QColor down_{0, 255, 0}, up_{255, 80, 80}, plain_{Qt::white}, marked_{255, 255, 0},
        caption_{176, 180, 186}, ground_{Qt::black}, border_{Qt::white};
    QString captionFont_, valueFont_;
    int valueSize_ = 11;
    QString basisField_;
};

}  // namespace kline
