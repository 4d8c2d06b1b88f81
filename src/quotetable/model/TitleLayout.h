#pragma once

#include <QString>

#include <array>
#include <optional>
#include <span>
#include <vector>

/// Columns of the quote table by their ids, which are the quote field ids, and layouts of them.
namespace quotetable {

constexpr int ColumnCount = 201;  // ids 0 to 200
constexpr int NameColumn = 0;
constexpr int NoteColumn = 200;
constexpr std::array<int, 6> MemoColumnIds{195, 196, 197, 198, 199, NoteColumn};
constexpr std::array<int, 3> CalcColumnIds{173, 174, 175};

/// Place of a column in MemoColumnIds or CalcColumnIds, -1 for any other column.
int MemoColumnSlot(int column);
int CalcColumnSlot(int column);

enum class EConvertKind : qint8 { None = -1, Amount = 0, Quantity = 1, Price = 2 };
/// How a column's value follows a change of currency and weight unit.
EConvertKind ColumnConvertKind(int column);
/// Whether the column shows numbers: rows are sorted by them, not by their texts.
bool IsNumericColumn(int column);

/// Names under which formulas of calculated columns read fields.
struct TCalcVariable {
    int Field;
    const char* Name;
};
std::span<const TCalcVariable> CalcColumnVariables();

struct TTitleColumn {
    int Position = -1;  // -1: hidden
    int Width = -1;     // pixels; 0 or less: automatic
    QString Formula{};  // of a calculated column, as its cells show it for editing

    friend bool operator==(const TTitleColumn&, const TTitleColumn&) = default;
};

/// Which columns a grid shows, by column id. Positions of shown columns run from 0 without gaps and the name
/// stands first; every function below keeps it so.
using TTitleLayout = std::array<TTitleColumn, ColumnCount>;

struct TTitleMode {
    QString Name;
    TTitleLayout Layout{};
};
using TTitleModes = std::vector<TTitleMode>;

/// First mode of that name, -1.
int FindTitleMode(const QString& name, const TTitleModes& modes);

/// Shown columns in display order.
std::vector<int> GetTitleColumnOrder(const TTitleLayout& layout);
/// Repairs what came from a file: gaps, doubles, a name column elsewhere.
void NormalizeTitleLayout(TTitleLayout& layout);

/// "0,37:64,9": column ids in display order, saved widths behind a colon.
QString TitleLayoutToText(const TTitleLayout& layout);
/// Skips columns without a caption in `captions` (201 texts; empty span: takes every column). Nothing but the
/// name is left when the name isn't first; std::nullopt when an item is no number.
std::optional<TTitleLayout> TextToTitleLayout(const QString& text, std::span<const QString> captions = {});

/// The edits answer false and change nothing when the position shows no column or the name.
bool MoveTitleColumn(TTitleLayout& layout, int from, int to);
bool HideTitleColumn(TTitleLayout& layout, int position);
/// Behind all others; false for a column that is shown already.
bool AppendTitleColumn(TTitleLayout& layout, int column);
/// `column` takes the place; with `keepWidth` also the width of the column that it replaces.
bool ReplaceTitleColumn(TTitleLayout& layout, int position, int column, bool keepWidth);
/// Puts the note column last; its position, -1 when it is hidden.
int MoveMemoColumnLast(TTitleLayout& layout);
/// All widths automatic again; true when one wasn't.
bool ClearTitleWidths(TTitleLayout& layout);

/// Columns whose text changes with a field, the field's own column left out.
const std::vector<int>& GetDependentColumns(int field);
using TColumnDependencies = std::array<std::vector<int>, ColumnCount>;
/// The same for the columns that the layout shows.
TColumnDependencies BuildColumnDependencies(const TTitleLayout& layout);

}  // namespace quotetable
