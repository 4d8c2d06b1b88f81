#pragma once

#include <QColor>
#include <QDomElement>
#include <QHash>
#include <QWidget>

#include "controls/XGraphic.h"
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

/// The small window in a chart that shows the values under the crosshair. Rows, colours and fonts come from a
/// settings file, and the user moves it with the mouse. How the rows are laid out is up to each kind.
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

    /// Settings with the rows, colours and fonts. False, and nothing changed, when the file isn't there.
    bool LoadBoardFile(const QString& path);

protected:
    struct TRow {
        QString Caption, Key;
    };
    std::vector<TRow> Rows;
    TBoardValues Values;
    QDomDocument Settings;

    /// Several elements may name a range of markets: some files mean only the first of them.
    enum class ERanges { First, All };
    /// The rows for a code: those of its market and kind of code, else of its market, else of a range of
    /// markets, else the default ones.
    static QDomElement FindItem(const QDomElement& items, const datacenter::TCodeHandler& codes,
                                const datacenter::TQuoteCode& code, ERanges ranges = ERanges::First);
    /// None for a null element. What stood in them was another code's.
    void TakeRows(const QDomElement& item);
    /// Colours and fonts that the element "KBoard" has for all codes.
    void TakeLook(const QDomElement& board);

    void PaintGround(controls::TXGraphic& graphic) const;
    const QColor& InkOf(const TBoardValue& value) const;
    TBoardValue ValueOf(const TRow& row) const;

    /// After a change of the rows.
    virtual void FitRows() = 0;

    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    QPoint grip_;
};

/// A column of captions with a value below each, as high as the page allows.
class TValueBoard : public TBoardWindow {
public:
    using TBoardWindow::TBoardWindow;

    void ShowValues(const TBoardValues& values);
    /// In a small page it would cover the chart, and stays away.
    void SetWanted(bool wanted);
    /// After a change of the page's size: as high as its rows, but no higher than the page.
    void FitHeight();
    /// What a chart leaves free at its left edge, so that the board covers nothing: 0 where it stays away.
    double Room() const;

protected:
    /// Colours, fonts and rows; a null element leaves the look alone and has no rows.
    void TakeItem(const QDomElement& item);

    void FitRows() override { FitHeight(); }
    void paintEvent(QPaintEvent* event) override;

private:
    double RowHeight(double scale) const;
    double Scale() const;
    bool Fits() const;

    bool isWanted_ = false;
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
