#include "quotetable/model/TitleLayout.h"

#include <QStringList>

#include <algorithm>
#include <string_view>

#include "datacenter/FieldTable.h"
#include "datacenter/QuotePrices.h"

namespace quotetable {

namespace {

bool IsColumn(int column) {
    return column >= 0 && column < ColumnCount;
}

template <size_t N>
int SlotOf(const std::array<int, N>& columns, int column) {
    const auto found = std::find(columns.begin(), columns.end(), column);
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

constexpr std::array<TCalcVariable, 37> CalcVariables{{
    {4, "CLOSE"},     {5, "OPEN"},      {6, "FORECLOSE"}, {7, "HIGH"},      {8, "LOW"},     {9, "LAST"},
    {10, "VOL"},      {11, "HOLD"},     {12, "MONEY"},    {13, "AVG"},      {14, "BUY"},    {15, "BUYVOL"},
    {16, "SELL"},     {17, "SELLVOL"},  {18, "BUY2"},     {19, "BUYVOL2"},  {20, "SELL2"},  {21, "SELLVOL2"},
    {22, "BUY3"},     {23, "BUYVOL3"},  {24, "SELL3"},    {25, "SELLVOL3"}, {26, "BUY4"},   {27, "BUYVOL4"},
    {28, "SELL4"},    {29, "SELLVOL4"}, {30, "BUY5"},     {31, "BUYVOL5"},  {32, "SELL5"},  {33, "SELLVOL5"},
    {34, "RISESTOP"}, {35, "DROPSTOP"}, {36, "CURRVOL"},  {40, "HOLDDIFF"}, {46, "BUYNUM"}, {47, "SELLNUM"},
    {48, "LASTHOLD"},
}};

TColumnDependencies BuildPriceMap() {
    TColumnDependencies map;
    for (auto& columns : map)
        columns = {3};
    const auto add = [&map](int field, std::initializer_list<int> columns) {
        map[field].insert(map[field].end(), columns);
    };
    for (const int field : {14, 16})
        add(field, {49});
    for (const int field : {15, 17})
        add(field, {50});
    for (const int field : {6, 9})
        add(field, {37, 38, 58, 59, 81, 82, 83, 84, 85, 86, 87, 88, 89, 90, 91});
    add(11, {39, 40, 41, 42});
    add(10, {36, 39, 41, 42, 45});
    add(48, {40, 41, 42});
    for (const int field : {46, 47})
        add(field, {45});
    for (const int field : {4, 7, 8})
        add(field, {51});
    for (int field = 15; field <= 33; field += 2)  // all bid and ask volumes
        add(field, {43, 44});
    for (const int field : {5, 9})
        add(field, {110, 111});
    for (const TCalcVariable& variable : CalcVariables)
        add(variable.Field, {173, 174, 175});
    return map;
}

/// Returns the saved width, or -1 if it is too large or no width at all.
int CheckedWidth(int width) {
    constexpr int widestColumn = 5000;
    return width > 0 && width <= widestColumn ? width : -1;
}

/// Shows these columns in this order. All columns keep their widths.
void SetOrder(TTitleLayout& layout, const std::vector<int>& order) {
    for (TTitleColumn& column : layout)
        column.Position = -1;
    for (size_t position = 0; position < order.size(); ++position)
        layout[order[position]].Position = static_cast<int>(position);
}

}  // namespace

int MemoColumnSlot(int column) {
    return SlotOf(MemoColumnIds, column);
}

int CalcColumnSlot(int column) {
    return SlotOf(CalcColumnIds, column);
}

EConvertKind ColumnConvertKind(int column) {
    // One letter for each column id from 0: price, quantity or amount.
    constexpr std::string_view kinds =
        "----PPPPPPQQAPPQPQ"
        "PQPQPQPQPQPQPQPQ"
        "PPQPPQQQQ-Q-QQQPQQ";
    static_assert(kinds.size() == 52);
    if (column < 0 || column >= static_cast<int>(kinds.size())) return EConvertKind::None;
    switch (kinds[column]) {
        case 'P':
            return EConvertKind::Price;
        case 'Q':
            return EConvertKind::Quantity;
        case 'A':
            return EConvertKind::Amount;
        default:
            return EConvertKind::None;
    }
}

bool IsNumericColumn(int column) {
    return (column >= 4 && column <= 51) || column == 63 || column == 64 || column == 110 || column == 111 ||
           (column >= 176 && column <= 194) || CalcColumnSlot(column) >= 0;
}

int ValueField(int column) {
    switch (datacenter::GetFieldForm(column)) {
        case datacenter::EFieldForm::BothPrices:
            return datacenter::FieldBid1;
        case datacenter::EFieldForm::BothVolumes:
            return datacenter::FieldBidVolume1;
        default:
            return column;
    }
}

std::span<const TCalcVariable> CalcColumnVariables() {
    return CalcVariables;
}

int FindTitleMode(const QString& name, const TTitleModes& modes) {
    const auto found =
        std::find_if(modes.begin(), modes.end(), [&](const TTitleMode& mode) { return mode.Name == name; });
    return found == modes.end() ? -1 : static_cast<int>(found - modes.begin());
}

std::vector<int> GetTitleColumnOrder(const TTitleLayout& layout) {
    std::vector<int> order;
    for (int column = 0; column < ColumnCount; ++column) {
        if (layout[column].Position >= 0) order.push_back(column);
    }
    std::stable_sort(order.begin(), order.end(),
                     [&](int a, int b) { return layout[a].Position < layout[b].Position; });
    return order;
}

void NormalizeTitleLayout(TTitleLayout& layout) {
    for (TTitleColumn& column : layout)
        column.Width = CheckedWidth(column.Width);
    std::vector<int> order = GetTitleColumnOrder(layout);
    std::erase(order, NameColumn);
    order.insert(order.begin(), NameColumn);
    SetOrder(layout, order);
}

QString TitleLayoutToText(const TTitleLayout& layout) {
    QStringList items;
    for (const int column : GetTitleColumnOrder(layout)) {
        QString item = QString::number(column);
        if (layout[column].Width > 0) item += QLatin1Char(':') + QString::number(layout[column].Width);
        items += item;
    }
    return items.join(QLatin1Char(','));
}

std::optional<TTitleLayout> TextToTitleLayout(const QString& text, std::span<const QString> captions) {
    TTitleLayout layout;
    std::vector<int> order;
    const QStringList items = text.split(QLatin1Char(','));
    for (const QString& item : items) {
        const qsizetype colon = item.indexOf(QLatin1Char(':'));
        bool isNumber = false;
        const int column = QStringView(item).left(colon < 0 ? item.size() : colon).trimmed().toInt(&isNumber);
        if (!isNumber) return std::nullopt;
        if (!IsColumn(column) || (!captions.empty() && captions[column].isEmpty())) continue;
        layout[column].Width =
            colon < 0 ? -1 : CheckedWidth(QStringView(item).mid(colon + 1).trimmed().toInt());
        std::erase(order, column);
        order.push_back(column);
    }
    if (order.empty() || order.front() != NameColumn) {
        layout = {};
        order = {NameColumn};
    }
    SetOrder(layout, order);
    return layout;
}

bool MoveTitleColumn(TTitleLayout& layout, int from, int to) {
    std::vector<int> order = GetTitleColumnOrder(layout);
    const int count = static_cast<int>(order.size());
    if (from < 1 || to < 1 || from >= count || to >= count) return false;
    const int moved = order[from];
    order.erase(order.begin() + from);
    order.insert(order.begin() + to, moved);
    SetOrder(layout, order);
    return true;
}

bool HideTitleColumn(TTitleLayout& layout, int position) {
    std::vector<int> order = GetTitleColumnOrder(layout);
    if (position < 1 || position >= static_cast<int>(order.size())) return false;
    layout[order[position]].Width = -1;
    order.erase(order.begin() + position);
    SetOrder(layout, order);
    return true;
}

bool AppendTitleColumn(TTitleLayout& layout, int column) {
    if (column < 0 || column >= ColumnCount || layout[size_t(column)].Position >= 0) return false;
    layout[size_t(column)].Position = int(GetTitleColumnOrder(layout).size());
    layout[size_t(column)].Width = -1;
    return true;
}

bool ReplaceTitleColumn(TTitleLayout& layout, int position, int column, bool keepWidth) {
    std::vector<int> order = GetTitleColumnOrder(layout);
    if (!IsColumn(column) || column == NameColumn || position < 1 ||
        position >= static_cast<int>(order.size()))
        return false;
    const int replaced = order[position];
    const int width = layout[replaced].Width;
    layout[replaced].Width = -1;
    layout[column].Width = keepWidth ? width : -1;
    order[position] = column;
    // If the column was shown elsewhere, it is removed there.
    for (int other = static_cast<int>(order.size()) - 1; other >= 0; --other) {
        if (other != position && order[other] == column) order.erase(order.begin() + other);
    }
    SetOrder(layout, order);
    return true;
}

int MoveMemoColumnLast(TTitleLayout& layout) {
    if (layout[NoteColumn].Position < 0) return -1;
    std::vector<int> order = GetTitleColumnOrder(layout);
    std::erase(order, NoteColumn);
    order.push_back(NoteColumn);
    SetOrder(layout, order);
    return layout[NoteColumn].Position;
}

const std::vector<int>& GetDependentColumns(int field) {
    static const TColumnDependencies map = BuildPriceMap();
    static const std::vector<int> none;
    return IsColumn(field) ? map[field] : none;
}

TColumnDependencies BuildColumnDependencies(const TTitleLayout& layout) {
    TColumnDependencies shown;
    for (int field = 0; field < ColumnCount; ++field) {
        const std::vector<int>& columns = GetDependentColumns(field);
        std::copy_if(columns.begin(), columns.end(), std::back_inserter(shown[field]),
                     [&](int column) { return layout[column].Position >= 0; });
    }
    return shown;
}

}  // namespace quotetable
