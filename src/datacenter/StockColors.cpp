#include "datacenter/StockColors.h"

#include <QFileInfo>

#include "foundation/Files.h"
#include "foundation/Texts.h"
#include "foundation/ValueFile.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

// Settings files store colours as decimal 0x00BBGGRR.
quint32 FromFileColor(quint32 color) {
    return 0xFF000000 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

}  // namespace

TStockColors LoadStockColors(const QString& style) {
    static const char* const names[] = {"FixedColor", "RiseColor", "DropColor", "NoChange"};
    const QString name = QStringLiteral("StockColor.xml");
    const QString ofStyle = foundation::GetPageCssPath(style, name);
    const bool hasStyle = !style.isEmpty() && QFileInfo::exists(ofStyle);
    const foundation::TValueFile file(hasStyle ? ofStyle : platform::AppPath(name));

    TStockColors colors;
    for (size_t index = 0; index < colors.Colors.size(); ++index) {
        const int value = file.ReadInteger(QLatin1String(names[index]), -1);
        if (value >= 0) colors.Colors[index] = FromFileColor(static_cast<quint32>(value));
    }
    return colors;
}

QString FormatPriceWithFlag(qint32 value, int decimals, qint32 reference, int& flag) {
    flag = value > reference ? 1 : value < reference ? 2 : 3;
    return foundation::ScaledIntToText(value, decimals);
}

}  // namespace datacenter
