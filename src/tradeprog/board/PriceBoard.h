#pragma once

#include <QTimer>
#include <QWidget>

#include "tradeprog/board/BoardFiles.h"

class QScrollBar;

namespace controls {
class TTabSet;
}

namespace tradeprog {
class TOrderDesk;
struct TClientCode;
}  // namespace tradeprog

namespace tradeprog::board {

class TBoardGrid;

/// The board with live prices. Its tabs show the user's own codes, each group of the exchange, and all codes.
/// Columns, own codes and the font size are saved soon after each change.
class TFrame_PriceGroup : public QWidget {
    Q_OBJECT
public:
    explicit TFrame_PriceGroup(TOrderDesk& desk, QWidget* parent = nullptr);
    ~TFrame_PriceGroup() override;

Q_SIGNALS:
    void CodeSelected(const QString& code, int field);

private:
    /// Takes over a new table of codes. Groups and rows are rebuilt, and the chosen tab stays.
    void TakeCodes();
    /// nullptr if this server doesn't have the code.
    const TClientCode* FindOwn(const TOwnCode& own) const;
    void ShowTab();
    void ShowOwnCodesTab();
    void UpdateScrollBar();
    void ShowMenu(const QPoint& position);
    void ChooseOwnCodes();
    void FitColumns();
    void Save();

    TOrderDesk& desk_;
    TBoardGrid* grid_;
    controls::TTabSet* tabs_;
    QScrollBar* scrollBar_;
    TOwnCodes own_;
    QTimer save_;
    bool columnsChanged_ = false, ownChanged_ = false, fontChanged_ = false;
};

}  // namespace tradeprog::board
