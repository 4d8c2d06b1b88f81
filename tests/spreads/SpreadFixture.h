#pragma once

#include "datacenter/CodesFixture.h"
#include "platform/Gbk.h"
#include "spreads/QYManager.h"

namespace spreads {

using datacenter::MakeCode;
using datacenter::TQuoteCode;

/// Two contracts of a daytime market, with one and two decimals, and one of a market that trades over
/// midnight in another time zone.
class TSpreadTest : public datacenter::TProgramFolderTest {
protected:
    TSpreadTest() {
        WriteFile(QStringLiteral("FutureTable.dat"),
                  datacenter::MakeTable(1, {MakeCode(0, 1, QStringLiteral("cu03"), 1),
                                            MakeCode(1, 1, QStringLiteral("cu04"), 2),
                                            MakeCode(2, 3, QStringLiteral("night"))}));
        WriteFile(QStringLiteral("MarInfo.xml"), R"(<Markets Stamp="9">
            <Market Id="1" Name="metal" Kind="64" Use="TRUE" Sessions="540-690,810-900"/>
            <Market Id="3" Name="night" Kind="64" Use="TRUE" Timezone="7" Sessions="1260-120,540-900"/>
            <Market Id="88" Name="spreads" Kind="64" Use="TRUE"/>
          </Markets>)");
        data_ = std::make_unique<datacenter::TMarketData>();
    }

    datacenter::TMarketServices& Services() { return data_->Services(); }
    datacenter::TQuoteRecord& Record(const TQuoteCode& code) {
        return *Services().Prices.GetRecordByIndex(Services().Codes.GetServerIndex(code));
    }
    QString Text(const TQuoteCode& code, int field) {
        return Services().Prices.GetFieldText(code, field).Text;
    }
    void Quote(const TQuoteCode& code, qint32 last, qint32 settlement = 0) {
        Record(code).Time = datacenter::TestMorning;
        Record(code).Last = last;
        Record(code).PrevSettlement = settlement;
    }
    /// A spread in which A is cu03, B is cu04, C is an unknown contract, and N is that of the night market.
    static TTLItem Item(const QString& name, std::map<int, QString> formulas) {
        TTLItem item;
        item.Name = name;
        item.Decimals = 2;
        item.MainCode = A;
        item.Members = {{u'A', A}, {u'B', B}, {u'C', {1, QStringLiteral("gone")}}};
        item.Formulas = std::move(formulas);
        return item;
    }
    static void Store(const TTLItem& item, const TTLItem* old = nullptr) {
        QString error;
        ASSERT_TRUE(StoreSpread(
            old, item, [](int) { return QStringLiteral("title"); }, &error))
            << error.toStdString();
    }
    TQYManager& OpenBook() { return *(book_ = std::make_unique<TQYManager>(Services(), listener_)); }

    static inline const TQuoteCode A{1, QStringLiteral("cu03")}, B{1, QStringLiteral("cu04")};
    static inline const TQuoteCode Night{3, QStringLiteral("night")};
    std::unique_ptr<datacenter::TMarketData> data_;
    datacenter::TRecordingListener listener_;
    std::unique_ptr<TQYManager> book_;
};

}  // namespace spreads
