#pragma once

#include <QString>

namespace tradewin {

/// 委托程序.ini: the separate order program, and where it gets its quotes.
struct TOrderProgramFile {
    static constexpr int UsualMarket = 82;

    QString Path;  // an address or a file; empty without one
    int Port = 9106;
    int Market = UsualMarket;  // whose quotes it gets

    bool IsAddress() const { return Path.contains(QStringLiteral("http://"), Qt::CaseInsensitive); }
};
/// What the file lacks keeps its usual value.
TOrderProgramFile ReadOrderProgramFile();

}  // namespace tradewin
