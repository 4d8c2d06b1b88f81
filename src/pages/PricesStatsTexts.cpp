#include "pages/PricesStatsTexts.h"

#include "foundation/TextTables.h"
#include "platform/Paths.h"

namespace pages {

QString PricesStatsText(const QString& name) {
    static const QHash<QString, QString> texts = foundation::LoadTextFile(
        platform::AppPath(QStringLiteral("User/PricesStatsConst.xml")),
        {
            {QStringLiteral("TPricesStatsTag"), QStringLiteral("价格统计(小图)")},
            {QStringLiteral("TPricesStatsTag1"), QStringLiteral("价格统计(大图)")},
            {QStringLiteral("TPricesStatsPaintRequest"), QStringLiteral("正在请求：%s[%s] 请稍候...")},
            {QStringLiteral("TPricesStatsPaintNoResult"), QStringLiteral("%s[%s] 没有交易记录")},
            {QStringLiteral("TPricesStatsPaintResult"), QStringLiteral("%s[%s] 交易统计 %d")},
            {QStringLiteral("TPricesStatsPaintOpenFlag"), QStringLiteral("开平对比")},
            {QStringLiteral("TPricesStatsPaintBuySell"), QStringLiteral("多空对比")},
        });
    return texts.value(name);
}

}  // namespace pages
