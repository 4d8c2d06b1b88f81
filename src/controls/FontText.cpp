#include "controls/FontText.h"

#include <QFontDatabase>

#include <algorithm>
#include <cmath>

#include "controls/skin/Theme.h"
#include "foundation/ByteReader.h"
#include "platform/Gbk.h"

namespace controls {

namespace {

constexpr int FaceSize = 32;
constexpr char FirstLetter = 'A';  // the digits 0 to 15 are the letters A to P
constexpr double PointsPerPixel = 72.0 / 96.0;

enum ECharset : quint8 { DefaultCharset = 1, Gb2312Charset = 134 };

QByteArray Decode(const QString& text) {
    const auto nibble = [](QChar letter) {
        const int value = letter.unicode() - FirstLetter;
        return value >= 0 && value < 16 ? value : 15;
    };
    QByteArray bytes;
    for (int i = 0; i < FontTextLength; i += 2)
        bytes += char(nibble(text[i]) << 4 | nibble(text[i + 1]));
    return bytes;
}

void TakeUiFont(TColorFont& font, int points) {
    font.Font.setFamily(UiFont().family());
    font.Font.setPointSize(points);
}

}  // namespace

QString FontToText(const TColorFont& font) {
    const QFont& f = font.Font;
    const double pixels = f.pixelSize() > 0 ? f.pixelSize() : f.pointSizeF() / PointsPerPixel;
    const QByteArray face = platform::ToGbkField(f.family(), FaceSize - 1) + '\0';
    const bool isChinese = std::any_of(face.begin(), face.end(), [](char c) { return (c & 0x80) != 0; });
    foundation::TByteWriter writer;
    writer.U32(ColorToRef(font.Color));
    writer.I32(-static_cast<int>(std::lround(pixels))).I32(0).I32(0).I32(0).I32(f.weight());
    writer.U8(f.italic()).U8(f.underline()).U8(f.strikeOut()).U8(isChinese ? Gb2312Charset : DefaultCharset);
    writer.U32(0).Bytes(face);  // precisions, quality, pitch
    QString text;
    for (const char byte : writer.Result()) {
        text += QLatin1Char(char(FirstLetter + (byte >> 4 & 15)));
        text += QLatin1Char(char(FirstLetter + (byte & 15)));
    }
    return text;
}

void TextToFont(const QString& text, TColorFont& font) {
    if (text.size() != FontTextLength) {
        TakeUiFont(font, 9);
        return;
    }
    const QByteArray bytes = Decode(text);
    foundation::TByteReader reader(bytes);
    font.Color = ColorFromRef(reader.U32());
    const double points = std::abs(double(reader.I32())) * PointsPerPixel;
    reader.Bytes(12);  // width and angles
    const int weight = reader.I32();
    QFont result;
    result.setPointSizeF(std::clamp(points, 3.0, 200.0));
    result.setWeight(QFont::Weight(weight > 0 && weight <= 1000 ? weight : QFont::Normal));
    result.setItalic(reader.U8() != 0);
    result.setUnderline(reader.U8() != 0);
    result.setStrikeOut(reader.U8() != 0);
    reader.Bytes(5);  // character set, precisions, quality, pitch
    const QString family = platform::FromGbkField(reader.Bytes(FaceSize));
    result.setFamily(family.isEmpty() ? UiFont().family() : family);
    font.Font = result;
}

void TextToFontOrDefault(const QString& text, TColorFont& font, bool useDefault) {
    const QStringList families = QFontDatabase::families();
    const auto isInstalled = [&](const QString& name) {
        return std::any_of(families.begin(), families.end(),
                           [&](const QString& family) { return family.contains(name, Qt::CaseInsensitive); });
    };
    if (useDefault) {
        const QString preferred = QStringLiteral("微软雅黑");
        font.Font = QFont(isInstalled(preferred) ? preferred : UiFont().family(), 11);
        font.Color = QColor(200, 200, 200);
    } else if (text.size() == FontTextLength) {
        TextToFont(text, font);
    }
    if (!isInstalled(font.Font.family())) TakeUiFont(font, 14);
}

}  // namespace controls
