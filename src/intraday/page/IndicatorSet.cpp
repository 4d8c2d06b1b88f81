#include "intraday/page/IndicatorSet.h"

#include "foundation/Log.h"
#include "foundation/Texts.h"
#include "intraday/ChartTexts.h"
#include "platform/Paths.h"

#include <QFileInfo>

namespace intraday {

TIndicatorSet::TIndicatorSet() {
    const QString path = platform::AppPath(QStringLiteral("User/DailyZBSet.ini"));
    file_ = platform::TIniFile(path);
    if (QFileInfo(path).isFile()) return;
    const QStringList markets = QStringLiteral("指数期货 金属期货 能源期货 农产品期货").split(u' ');
    for (const auto section :
         {daily::AveragePrice, daily::OpenInterest, daily::TendencyPane, daily::AveragesPane}) {
        for (int market = 0; market < markets.size(); ++market)
            file_.WriteString(Text(section), QString::number(market), markets[market]);
    }
    file_.WriteString(Text(daily::HideValueTexts), QStringLiteral("60"), QStringLiteral("现货行情"));
    QString error;
    if (!file_.Save(&error)) foundation::WriteLog(error);
}

bool TIndicatorSet::HasKey(const QString& section, int market) const {
    const QString key = QString::number(market);
    return file_.ValueExists(section, key) || file_.ValueExists(ConvertName(section, true), key);
}

QStringList TIndicatorSet::LowerIndicators() const {
    const QString list = file_.ReadString(Text(daily::LowerPaneList), QStringLiteral("-1"));
    return list.isEmpty() ? QStringList() : foundation::SplitTrimmedText(list, QStringLiteral(","));
}

}  // namespace intraday
