#pragma once

#include <QElapsedTimer>
#include <QString>

namespace tradewin {

/// The separate order program that the trade button can start in place of the trading window, as 委托程序.ini
/// names it.
class TOrderProgram {
public:
    /// Reads the file anew and opens what it names, an address or a program in the program folder. One that
    /// runs comes to the front.
    void Open();
    /// False while the program that was opened runs and gets its quotes from this terminal.
    bool OrderProgramClosed() const;

private:
    QString OrderProgramPath;
    QElapsedTimer started_;
};

}  // namespace tradewin
