#include "details/TableRows.h"

#include "details/DetailTexts.h"

namespace details {

namespace {

struct TDesign {
    int Field;
    int Width;
    TTableColumn::EAlign Align = TTableColumn::Right;
    bool IsText = false;
    bool HasSeparator = true;
};

TTableColumns Make(std::initializer_list<TDesign> designs, const QStringList& headings) {
    TTableColumns columns;
    for (const TDesign& design : designs) {
        TTableColumn column;
        column.Field = design.Field;
        column.Width = design.Width;
        column.Align = design.Align;
        column.IsText = design.IsText;
        column.HasSeparator = design.HasSeparator;
        column.Heading = headings.value(static_cast<qsizetype>(columns.size()));
        columns.push_back(column);
    }
    return columns;
}

}  // namespace

TTableColumns DealColumns() {
    return Make({{pages::DealTime, 64, TTableColumn::Centre, true},
                 {pages::DealPrice, 64},
                 {pages::DealBid, 64},
                 {pages::DealBidVolume, 48},
                 {pages::DealAsk, 64},
                 {pages::DealAskVolume, 48},
                 {pages::DealVolume, 48, TTableColumn::Right, false, false},
                 {pages::DealArrow, 18, TTableColumn::Left, true},
                 {pages::DealOpening, 48},
                 {pages::DealClosing, 48},
                 {pages::DealNature, 64, TTableColumn::Right, true}},
                TextList("SDHeads"));
}

TTableColumns MinuteColumns() {
    return Make(
        {{3, 64, TTableColumn::Centre, true}, {9, 64}, {14, 64}, {16, 64}, {36, 52}, {11, 64}, {13, 64}},
        TextList("DDHeads"));
}

TTableColumns BarColumns() {
    return Make({{3, 152, TTableColumn::Centre, true},
                 {5, 64},
                 {7, 64},
                 {8, 64},
                 {995, 64},
                 {36, 64},
                 {11, 64},
                 {12, 80},
                 {13, 64}},
                TextList("KDHeads"));
}

TTableColumns Choose(const TTableColumns& all, std::initializer_list<int> columns,
                     const std::vector<int>& offsets) {
    TTableColumns chosen;
    int offset = 0;
    for (const int index : columns) {
        TTableColumn column = all[static_cast<size_t>(index)];
        column.Offset = offsets.size() >= columns.size() ? offsets[chosen.size()] : offset;
        offset = column.Offset + column.Width;
        chosen.push_back(column);
    }
    return chosen;
}

}  // namespace details
