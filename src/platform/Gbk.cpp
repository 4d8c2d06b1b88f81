#include "platform/Gbk.h"

#include <QStringDecoder>

#include <array>
#include <memory>

namespace platform {

namespace {

constexpr int FirstLead = 0x81;
constexpr int LastLead = 0xFE;
constexpr int FirstTrail = 0x40;
constexpr int TrailCount = 0xFF - FirstTrail;

constexpr bool IsLead(uchar byte) {
    return byte >= FirstLead && byte <= LastLead;
}
constexpr bool IsTrail(uchar byte) {
    return byte >= FirstTrail && byte != 0x7F && byte != 0xFF;
}

/// Tables for both directions, made once with Qt's converter: creating a converter for each short text would
/// take far longer than the conversion.
struct TGbkTables {
    std::array<char16_t, 256> Single{};
    std::array<char16_t, (LastLead - FirstLead + 1) * TrailCount> Double{};
    std::array<quint16, 65536> Bytes{};  // 0: the character is not in GBK

    TGbkTables() {
        QStringDecoder decoder("GBK", QStringDecoder::Flag::Stateless);
        Q_ASSERT_X(decoder.isValid(), "Gbk", "the text converter for GBK is missing");
        for (int byte = 0; byte < 256; ++byte) {
            if (IsLead(uchar(byte))) continue;
            const char raw = char(byte);
            Single[byte] = byte < 0x80 ? char16_t(byte) : First(decoder(QByteArrayView(&raw, 1)));
            if (Single[byte] != QChar::ReplacementCharacter) Bytes[Single[byte]] = quint16(byte);
        }
        for (int lead = FirstLead; lead <= LastLead; ++lead) {
            for (int trail = FirstTrail; trail < 0xFF; ++trail) {
                if (!IsTrail(uchar(trail))) continue;
                const char raw[2] = {char(lead), char(trail)};
                const char16_t character = First(decoder(QByteArrayView(raw, 2)));
                Double[(lead - FirstLead) * TrailCount + trail - FirstTrail] = character;
                if (character != QChar::ReplacementCharacter && Bytes[character] == 0)
                    Bytes[character] = quint16(lead << 8 | trail);
            }
        }
    }

    static char16_t First(const QString& decoded) {
        return decoded.size() == 1 ? decoded.at(0).unicode() : char16_t(QChar::ReplacementCharacter);
    }
};

const TGbkTables& Tables() {
    static const std::unique_ptr<const TGbkTables> tables = std::make_unique<TGbkTables>();
    return *tables;
}

/// Calls `put(index, bytes, character)` for each character, `bytes` being 0 for one that GBK lacks; a
/// surrogate pair counts as one character. Stops when `put` returns false.
template <typename TPut>
void ForEachCharacter(const QString& text, TPut put) {
    const TGbkTables& tables = Tables();
    const qsizetype length = text.size();
    for (qsizetype i = 0; i < length; ++i) {
        const QChar character = text.at(i);
        const bool pair = character.isHighSurrogate() && i + 1 < length && text.at(i + 1).isLowSurrogate();
        if (!put(i, pair ? 0 : tables.Bytes[character.unicode()], character)) return;
        if (pair) ++i;
    }
}

int ByteCount(quint16 bytes) {
    return bytes > 0xFF ? 2 : 1;
}

}  // namespace

QString FromGbk(QByteArrayView bytes) {
    const TGbkTables& tables = Tables();
    QString text(bytes.size(), Qt::Uninitialized);
    QChar* out = text.data();
    const auto* in = reinterpret_cast<const uchar*>(bytes.data());
    const uchar* const end = in + bytes.size();
    while (in != end) {
        const uchar byte = *in++;
        if (!IsLead(byte)) {
            *out++ = tables.Single[byte];
        } else if (in != end && IsTrail(*in)) {
            *out++ = tables.Double[(byte - FirstLead) * TrailCount + *in++ - FirstTrail];
        } else {
            *out++ = QChar::ReplacementCharacter;
        }
    }
    text.truncate(out - text.constData());
    return text;
}

QByteArray ToGbk(const QString& text) {
    QByteArray result(text.size() * 2, Qt::Uninitialized);
    char* out = result.data();
    ForEachCharacter(text, [&out](qsizetype, quint16 bytes, QChar character) {
        if (bytes > 0xFF) *out++ = char(bytes >> 8);
        *out++ = bytes == 0 && !character.isNull() ? '?' : char(bytes & 0xFF);
        return true;
    });
    result.truncate(out - result.constData());
    return result;
}

int GbkLength(const QString& text) {
    int length = 0;
    ForEachCharacter(text, [&length](qsizetype, quint16 bytes, QChar) {
        length += ByteCount(bytes);
        return true;
    });
    return length;
}

QString CutToGbkBytes(const QString& text, int maxBytes) {
    int length = 0;
    qsizetype cut = text.size();
    ForEachCharacter(text, [&](qsizetype index, quint16 bytes, QChar) {
        length += ByteCount(bytes);
        if (length <= maxBytes) return true;
        cut = index;
        return false;
    });
    return text.left(cut);
}

QByteArray ToGbkField(const QString& text, int size) {
    QByteArray field = ToGbk(CutToGbkBytes(text, size));
    field.append(size - field.size(), '\0');
    return field;
}

QString FromGbkField(QByteArrayView field) {
    const qsizetype end = field.indexOf('\0');
    return FromGbk(end < 0 ? field : field.first(end));
}

bool IsInGbk(char32_t character) {
    return character == 0 || (character <= 0xFFFF && Tables().Bytes[character] != 0);
}

}  // namespace platform
