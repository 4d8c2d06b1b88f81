#pragma once

#include <QListView>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// A list of codes with their names, in several columns.
class TCodeList : public QListView {
    Q_OBJECT

public:
    explicit TCodeList(QWidget* parent = nullptr);
    ~TCodeList() override;

    /// Replaces all lines, and makes the first one current.
    void SetLines(std::vector<TCodeLine> lines);
    const std::vector<TCodeLine>& GetLines() const;
    /// Selects only this line. Does nothing if there is no such row.
    void SetCurrentRow(int row);
    /// Shows as many columns as fit. Before the first call there are at most three.
    void FitColumns();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    class TLines;
    class TLinePainter;

    void ArrangeColumns();

    TLines* lines_;
    int codeWidth_ = 0;
    int lineWidth_ = 1;
    int mostColumns_ = 3;
};

}  // namespace quotetable
