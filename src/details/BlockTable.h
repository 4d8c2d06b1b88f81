#pragma once

#include <QBasicTimer>
#include <QWidget>

#include <functional>

#include "details/DealLook.h"
#include "details/TableRows.h"

namespace details {

/// A table that fills its width with several blocks of rows side by side, each with its own headings. The
/// oldest row stands first. One row is the current one; keys, wheel and mouse move it and the rows on screen.
///
/// Going up from the first row asks for earlier ones. When they come, the key or wheel turn that asked for
/// them is done once more, so the user simply goes on.
class TBlockTable : public QWidget {
    Q_OBJECT
public:
    explicit TBlockTable(QWidget* parent = nullptr);

    /// The caller keeps them alive.
    void SetRows(const ITableRows* rows);
    void SetColumns(TTableColumns columns);
    void SetLook(const TDealLook& look);
    const TDealLook& Look() const { return look_; }
    void SetFontFamily(const QString& family);
    /// A line above the headings; the new look leaves it to the page unless `always`.
    void SetTitle(const QString& title, bool always = false);
    /// Off: there is no code, so the table only shows a cross.
    void SetValid(bool valid);

    /// All rows are new: shows the newest ones.
    void ShowNewest();
    /// Rows came in front; those on screen stay where they are.
    void RowsInserted(int count);
    /// Rows came at the end, or the last ones changed. The current row follows when it was the last. Painted
    /// at most about three times a second.
    void RowsAppended();

    int Count() const { return rows_ ? rows_->Count() : 0; }
    /// As painted, by field number; empty beyond the rows.
    QString CellText(int row, int field) const {
        return row >= 0 && row < Count() ? rows_->Cell(row, field).Text : QString();
    }
    int FirstRow() const { return first_; }
    int CurrentRow() const { return current_; }
    void SetCurrentRow(int row);
    /// How many rows fit.
    int PageRows() const;
    /// -1 where there is none.
    int RowAt(const QPoint& point) const;
    /// False for a key that moves nothing.
    bool MoveBy(int key);

    /// Asks for earlier rows; false when there are none or an answer is still to come.
    std::function<bool()> LoadOlder;
    /// Whether rows are still to come: an empty table then says so.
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
        int RowHeight = 1;  // with the space behind the text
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
    int pending_ = NoStep;  // the key that waits for earlier rows
    QBasicTimer repaint_;
};

/// Held keys go on at a pace that can be followed.
class TKeyPace {
public:
    /// False within 100 ms of the last one that passed. Times in milliseconds, 0 for events that a program
    /// made.
    bool Pass(quint64 time);

private:
    quint64 last_ = 0;
};

}  // namespace details
