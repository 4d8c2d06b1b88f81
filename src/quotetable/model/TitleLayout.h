#pragma once

#include <QString>

#include <array>
#include <optional>
#include <span>
#include <vector>

/// The columns of the quote table, whose ids are the ids of the quote fields, and their layouts.
namespace quotetable {

constexpr int ColumnCount = 201;  // ids 0 to 200
constexpr int NameColumn = 0;
constexpr int NoteColumn = 200;
constexpr std::array<int, 6> MemoColumnIds{195, 196, 197, 198, 199, NoteColumn};
constexpr std::array<int, 3> CalcColumnIds{173, 174, 175};

/// Index of a column in `MemoColumnIds` or `CalcColumnIds`, or -1.
int MemoColumnSlot(int column);
int CalcColumnSlot(int column);

enum class EConvertKind : qint8 { None = -1, Amount = 0, Quantity = 1, Price = 2 };
/// Whether a column's value is an amount, a quantity or a price, for conversion to other currencies and
/// weight units.
EConvertKind ColumnConvertKind(int column);
/// Whether the column shows numbers. Rows are then sorted by value, not by text.
bool IsNumericColumn(int column);

/// The field with the number that a column is sorted by. That is the bid if the column shows bid and ask in
/// one text.
int ValueField(int column);

/// The name of a quote field in the formulas of calculated columns.
struct TCalcVariable {
    int Field;
    const char* Name;
};
std::span<const TCalcVariable> CalcColumnVariables();

struct TTitleColumn {
    int Position = -1;  // -1: hidden
    int Width = -1;     // pixels; 0 or less: automatic
    QString Formula{};  // of a calculated column, with the frame "=[" "]"

    friend bool operator==(const TTitleColumn&, const TTitleColumn&) = default;
};

/// The columns that a grid shows, by column id. Their positions begin at 0 and have no gaps, and the name is
/// first. All functions below keep it so.
using TTitleLayout = std::array<TTitleColumn, ColumnCount>;

struct TTitleMode {
    QString Name;
    TTitleLayout Layout{};
};
using TTitleModes = std::vector<TTitleMode>;

/// Index of the first layout with this name, or -1.
int FindTitleMode(const QString& name, const TTitleModes& modes);

/// Shown columns in display order.
std::vector<int> GetTitleColumnOrder(const TTitleLayout& layout);
/// Repairs a layout from a file, which may have gaps, equal positions, or a name column that isn't first.
void NormalizeTitleLayout(TTitleLayout& layout);

/// Makes a text like "0,37:64,9": column ids in display order, with saved widths behind a colon.
QString TitleLayoutToText(const TTitleLayout& layout);
/// Reads a layout from a text like "0,37:64,9". If there are `captions` (201 texts), columns with an empty
/// one are skipped. If the name isn't first, only the name is shown. `std::nullopt` if an item isn't a
/// number.
std::optional<TTitleLayout> TextToTitleLayout(const QString& text, std::span<const QString> captions = {});

/// The following functions return false and change nothing if there is no column at the position, or the
/// name.
bool MoveTitleColumn(TTitleLayout& layout, int from, int to);
bool HideTitleColumn(TTitleLayout& layout, int position);
/// Adds a column at the end. Returns false if it is shown already.
bool AppendTitleColumn(TTitleLayout& layout, int column);
/// Shows `column` in place of the one at this position, with `keepWidth` in the same width.
bool ReplaceTitleColumn(TTitleLayout& layout, int position, int column, bool keepWidth);
/// Moves the note column to the end and returns its position, or -1 if it is hidden.
int MoveMemoColumnLast(TTitleLayout& layout);

/// The other columns whose text changes with this field.
const std::vector<int>& GetDependentColumns(int field);
using TColumnDependencies = std::array<std::vector<int>, ColumnCount>;
/// For each field, the other columns whose text changes with it, as far as the layout shows them.
TColumnDependencies BuildColumnDependencies(const TTitleLayout& layout);

}  // namespace quotetable
