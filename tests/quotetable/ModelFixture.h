#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "datacenter/MarketData.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// A program folder with four markets: 1 沪市 (sub-markets 0 and 3), 5 股票, 55 化工 and 210 期权.
/// `LoadCodes` sets their codes.
class TQuoteTableTest : public testing::Test {
protected:
    TQuoteTableTest() {
        platform::SetAppFolder(folder_.path());
        WriteFile("MarInfo.xml", QStringLiteral(R"(<Markets Stamp="1">
  <Market Id="1" Name="沪市" Kind="64" Use="TRUE"><Sub Id="0" Name="铜"/><Sub Id="3" Name="锌"/></Market>
  <Market Id="5" Name="股票" Kind="0" Use="TRUE"/>
  <Market Id="55" Name="化工" Kind="128" Use="TRUE"/>
  <Market Id="60" Name="停用" Kind="64" Use="FALSE"/>
  <Market Id="88" Name="套利" Kind="64" Use="TRUE"/>
  <Market Id="210" Name="期权" Kind="64" Use="TRUE"/></Markets>)"));
        marketData_ = std::make_unique<datacenter::TMarketData>();
    }
    ~TQuoteTableTest() override {
        marketData_.reset();
        platform::SetAppFolder({});
    }

    struct TCode {
        int Market;
        const char* Code;
        QString Name = {};
        int SubMarket = 0;
    };
    /// Replaces the code table of a server.
    void LoadCodes(const std::vector<TCode>& codes,
                   datacenter::EServerKind server = datacenter::EServerKind::Futures) {
        datacenter::TByteWriter writer;
        writer.U32(++stamp_).U16(static_cast<quint16>(codes.size()));
        for (size_t i = 0; i < codes.size(); ++i) {
            datacenter::TCodeFileRecord record;
            record.LocalIndex = static_cast<quint16>(i);
            record.Market = static_cast<quint16>(codes[i].Market);
            record.Kind = static_cast<quint8>(codes[i].SubMarket);
            record.Name = codes[i].Name.isEmpty() ? QString::fromLatin1(codes[i].Code) : codes[i].Name;
            record.NumericCode = record.TradingCode = QString::fromLatin1(codes[i].Code);
            record.Decimals = 2;
            record.InUse = true;
            QByteArray bytes(datacenter::TCodeFileRecord::WireSize, '\0');
            record.Write(bytes.data());
            writer.Bytes(bytes);
        }
        const auto result = Services().Tables.SetTable(server, writer.Result());
        ASSERT_TRUE(result.Ok) << result.Error.toStdString();
    }
    datacenter::TMarketServices& Services() { return marketData_->Services(); }
    datacenter::TQuoteRecord& Quote(int market, const char* code) {
        const auto* item = Services().Tables.Find(Code(market, code).Code);
        return *Services().Prices.GetRecordByIndex(item->GlobalIndex);
    }

    static TPriceCode Code(int market, const char* code) {
        return {{static_cast<quint16>(market), QString::fromLatin1(code)}, 0};
    }
    /// Returns the codes as a text like "A B C".
    static std::string Texts(const TPriceCodes& codes) {
        QStringList texts;
        for (const TPriceCode& code : codes)
            texts += code.Code.Code;
        return texts.join(QLatin1Char(' ')).toStdString();
    }

    QString Path(const QString& name) const { return platform::AppPath(name); }
    bool Exists(const QString& name) const { return QFile::exists(Path(name)); }
    void WriteFile(const QString& name, const QByteArray& bytes) {
        ASSERT_TRUE(platform::WriteFileSafely(Path(name), bytes));
    }
    void WriteFile(const char* name, const QString& text) {
        WriteFile(QString::fromUtf8(name), platform::ToGbk(text));
    }
    QByteArray ReadFile(const QString& name) const { return platform::ReadWholeFile(Path(name)); }

    QTemporaryDir folder_;
    std::unique_ptr<datacenter::TMarketData> marketData_;
    quint32 stamp_ = 0;
};

}  // namespace quotetable
