#include "autotrade/ArmedFile.h"

#include <utility>

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace autotrade {

TArmedFile::TArmedFile(QString path) : path_(std::move(path)) {
    written_ = platform::FromGbk(platform::ReadWholeFile(path_)).split(u'\n', Qt::SkipEmptyParts);
}

QStringList TArmedFile::TakeLeft() {
    return std::exchange(isTaken_, true) ? QStringList() : written_;
}

void TArmedFile::Write(const QStringList& armed) {
    if (!isTaken_ || armed == written_) return;
    written_ = armed;
    QString error;
    if (!platform::WriteFileSafely(path_, platform::ToGbk(armed.join(u'\n')), &error))
        foundation::ReportUnsaved(error);
}

}  // namespace autotrade
