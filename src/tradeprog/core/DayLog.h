#pragma once

#include <QDate>
#include <QFile>

#include <mutex>

namespace tradeprog {

/// What a user did, in one file a day: log\yyyymmdd.<program>.<user>.log. Any thread.
class TQvVerySimpleLog {
public:
    /// Without a user nothing is written.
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
