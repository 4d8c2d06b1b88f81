#pragma once

#include <QBasicTimer>
#include <QWidget>

#include <functional>

#include "details/DealLook.h"
#include "details/TableRows.h"

namespace details {

/// A table that fills its width with several blocks of rows side by side, each with its own headings. The
/// oldest row comes first. Keys, wheel and mouse scroll the rows and move the current one.
///
/// Going up from the first row loads earlier ones. When they arrive, the key or wheel step is repeated, so
/// that the user needn't do it again.
class TBlockTable : public QWidget {
    Q_OBJECT
public:
    explicit TBlockTable(QWidget* parent = nullptr);

    /// The caller keeps `rows` alive.
    void SetRows(const ITableRows* rows);
    void SetColumns(TTableColumns columns);
    void SetLook(const TDealLook& look);
    const TDealLook& Look() const { return look_; }
    void SetFontFamily(const QString& family);
    /// Sets the title above the headings. The new look only shows it with `always`, as the page has one.
    void SetTitle(const QString& title, bool always = false);
    /// False: there is no valid code, and the table only shows a cross.
    void SetValid(bool valid);

    /// To be called when all rows are new. Shows the newest ones.
    void ShowNewest();
    /// To be called when rows were added in front. Those on screen stay where they are.
    void RowsInserted(int count);
    /// To be called when rows were added at the end, or the last ones have changed. If the last row was the
    /// current one, the new last one becomes current. Repaints at most three times a second.
    void RowsAppended();

    int Count() const { return rows_ ? rows_->Count() : 0; }
    /// The text of a cell, by field number; empty if there is no such row.
    QString CellText(int row, int field) const {
        return row >= 0 && row < Count() ? rows_->Cell(row, field).Text : QString();
    }
    int FirstRow() const { return first_; }
    int CurrentRow() const { return current_; }
    void SetCurrentRow(int row);
    /// Number of rows that fit.
    int PageRows() const;
    /// The row at the point; -1 if there is none.
    int RowAt(const QPoint& point) const;
    /// Does what this key does in the table; false if it has no effect there.
    bool MoveBy(int key);

    /// Requests earlier rows; false if there are none or a request is under way.
    std::function<bool()> LoadOlder;
    /// Whether rows are being loaded. An empty table then says so.
    std::function<bool()> IsLoading;

Q_SIGNALS:
    void RightClicked();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

    int TitleHeight() const;

private:
    struct TGeometry {
        int TitleHeight = 0;
        int HeadingTop = 0;
        int RowsTop = 0;
        int RowHeight = 1;  // with the space below the text
        int Lines = 0;      // per block
        int Blocks = 1;
        int BlockWidth = 1;
        double Scale = 1;

        int Left(int block) const { return block * (BlockWidth + 3); }
    };
    class TPainting;

    enum EStep : int { NoStep = 0, WheelUp = -1 };

    TGeometry Geometry() const;
    bool ShowsTitle() const;
    bool ScrollBy(int rows);
    void AskForOlder(int step);
    void MoveCurrent(int row);
    void KeepInRange();

    const ITableRows* rows_ = nullptr;
    TTableColumns columns_;
    TDealLook look_;
    QString family_;
    QString title_;
    bool alwaysTitle_ = false;
    bool valid_ = false;
    int first_ = 0;
    int current_ = -1;
    int lastCount_ = 0;
    int pending_ = NoStep;  // key or wheel step to repeat when earlier rows arrive
    QBasicTimer repaint_;
};

/// Limits the repeats of a held key to a pace that the user can follow.
class TKeyPace {
public:
    /// False within 100 ms after the last key that was accepted. `time` is in milliseconds; 0, as for events
    /// made by the program, is always accepted.
    bool Pass(quint64 time);

private:
    quint64 last_ = 0;
};

}  // namespace details
