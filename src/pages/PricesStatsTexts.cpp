#include "pages/PricesStatsTexts.h"

#include <QHash>

#include "foundation/Log.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace pages {
namespace {

QHash<QString, QString> LoadTexts() {
    const std::pair<QString, QString> builtIn[] = {
        {QStringLiteral("TPricesStatsTag"), QStringLiteral("价格统计(小图)")},
        {QStringLiteral("TPricesStatsTag1"), QStringLiteral("价格统计(大图)")},
        {QStringLiteral("TPricesStatsPaintRequest"), QStringLiteral("正在请求：%s[%s] 请稍候...")},
        {QStringLiteral("TPricesStatsPaintNoResult"), QStringLiteral("%s[%s] 没有交易记录")},
        {QStringLiteral("TPricesStatsPaintResult"), QStringLiteral("%s[%s] 交易统计 %d")},
        {QStringLiteral("TPricesStatsPaintOpenFlag"), QStringLiteral("开平对比")},
        {QStringLiteral("TPricesStatsPaintBuySell"), QStringLiteral("多空对比")},
    };
    const QString path = platform::AppPath(QStringLiteral("User/PricesStatsConst.xml"));
    platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    if (file.State == platform::EXmlLoad::Missing)
        file.Document.setContent(
            QStringLiteral(R"(<?xml version="1.0" encoding="UTF-8"?><Root><configureText/></Root>)"));

    QDomElement node = file.Document.documentElement().firstChildElement();
    QHash<QString, QString> texts;
    bool added = false;
    for (const auto& [name, text] : builtIn) {
        if (!node.isNull() && !node.hasAttribute(name)) {
            node.setAttribute(name, text);
            added = true;
        }
        texts.insert(name, node.attribute(name, text));
    }
    QString error = file.Error;
    if (added) platform::SaveXmlFile(path, file.Document, &error);
    if (!error.isEmpty()) foundation::WriteLog(error);
    return texts;
}

}  // namespace

QString PricesStatsText(const QString& name) {
    static const QHash<QString, QString> texts = LoadTexts();
    return texts.value(name);
}

}  // namespace pages
