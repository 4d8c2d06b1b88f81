#pragma once

#include <QTemporaryDir>

#include "datacenter/MarketData.h"
#include "platform/Paths.h"
#include "quotetable/model/QuoteModel.h"
#include "standin/MarketBook.h"

constexpr int BigMarket = 82;

/// A program folder with a market of 5,000 codes, 12,000 other codes and 50 sectors.
struct TProgram {
    QTemporaryDir Folder;
    std::unique_ptr<datacenter::TMarketData> Data;

    TProgram() {
        using datacenter::EServerKind;
        platform::SetAppFolder(Folder.path());
        standin::TMarketBook book;
        book.SetExtraCodes(BigMarket, 5000);
        book.SetExtraCodes(1, 8000);
        book.SetExtraCodes(5, 4000);
        platform::WriteFileSafely(platform::AppPath(QStringLiteral("MarInfo.xml")), book.MarketListFile());
        Data = std::make_unique<datacenter::TMarketData>();
        for (const EServerKind server : {EServerKind::Futures, EServerKind::Stock, EServerKind::Spot})
            Data->Services().Tables.SetTable(server, book.CodeTableFile(server));
        int number = 0;
        for (const datacenter::TCodeItem& item : Data->Services().Tables.GetItems())
            Data->Services().Prices.GetRecordByIndex(item.GlobalIndex)->Last = ++number * 7919 % 100003;
        quotetable::TPriceGlobalData model(Data->Services());
        for (int i = 0; i < 50; ++i) {
            quotetable::TMarketInfo* sector = model.Markets().AddSector(model.Markets().NewSectorName());
            sector->Codes.assign(Market(model).Codes.begin(), Market(model).Codes.begin() + 200);
        }
        model.SaveAll();
    }
    static quotetable::TMarketInfo& Market(quotetable::TPriceGlobalData& model) {
        return *model.Markets().FindMarketById(BigMarket);
    }
};

inline TProgram& Program() {
    static TProgram program;
    return program;
}
