#include "trading/PasswordField.h"

#include <QRandomGenerator>

#include "platform/Gbk.h"

namespace trading {

namespace {

constexpr quint32 FirstSeed = 100000, SeedEnd = 999999;
constexpr int MaxBytes = 255;

}  // namespace

QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2) {
    return ScramblePasswordField(password, c1, c2, QRandomGenerator::system()->bounded(FirstSeed, SeedEnd));
}

QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2, quint32 seed) {
    QString field = QString::number(seed);
    quint32 key = seed;
    for (const char byte : platform::ToGbk(password).left(MaxBytes)) {
        const quint32 scrambled = quint8(byte) ^ (key >> 8 & 0xFF);
        field += QStringLiteral("%1").arg(scrambled, 3, 10, QChar(u'0'));
        key = (key + scrambled) * (seed + c1) + c2;
    }
    return field;
}

}  // namespace trading
