#pragma once

#include <QColor>
#include <QDomElement>
#include <QHash>
#include <QWidget>

#include "datacenter/DataCenter.h"

namespace pages {

/// A row's text and what it says about the reference price.
struct TBoardValue {
    enum class EInk { Plain, Up, Down, Quantity };
    QString Text;
    EInk Ink = EInk::Plain;
    QString Above = {};  // in place of the row's caption
};
using TBoardValues = QHash<QString, TBoardValue>;

/// The small window in a chart that shows the values under the crosshair: a column of captions with a value
/// below each. Its rows come from a settings file. The user moves it with the mouse.
class TValueBoard : public QWidget {
public:
    explicit TValueBoard(QWidget* parent);

    struct TLook {
        QColor Up{255, 80, 80}, Down{0, 255, 0}, Plain{255, 255, 255}, Value{255, 255, 0};
        QColor Caption{238, 213, 164}, Ground{0, 0, 0}, Border{255, 255, 255};
        QString CaptionFont = QStringLiteral("隶书"), ValueFont = QStringLiteral("MS Serif");
        int CaptionSize = 12, ValueSize = 11;
    };
    TLook Look;

    /// Settings with the rows, colours and fonts; a missing file changes nothing.
    void LoadBoardFile(const QString& path);
    void ShowValues(const TBoardValues& values);
    /// In a small page it would cover the chart, and stays away.
    void SetWanted(bool wanted);
    /// After a change of the page's size: as high as its rows, but no higher than the page.
    void FitHeight();

protected:
    struct TRow {
        QString Caption, Key;
    };
    std::vector<TRow> Rows;
    QDomDocument Settings;

    /// The rows for a code: those of its market and kind of code, else of its market, else of a range of
    /// markets, else the default ones.
    static QDomElement FindItem(const QDomElement& items, const datacenter::TCodeHandler& codes,
                                const datacenter::TQuoteCode& code);
    /// Colours, fonts and rows; a null element leaves the look alone and has no rows.
    void TakeItem(const QDomElement& item);
    void TakeRows(const QDomElement& item);

    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    double RowHeight(double scale) const;
    double Scale() const;

    TBoardValues values_;
    bool isWanted_ = false;
    QPoint grip_;
};

/// How prices and volumes of a code are written on a board.
class TBoardTexts {
public:
    TBoardTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, double reference);

    /// Against the reference price.
    TBoardValue Price(double price) const;
    TBoardValue Volume(double volume) const;
    /// Share of the open interest that was traded, written as it is.
    TBoardValue Turnover(double volume, double openInterest) const;
    TBoardValue Change(double price) const;
    TBoardValue ChangePercent(double price) const;

private:
    TBoardValue::EInk Ink(double price) const {
        return price >= reference_ ? TBoardValue::EInk::Up : TBoardValue::EInk::Down;
    }

    int priceDecimals_, volumeDecimals_;
    quint16 market_;
    double reference_;
};

}  // namespace pages
