#include "tradewin/OrderProgram.h"

#include <QFileInfo>

#include "foundation/Dialogs.h"
#include "platform/InstanceLock.h"
#include "platform/Processes.h"
#include "tradewin/OrderProgramFile.h"

namespace tradewin {

void TOrderProgram::Open() {
    constexpr int StartTime = 1000;  // ms; a double click starts only one program
    if (started_.isValid() && !started_.hasExpired(StartTime)) return;
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const TOrderProgramFile file = ReadOrderProgramFile();
    OrderProgramPath = file.Path;
    if (file.IsAddress()) {
        OrderProgramPath.clear();
        started_.start();
        dialogs.OpenDocument(file.Path);
        return;
    }
    const QFileInfo program(OrderProgramPath);
    if (!program.isFile()) return dialogs.ShowMessage(OrderProgramPath + QStringLiteral("路径下无交易EXE"));
    started_.start();
    if (platform::IsRunning(OrderProgramPath)) {
        if (!platform::TInstanceLock::AskToFront(platform::TInstanceLock::NameOf(OrderProgramPath)))
            dialogs.ShowMessage(QStringLiteral("交易程序已经在运行中。"));
        return;
    }
    if (!platform::StartProgram(OrderProgramPath, {}, program.path()))
        dialogs.ShowMessage(QStringLiteral("不能启动 %1").arg(OrderProgramPath));
}

bool TOrderProgram::OrderProgramClosed() const {
    if (OrderProgramPath.isEmpty() || ReadOrderProgramFile().Market != TOrderProgramFile::UsualMarket)
        return true;
    return !platform::IsRunning(OrderProgramPath);
}

}  // namespace tradewin
