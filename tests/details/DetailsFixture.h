#pragma once

#include <QDir>
#include <QFile>

#include "details/DetailTexts.h"
#include "support/LivePages.h"

/// Pages with trade details on a stand-in exchange, with the delivered texts and styles.
class TDetailsTest : public datacenter::TProgramFolderTest {
protected:
    TDetailsTest() {
        const QString user = platform::GetUserFolder() + QStringLiteral("PriceLabel/");
        QDir().mkpath(user);
        for (const char* file : {"AcceptList.xml", "Detail.xml"})
            QFile::copy(QStringLiteral(DEPLOY_FOLDER "User/PriceLabel/") + QLatin1String(file),
                        user + QLatin1String(file));
        details::ForgetTexts();
    }

    void Connect(foundation::TSec1900 now = datacenter::TestMorning) {
        SetClock(now);
        ASSERT_TRUE(live_.Connect(now));
        services_ = &live_.Market.Services();
    }
    /// Moves the clocks of the exchange and of this computer.
    void Advance(int seconds) {
        SetClock(live_.Exchange.now() + static_cast<foundation::TSec1900>(seconds));
        live_.Exchange.advance(seconds);
    }
    std::vector<datacenter::TTickRecord> Ticks(const datacenter::TQuoteCode& code) const {
        const auto& formula = *live_.Exchange.book().Find(code);
        return formula.Ticks(formula.TradingDay(live_.Exchange.now()), live_.Exchange.now());
    }

    const datacenter::TQuoteCode cu03_{1, QStringLiteral("cu03")}, fruit_{82, QStringLiteral("0101")},
        stock_{5, QStringLiteral("600000")};
    TLivePages live_;
    datacenter::TMarketServices* services_ = nullptr;
};
