#include "formula/ColorNames.h"

#include "script/Value.h"

#include <algorithm>
#include <limits>

namespace formula {

namespace {

constexpr TColorName Names[]{
    {u"clBlack", 0x000000},  {u"clMaroon", 0x000080},  {u"clGreen", 0x008000},      {u"clOlive", 0x008080},
    {u"clNavy", 0x800000},   {u"clPurple", 0x800080},  {u"clTeal", 0x808000},       {u"clGray", 0x808080},
    {u"clSilver", 0xC0C0C0}, {u"clRed", 0x0000FF},     {u"clLime", 0x00FF00},       {u"clYellow", 0x00FFFF},
    {u"clBlue", 0xFF0000},   {u"clFuchsia", 0xFF00FF}, {u"clAqua", 0xFFFF00},       {u"clWhite", 0xFFFFFF},
    {u"clCream", 0xF0FBFF},  {u"clSkyBlue", 0xF0CAA6}, {u"clMoneyGreen", 0xC0DCC0}, {u"clMedGray", 0xA4A0A0},
};

}  // namespace

std::span<const TColorName> ColorNames() {
    return Names;
}

std::optional<qint32> TextToColor(QStringView text) {
    for (const TColorName& name : Names)
        if (text.compare(name.Name, Qt::CaseInsensitive) == 0) return name.Value;
    const auto value = script::TextToInteger(text);
    if (!value || *value < std::numeric_limits<qint32>::min() || *value > std::numeric_limits<quint32>::max())
        return std::nullopt;
    return qint32(*value);
}

QString ColorToText(qint32 color) {
    const auto found = std::ranges::find(Names, color, &TColorName::Value);
    if (found != std::end(Names)) return found->Name.toString();
    return u'$' + QStringLiteral("%1").arg(quint32(color), 8, 16, QLatin1Char('0')).toUpper();
}

}  // namespace formula
