#pragma once

#include "datacenter/CodeHandler.h"
#include "datacenter/Frames.h"
#include "MarketFixture.h"

namespace datacenter {

inline TCodeFileRecord MakeCode(int index, int market, const QString& code, int decimals = 0, int kind = 0) {
    TCodeFileRecord record;
    record.LocalIndex = static_cast<quint16>(index);
    record.Market = static_cast<quint16>(market);
    record.Kind = static_cast<quint8>(kind);
    record.Name = QStringLiteral("名") + code;
    record.TradingCode = code.toUpper();
    record.NumericCode = code;
    record.Decimals = static_cast<quint8>(decimals);
    record.InUse = true;
    return record;
}

inline QByteArray MakeTable(quint32 stamp, const std::vector<TCodeFileRecord>& records) {
    return TByteWriter()
        .U32(stamp)
        .U16(static_cast<quint16>(records.size()))
        .Bytes(WriteRecords(std::span(records)))
        .Result();
}

/// Codes of the futures markets 1 and 3, and of the fruit market 82, whose sub-market 2 has its own trading
/// times.
class TCodesTest : public TProgramFolderTest {
protected:
    TCodesTest() {
        EXPECT_TRUE(
            tables_
                .SetTable(EServerKind::Futures, MakeTable(3, {MakeCode(0, 1, QStringLiteral("cu03")),
                                                              MakeCode(7, 1, QStringLiteral("cu04"), 1)}))
                .Ok);
        EXPECT_TRUE(
            tables_
                .SetTable(EServerKind::Spot, MakeTable(4, {MakeCode(0, 82, QStringLiteral("0101"), 2),
                                                           MakeCode(1, 82, QStringLiteral("0201"), 2, 2)}))
                .Ok);
        EXPECT_TRUE(markets_.SetDocument(R"(<Markets Stamp="9">
            <Market Id="3" Name="none" Use="FALSE"/>
            <Market Id="1" Name="metal" Kind="64" Use="TRUE" Sessions="540-690,810-900"/>
            <Market Id="82" Name="fruit" Kind="128" Use="TRUE" Timezone="8" AcceptDot="1" WeekendTrade="TRUE"
                    Sessions="5-1435">
              <Sub Id="2" Name="pears" Timezone="0" Sessions="600-660"/> <Sub Id="0" Name="apples"/>
            </Market>
          </Markets>)"));
    }

    TCodeTables tables_;
    TMarketList markets_;
    TCodeHandler codes_{tables_, markets_};
    const TQuoteCode cu03_{1, QStringLiteral("cu03")}, cu04_{1, QStringLiteral("cu04")};
    const TQuoteCode apple_{82, QStringLiteral("0101")}, pear_{82, QStringLiteral("0201")};
    const TQuoteCode unknown_{1, QStringLiteral("zn01")};
};

}  // namespace datacenter
