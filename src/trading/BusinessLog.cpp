#include "trading/BusinessLog.h"

#include <QDir>
#include <QFile>

#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace trading {

void AppendBusinessLog(const QString& folder, const QString& text) {
    const QString path = platform::ResolvePath(folder);
    QDir().mkpath(path);
    QFile file(QDir(path).filePath(
        QStringLiteral("BusinessLog%1.txt").arg(foundation::Sec1900ToYmd(foundation::BeijingNow()))));
    const QByteArray line = platform::ToGbk(text) + "\r\n";
    if (!file.open(QIODevice::WriteOnly | QIODevice::Append) || file.write(line) != line.size() ||
        !file.flush())
        foundation::ReportUnsaved(QStringLiteral("%1: %2").arg(file.fileName(), file.errorString()));
}

}  // namespace trading
