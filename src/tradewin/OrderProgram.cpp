#include "tradewin/OrderProgram.h"

#include <QFileInfo>

#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "platform/Processes.h"

namespace tradewin {

namespace {

constexpr int UsualMarket = 82;
const QString Section = QStringLiteral("委托程序");

platform::TIniFile ReadFile() {
    return platform::TIniFile(platform::AppPath(QStringLiteral("委托程序.ini")));
}

/// The first entry; its key is free.
QString ReadProgramPath() {
    const platform::TIniFile file = ReadFile();
    const QStringList keys = file.ReadSection(Section);
    const QString value = keys.isEmpty() ? QString() : file.ReadString(Section, keys.first()).trimmed();
    if (value.isEmpty() || value.contains(QStringLiteral("http://"), Qt::CaseInsensitive)) return value;
    QString folder = platform::GetAppFolder();
    folder.chop(1);
    return platform::ResolvePath(folder + value);
}

int ReadMarket() {
    const platform::TIniFile file = ReadFile();
    for (const QString& section : file.ReadSections())
        if (file.ValueExists(section, QStringLiteral("MID"))) {
            const int market = file.ReadInteger(section, QStringLiteral("MID"));
            return market > 0 ? market : UsualMarket;
        }
    return UsualMarket;
}

bool IsAddress(const QString& path) {
    return path.contains(QStringLiteral("http://"), Qt::CaseInsensitive);
}

}  // namespace

TOrderProgram::TOrderProgram() : bridgedMarket_(ReadMarket()) {}

void TOrderProgram::Open() {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    OrderProgramPath = ReadProgramPath();
    if (IsAddress(OrderProgramPath)) {
        dialogs.OpenDocument(OrderProgramPath);
        return;
    }
    const QFileInfo program(OrderProgramPath);
    if (!program.isFile()) return dialogs.ShowMessage(OrderProgramPath + QStringLiteral("路径下无交易EXE"));
    if (!platform::StartProgram(OrderProgramPath, {}, program.path()))
        dialogs.ShowMessage(QStringLiteral("不能启动 %1").arg(OrderProgramPath));
}

bool TOrderProgram::OrderProgramClosed() const {
    if (OrderProgramPath.isEmpty() || IsAddress(OrderProgramPath) || bridgedMarket_ != UsualMarket)
        return true;
    return platform::FindProcesses(OrderProgramPath).isEmpty();
}

}  // namespace tradewin
