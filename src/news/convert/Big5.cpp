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

using TForms = std::array<char16_t, 65536>;

/// The traditional form of each simplified character, or the other way round; 0: it stays as it is.
std::unique_ptr<const TForms> MakeForms(bool toTraditional) {
    auto forms = std::make_unique<TForms>();
    QStringDecoder big5("Big5", QStringDecoder::Flag::Stateless);
    if (!big5.isValid()) return forms;
    const auto read = [&big5](const QByteArray& code, bool isBig5) {
        const QString text = isBig5 ? QString(big5(code)) : platform::FromGbk(code);
        return text.size() == 1 && text[0] != QChar::ReplacementCharacter ? text[0].unicode() : u'\0';
    };
    for (const TCodePair& pair : toTraditional ? GbkToBig5Table() : Big5ToGbkTable()) {
        if (pair.Key < 0x8000) continue;
        const char key[2] = {char(pair.Key >> 8), char(pair.Key)};
        const char16_t from = read(QByteArray(key, 2), !toTraditional),
                       to = read((toTraditional ? ToBig5() : ToGbk()).Code(pair.Key), toTraditional);
        if (from != 0 && to != 0) (*forms)[from] = to;
    }
    return forms;
}

QString Replace(QString text, const TForms& forms) {
    for (QChar& character : text)
        if (const char16_t form = forms[character.unicode()]) character = QChar(form);
    return text;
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

QString ToTraditional(const QString& text) {
    static const auto forms = MakeForms(true);
    return Replace(text, *forms);
}

QString ToSimplified(const QString& text) {
    static const auto forms = MakeForms(false);
    return Replace(text, *forms);
}

}  // namespace news
