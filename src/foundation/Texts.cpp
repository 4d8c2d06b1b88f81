#include "foundation/Texts.h"

#include "foundation/InitialLetterTable.h"
#include "platform/Gbk.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <vector>

namespace foundation {

namespace {

constexpr int MaxDecimals = 18;

constexpr std::array<double, MaxDecimals + 1> Powers = {
    1e0, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18};

/// The initials by character code, so that a search over all names needs no conversion to GBK.
const std::vector<char>& InitialsByCharacter() {
    static const std::vector<char> letters = [] {
        std::vector<char> result(65536);
        for (int row = 0; row < 94; ++row) {
            for (int column = 0; column < 94; ++column) {
                const char letter = InitialLetterTable[row][column];
                if (letter == 0 || letter == ' ') continue;
                const char bytes[2] = {char(0xA1 + row), char(0xA1 + column)};
                result[platform::FromGbk(QByteArrayView(bytes, 2)).at(0).unicode()] = letter;
            }
        }
        return result;
    }();
    return letters;
}

}  // namespace

QString ScaledIntToText(qint64 value, int decimals, bool keepZeros) {
    char buffer[32];
    char* const end = buffer + sizeof buffer;
    char* out = end;
    int fraction = std::clamp(decimals, 0, MaxDecimals);
    quint64 rest = value < 0 ? 0 - quint64(value) : quint64(value);
    if (!keepZeros) {
        for (; fraction > 0 && rest % 10 == 0; --fraction)
            rest /= 10;
    }
    if (fraction > 0) {
        for (; fraction > 0; --fraction, rest /= 10)
            *--out = char('0' + rest % 10);
        *--out = '.';
    }
    do {
        *--out = char('0' + rest % 10);
        rest /= 10;
    } while (rest != 0);
    if (value < 0) *--out = '-';
    return QString::fromLatin1(out, end - out);
}

qint64 RoundHalfEven(double value) {
    if (std::isnan(value)) return 0;
    constexpr double limit = 9223372036854775808.0;
    if (value >= limit) return std::numeric_limits<qint64>::max();
    if (value <= -limit) return std::numeric_limits<qint64>::min();
    return std::llrint(value);
}

QString FixedText(double value, int decimals) {
    if (!std::isfinite(value)) return QString::number(value);
    decimals = std::clamp(decimals, 0, MaxDecimals);

    // Rounds the shortest decimal text for the value, "d.ddde+xx", so that 2.675 is rounded as the user sees
    // it.
    char scientific[32];
    const char* const last = std::to_chars(scientific, scientific + sizeof scientific, std::abs(value),
                                           std::chars_format::scientific)
                                 .ptr;
    const char* const mark = std::find(static_cast<const char*>(scientific), last, 'e');
    int exponent = 0;
    std::from_chars(mark + (mark[1] == '+' ? 2 : 1), last, exponent);

    // digits[0] is free for a carry, digits[1] has the weight 10^exponent.
    std::array<char, 20> digits{};
    int count = 1;
    for (const char* c = scientific; c != mark; ++c) {
        if (*c != '.') digits[count++] = char(*c - '0');
    }
    const int kept = exponent + 1 + decimals;  // number of digits that are kept
    if (kept < 0) {
        count = 1;
    } else if (kept + 1 < count) {
        const char next = digits[kept + 1];
        const bool exactHalf = next == 5 && kept + 2 == count;
        bool up = next > 5 || (next == 5 && (!exactHalf || digits[kept] % 2 != 0));
        count = kept + 1;
        for (int i = kept; up; --i) {
            up = digits[i] == 9;
            digits[i] = up ? char(0) : char(digits[i] + 1);
        }
    }
    const auto digitAt = [&](int power) {
        const int index = exponent + 1 - power;
        return index >= 0 && index < count ? digits[index] : char(0);
    };

    char text[340];  // the largest double has 309 digits
    char* out = text;
    if (value < 0) *out++ = '-';
    char* const number = out;
    bool isZero = true;
    for (int power = std::max(exponent + 1, 0); power >= -decimals; --power) {
        const char digit = digitAt(power);
        isZero = isZero && digit == 0;
        if (power == -1) *out++ = '.';
        if (power > 0 && isZero) continue;
        *out++ = char('0' + digit);
    }
    const char* const start = isZero ? number : text;
    return QString::fromLatin1(start, out - start);
}

double PowerOf10(int exponent) {
    if (std::abs(exponent) > MaxDecimals) return std::pow(10.0, exponent);
    return exponent >= 0 ? Powers[exponent] : 1.0 / Powers[-exponent];
}

std::optional<double> ReadNumber(QString text) {
    bool isNumber = false;
    const double number = text.remove(u',').toDouble(&isNumber);
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

QStringList SplitTrimmedText(const QString& text, const QString& delimiter) {
    if (delimiter.isEmpty()) return {text.trimmed()};
    QStringList items;
    qsizetype start = 0;
    for (qsizetype end; (end = text.indexOf(delimiter, start)) >= 0; start = end + delimiter.size()) {
        const QString item = text.mid(start, end - start).trimmed();
        if (!item.isEmpty()) items += item;
    }
    items += text.mid(start).trimmed();
    return items;
}

QStringList SplitListText(const QString& text) {
    constexpr QChar comma = u',';
    constexpr QChar quote = u'"';
    QStringList items;
    qsizetype at = 0;
    const auto isAtEnd = [&] { return at >= text.size(); };
    const auto skipBlanks = [&] {
        while (!isAtEnd() && text[at] <= u' ')
            ++at;
    };
    skipBlanks();
    while (!isAtEnd()) {
        QString item;
        if (text[at] == quote) {
            // Two quotes inside stand for one.
            for (++at; !isAtEnd() && (text[at] != quote || text.mid(at + 1, 1) == quote); ++at) {
                item += text[at];
                if (text[at] == quote) ++at;
            }
            ++at;
        } else {
            while (!isAtEnd() && text[at] > u' ' && text[at] != comma)
                item += text[at++];
        }
        items += item;
        skipBlanks();
        if (isAtEnd() || text[at] != comma) continue;
        ++at;
        skipBlanks();
        if (isAtEnd()) items += QString();
    }
    return items;
}

QString JoinListText(const QStringList& items) {
    const auto isPlain = [](QChar character) {
        return character > u' ' && character != u',' && character != u'"';
    };
    QStringList written;
    for (const QString& item : items) {
        const bool plain = !item.isEmpty() && std::all_of(item.begin(), item.end(), isPlain);
        written += plain ? item : u'"' + QString(item).replace(u'"', QStringLiteral("\"\"")) + u'"';
    }
    return written.join(u',');
}

QString ExtractDelimitedField(const QString& text, int n, const QString& separator) {
    if (n < 0) return {};
    if (separator.isEmpty()) return n == 0 ? text : QString();
    qsizetype start = 0;
    for (; n > 0; --n) {
        const qsizetype end = text.indexOf(separator, start);
        if (end < 0) return {};
        start = end + separator.size();
    }
    const qsizetype end = text.indexOf(separator, start);
    return text.mid(start, end < 0 ? -1 : end - start);
}

bool FormatTenThousands(qint64 value, QString& text) {
    if (value > 0) return false;
    text = QString::number(0 - quint64(value)) + QStringLiteral("万");
    return true;
}

QString TextToInitials(const QString& text) {
    const std::vector<char>& letters = InitialsByCharacter();
    QString initials;
    initials.reserve(text.size());
    for (const QChar character : text) {
        if (character == QLatin1Char(' ') || character == QChar(0x3000)) continue;
        const char letter = letters[character.unicode()];
        initials += letter ? QChar(QLatin1Char(letter)) : character.toUpper();
    }
    return initials;
}

QString MenuText(QString name) {
    return name.replace(u'&', QLatin1String("&&"));
}

}  // namespace foundation
