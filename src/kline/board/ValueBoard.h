#pragma once

#include "kline/board/BoardValues.h"

namespace kline {

/// A small panel over the chart with the values of the bar under the crosshair. The user can change its font
/// size in a menu.
class TEGHintForm : public pages::TBoardWindow {
    Q_OBJECT
public:
    TEGHintForm(const datacenter::TMarketServices& services, QWidget* page);

    /// Loads the rows for the code from the settings of the default chart page.
    void LoadBoardRows(const datacenter::TQuoteCode& code, const QString& section);
    /// `previousClose` and `basis` are scaled like the bar's prices.
    void ShowBarValues(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind,
                       const datacenter::TKLineBar& bar, double previousClose, double basis);
    /// Chooses smaller fonts, for small charts.
    void SetBoardLayout(bool small);

    void LoadBoardStyle(const QDomElement& settings);
    void SaveBoardStyle(QDomElement settings) const;
    /// Name of the field that the second change is counted from.
    QString BasisField() const { return basisField_; }

    void EnlargeValueFont() { ChangeValueFont(1); }
    void ShrinkValueFont() { ChangeValueFont(-1); }

protected:
    void FitRows() override;
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QFont CaptionFont() const;
    QFont ValueFont() const;
    QFont TimeFont() const;
    /// The date, and below it the time or the day of the week.
    QStringList TimeLines() const;
    std::vector<const TRow*> ShownRows() const;
    void ChangeValueFont(int points);

    const datacenter::TMarketServices& services_;
    bool small_ = false;
    QString basisField_;
};

}  // namespace kline
