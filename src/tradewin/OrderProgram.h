#pragma once

#include <QElapsedTimer>
#include <QString>

namespace tradewin {

/// The separate order program that the trade button can start instead of opening the trading window.
/// 委托程序.ini names it.
class TOrderProgram {
public:
    /// Reads 委托程序.ini again and opens the address, or the program in the program folder, that it names.
    /// If that program is running, its window is brought to the front.
    void Open();
    /// False while the opened program is running and 委托程序.ini names the `UsualMarket`.
    bool OrderProgramClosed() const;

private:
    QString OrderProgramPath;
    QElapsedTimer started_;
};

}  // namespace tradewin
