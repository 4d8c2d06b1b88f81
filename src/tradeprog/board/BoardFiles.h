#pragma once

#include <QString>

#include <vector>

/// The price board's files in the program folder, exact to the byte as older installations have them.
namespace tradeprog::board {

struct TColInfo {
    int FieldId = 0;
    int Width = -1;  // in pixels; -1 follows the contents

    bool operator==(const TColInfo&) const = default;
};
using TColumns = std::vector<TColInfo>;

/// As delivered.
TColumns UsualColumns();
/// Title.Dat. Without the file the name alone; a damaged one is kept aside and gives the usual columns.
TColumns LoadColumns();
void SaveColumns(const TColumns& columns);

struct TOwnCode {
    QString Name, Code;

    bool operator==(const TOwnCode&) const = default;
};
using TOwnCodes = std::vector<TOwnCode>;

/// SelfCode.Dat. A damaged file is kept aside and gives no codes.
TOwnCodes LoadOwnCodes();
void SaveOwnCodes(const TOwnCodes& codes);

/// PriceOption.ini, in points; always a readable size.
int LoadFontSize();
void SaveFontSize(int points);
int ReadableFontSize(int points);

}  // namespace tradeprog::board
