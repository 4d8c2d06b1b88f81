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

/// The client's living quotes: own codes, a tab for each group of the exchange, all codes. Columns, own codes
/// and the font's size are written soon after each change.
class TFrame_PriceGroup : public QWidget {
    Q_OBJECT
public:
    explicit TFrame_PriceGroup(TOrderDesk& desk, QWidget* parent = nullptr);
    ~TFrame_PriceGroup() override;

Q_SIGNALS:
    void CodeSelected(const QString& code, int field);

private:
    /// After the code table came: groups and rows anew, the chosen tab stays chosen.
    void TakeCodes();
    /// nullptr for a code that this server lacks.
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
