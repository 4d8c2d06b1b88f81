#pragma once

#include <QListView>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// Lines of codes and names, in columns side by side.
class TCodeList : public QListView {
    Q_OBJECT

public:
    explicit TCodeList(QWidget* parent = nullptr);
    ~TCodeList() override;

    /// The first line becomes the current one.
    void SetLines(std::vector<TCodeLine> lines);
    const std::vector<TCodeLine>& GetLines() const;
    /// Selects this line alone; a row outside the list changes nothing.
    void SetCurrentRow(int row);
    /// As many columns as there is room for; until then there are at most three.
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
