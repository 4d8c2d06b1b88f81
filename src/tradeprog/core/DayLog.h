#pragma once

#include <QDate>
#include <QFile>

#include <mutex>

namespace tradeprog {

/// The log of what a user did, with one file a day: log/yyyymmdd.Tillbrook.<user>.log. Can be used from any
/// thread.
class TQvVerySimpleLog {
public:
    /// Nothing is written while the name is empty.
    void SetUser(const QString& user);
    void Write(const QString& text);
    static QString DayFile(const QString& user, const QDate& day);

private:
    std::mutex mutex_;
    QString user_;
    QDate day_;
    QFile file_;
};

TQvVerySimpleLog& AppLog();

}  // namespace tradeprog
