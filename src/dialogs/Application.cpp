#include "dialogs/Application.h"

#include <cstdlib>

#include "foundation/Dialogs.h"
#include "foundation/Log.h"

namespace dialogs {

void TUnhandledErrors::Report(const QString& message) {
    foundation::WriteLog(message);
    if (std::exchange(happened_, true)) return;
    try {
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("程序异常,程序将立即退出.建议您关闭一些暂时不用的程序后重新开启本程序.[%1]")
                .arg(message));
    } catch (...) {
        foundation::WriteLog(QStringLiteral("程序异常,内存不足,程序将立即退出."));
        std::_Exit(EXIT_FAILURE);
    }
}

}  // namespace dialogs
