#pragma once

#include <QWidget>

#include "datacenter/QuoteCode.h"

class QHBoxLayout;

namespace controls {
class TXBitbtn;
}

namespace details {

/// The buttons of the trade-detail page: trades, minutes, the periods of bars, and the window with all data.
/// They are below the table. In the new look they are above it, with the title over them.
class TPeriodBar : public QWidget {
    Q_OBJECT
public:
    explicit TPeriodBar(QWidget* parent = nullptr);

    void SetNewStyle(bool on);
    void SetTitle(const QString& title);
    /// Checks the button of the period, if it has one, and unchecks the others.
    void SetPeriod(datacenter::EPeriodKind kind, int multiplier);
    QList<QWidget*> Buttons() const;

Q_SIGNALS:
    void PeriodChosen(datacenter::EPeriodKind kind, int multiplier);
    void AllDataClicked();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    struct TItem {
        datacenter::EPeriodKind Kind;
        int Multiplier;
        controls::TXBitbtn* Button;
    };
    controls::TXBitbtn* AddButton(const QString& caption, int width);

    QHBoxLayout* row_;
    controls::TXBitbtn* allData_;
    std::vector<TItem> items_;
    QString title_;
    bool newStyle_ = false;
};

}  // namespace details
