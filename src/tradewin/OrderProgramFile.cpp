#include "tradewin/OrderProgramFile.h"

#include <QStringList>

#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace tradewin {

namespace {

/// The number in the first line with this name, in any section; 0 if there is none.
int ReadNumber(const QStringList& lines, const QString& name) {
    for (const QString& line : lines)
        if (const qsizetype equals = line.indexOf(u'=');
            equals >= 0 && name.compare(QStringView(line).first(equals), Qt::CaseInsensitive) == 0)
            return QStringView(line).sliced(equals + 1).trimmed().toInt();
    return 0;
}

/// The first entry of the section 委托程序, whatever its key.
QString ReadPath(const platform::TIniFile& file) {
    const QString section = QStringLiteral("委托程序");
    const QStringList keys = file.ReadSection(section);
    return keys.isEmpty() ? QString() : file.ReadString(section, keys.first()).trimmed();
}

}  // namespace

TOrderProgramFile ReadOrderProgramFile() {
    const QString path = platform::AppPath(QStringLiteral("委托程序.ini"));
    TOrderProgramFile file;
    file.Path = ReadPath(platform::TIniFile(path));
    if (!file.Path.isEmpty() && !file.IsAddress()) {
        QString folder = platform::GetAppFolder();
        folder.chop(1);
        file.Path = platform::ResolvePath(folder + file.Path);
    }
    const QStringList lines = platform::FromGbk(platform::ReadWholeFile(path)).split(u'\n');
    const int port = ReadNumber(lines, QStringLiteral("Port"));
    if (port > 0 && port <= 0xFFFF) file.Port = port;
    const int market = ReadNumber(lines, QStringLiteral("MID"));
    if (market > 0) file.Market = market;
    return file;
}

}  // namespace tradewin
