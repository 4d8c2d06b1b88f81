#pragma once

#include <QString>

namespace tradewin {

/// The content of 委托程序.ini: the separate order program, and the quotes for it.
struct TOrderProgramFile {
    static constexpr int UsualMarket = 82;

    QString Path;  // a web address or a file; empty if none is named
    int Port = 9106;
    int Market = UsualMarket;  // the market whose quotes are sent

    bool IsAddress() const {
        return Path.contains(QStringLiteral("http://"), Qt::CaseInsensitive) ||
               Path.contains(QStringLiteral("https://"), Qt::CaseInsensitive);
    }
};
/// Reads 委托程序.ini. Settings that it lacks have their defaults.
TOrderProgramFile ReadOrderProgramFile();

}  // namespace tradewin
