#pragma once

#include <QStringList>

namespace autotrade {

/// What automatic trading watches, one line for each position or order. It ends with the program, however
/// that ends, and the next run tells what nobody watches any more.
class TArmedFile {
public:
    explicit TArmedFile(QString path);

    /// What the run before had armed in the end; empty when it is asked for again.
    QStringList TakeLeft();
    /// What is armed now. Until the old lines are taken, they stay.
    void Write(const QStringList& armed);

private:
    const QString path_;
    QStringList written_;
    bool isTaken_ = false;
};

}  // namespace autotrade
