#include "news/convert/Big5.h"

#include <QStringDecoder>

#include <array>
#include <memory>

#include "news/convert/CodePairs.h"
#include "platform/Gbk.h"

namespace news {
namespace {

/// A table with the result for every two-byte code.
class TCodeMap {
public:
    explicit TCodeMap(const std::vector<TCodePair>& pairs) {
        for (size_t code = 0; code < codes_.size(); ++code)
            codes_[code] = quint16(code);
        // In reverse order, because the first of several pairs with the same key counts.
        for (auto pair = pairs.rbegin(); pair != pairs.rend(); ++pair)
            codes_[size_t(pair->Key)] = quint16(pair->Value);
    }

    QByteArray Code(int code) const {
        const int other = code >= 0 && size_t(code) < codes_.size() ? codes_[size_t(code)] : code;
        const char bytes[2] = {char(other >> 8), char(other)};
        return QByteArray(bytes, 2);
    }

    QByteArray Text(QByteArrayView text) const {
        QByteArray result(text.size(), Qt::Uninitialized);
        char* out = result.data();
        for (const char* in = text.begin(), *end = text.end(); in != end; ++in) {
            if (uchar(*in) < 0x80) {
                *out++ = *in;
                continue;
            }
            if (in + 1 == end) break;
            const int other = codes_[size_t(uchar(in[0]) << 8 | uchar(in[1]))];
            *out++ = char(other >> 8);
            *out++ = char(other);
            ++in;
        }
        result.truncate(out - result.constData());
        return result;
    }

private:
    std::array<quint16, 65536> codes_;
};

const TCodeMap& ToBig5() {
    static const auto map = std::make_unique<const TCodeMap>(GbkToBig5Table());
    return *map;
}

const TCodeMap& ToGbk() {
    static const auto map = std::make_unique<const TCodeMap>(Big5ToGbkTable());
    return *map;
}

/// The traditional form of each simplified character; 0: it stays as it is.
std::unique_ptr<const std::array<char16_t, 65536>> MakeTraditional() {
    auto forms = std::make_unique<std::array<char16_t, 65536>>();
    QStringDecoder big5("Big5", QStringDecoder::Flag::Stateless);
    if (!big5.isValid()) return forms;
    for (const TCodePair& pair : GbkToBig5Table()) {
        if (pair.Key < 0x8000) continue;
        const char key[2] = {char(pair.Key >> 8), char(pair.Key)};
        const QString simplified = platform::FromGbk(QByteArrayView(key, 2));
        const QString traditional = big5(ToBig5().Code(pair.Key));
        if (simplified.size() == 1 && traditional.size() == 1 &&
            traditional[0] != QChar::ReplacementCharacter)
            (*forms)[simplified[0].unicode()] = traditional[0].unicode();
    }
    return forms;
}

}  // namespace

QByteArray GbkCodeToBig5(int code) {
    return ToBig5().Code(code);
}

QByteArray Big5CodeToGbk(int code) {
    return ToGbk().Code(code);
}

QByteArray ConvertGbkToBig5(QByteArrayView text) {
    return ToBig5().Text(text);
}

QByteArray ConvertBig5ToGbk(QByteArrayView text) {
    return ToGbk().Text(text);
}

QString ToTraditional(QString text) {
    static const auto forms = MakeTraditional();
    for (QChar& character : text)
        if (const char16_t form = (*forms)[character.unicode()]) character = QChar(form);
    return text;
}

}  // namespace news
