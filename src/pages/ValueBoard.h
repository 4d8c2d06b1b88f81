#pragma once

#include <QColor>
#include <QDomElement>
#include <QHash>
#include <QWidget>

#include "controls/XGraphic.h"
#include "datacenter/DataCenter.h"

namespace pages {

/// The text of a row, and its colour by comparison with the reference price.
struct TBoardValue {
    enum class EInk { Plain, Up, Down, Quantity };
    QString Text;
    EInk Ink = EInk::Plain;
    QString Above = {};  // replaces the caption of the row
};
using TBoardValues = QHash<QString, TBoardValue>;

/// The small window in a chart that shows the values under the crosshair. Its rows, colours and fonts come
/// from a settings file. The user can move it with the mouse. Derived classes arrange the rows.
class TBoardWindow : public QWidget {
public:
    explicit TBoardWindow(QWidget* parent);

    struct TLook {
        QColor Up{255, 80, 80}, Down{0, 255, 0}, Plain{255, 255, 255}, Value{255, 255, 0};
        QColor Caption{238, 213, 164}, Ground{0, 0, 0}, Border{255, 255, 255};
        QString CaptionFont = QStringLiteral("隶书"), ValueFont = QStringLiteral("MS Serif");
        int CaptionSize = 12, ValueSize = 11;
    };
    TLook Look;

    /// Reads the file with rows, colours and fonts. Returns false, without any change, if there is none.
    bool LoadBoardFile(const QString& path);

protected:
    struct TRow {
        QString Caption, Key;
    };
    std::vector<TRow> Rows;
    TBoardValues Values;
    QDomDocument Settings;

    /// Whether all elements for a range of markets count, or only the first one. That depends on the file.
    enum class ERanges { First, All };
    /// Finds the rows for a code: by its market and sub-market, by its market, by a range of markets, or else
    /// the default ones.
    static QDomElement FindItem(const QDomElement& items, const datacenter::TCodeHandler& codes,
                                const datacenter::TQuoteCode& code, ERanges ranges = ERanges::First);
    /// Takes the rows from an element; a null element has none. The old values are removed, as they belong to
    /// another code.
    void TakeRows(const QDomElement& item);
    /// Takes the colours and fonts for all codes, from the element "KBoard".
    void TakeLook(const QDomElement& board);

    void PaintGround(controls::TXGraphic& graphic) const;
    const QColor& InkOf(const TBoardValue& value) const;
    TBoardValue ValueOf(const TRow& row) const;

    /// Called after the rows have changed.
    virtual void FitRows() = 0;

    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    QPoint grip_;
};

/// A board with one column, in which each value is below its caption. It is at most as high as the page.
class TValueBoard : public TBoardWindow {
public:
    using TBoardWindow::TBoardWindow;

    void ShowValues(const TBoardValues& values);
    /// Shows or hides the board. In a page that is too small it stays hidden, as it would cover the chart.
    void SetWanted(bool wanted);
    /// To be called when the size of the page has changed. The board gets as high as its rows, but not higher
    /// than the page.
    void FitHeight();
    /// The width that a chart leaves free at its left edge for the board; 0 if the page is too small for it.
    double Room() const;

protected:
    /// Takes colours, fonts and rows from an element. A null element has no rows, and doesn't change the
    /// look.
    void TakeItem(const QDomElement& item);

    void FitRows() override { FitHeight(); }
    void paintEvent(QPaintEvent* event) override;

private:
    double RowHeight(double scale) const;
    double Scale() const;
    bool Fits() const;

    bool isWanted_ = false;
};

/// Converts prices and volumes of a code to the texts of a board.
class TBoardTexts {
public:
    TBoardTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, double reference);

    /// Coloured by comparison with the reference price; "--" for `controls::NoValue`.
    TBoardValue Price(double price) const;
    TBoardValue Volume(double volume) const;
    /// The volume in percent of the open interest.
    TBoardValue Turnover(double volume, double openInterest) const;
    /// The change from the reference price; "--" without one, as on a code's first day. That of a spread can
    /// be 0.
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
