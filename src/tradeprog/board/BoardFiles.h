#pragma once

#include <QString>

#include <vector>

/// The price board's files in the program folder. Their format is exactly that of older installations.
namespace tradeprog::board {

struct TColInfo {
    int FieldId = 0;
    int Width = -1;  // in pixels; -1 follows the contents

    bool operator==(const TColInfo&) const = default;
};
using TColumns = std::vector<TColInfo>;

/// The columns as delivered.
TColumns UsualColumns();
/// Reads Title.Dat. Without that file, only the name is shown. A damaged file is set aside and gives the
/// usual columns.
TColumns LoadColumns();
/// Like `SaveOwnCodes`, tells the user if the file can't be written, and returns false.
bool SaveColumns(const TColumns& columns);

struct TOwnCode {
    QString Name, Code;

    bool operator==(const TOwnCode&) const = default;
};
using TOwnCodes = std::vector<TOwnCode>;

/// The codes that the user has chosen, from SelfCode.Dat. A damaged file is set aside and gives none.
TOwnCodes LoadOwnCodes();
bool SaveOwnCodes(const TOwnCodes& codes);

/// The font size in points, from PriceOption.ini; always a readable one.
int LoadFontSize();
void SaveFontSize(int points);
int ReadableFontSize(int points);

}  // namespace tradeprog::board
