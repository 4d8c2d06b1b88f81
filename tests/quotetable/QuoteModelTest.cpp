#include "quotetable/model/QuoteModel.h"

#include "platform/IniFile.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/MarketTree.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

class TViewer : public IPriceViewer {
public:
    explicit TViewer(bool isMain = true) : isMain_(isMain) {}
    void RefreshVisibleCodes(const TPriceCode*) override { ++Refreshes; }
    void Notify(TMarketHandle market, EPriceNotice notice) override { Notices.emplace_back(market, notice); }
    void ShowMarket(int, const QString&) override {}
    bool IsMainViewer() override { return isMain_; }

    std::vector<std::pair<TMarketHandle, EPriceNotice>> Notices;
    int Refreshes = 0;

private:
    bool isMain_;
};

class QuoteModelTest : public TQuoteTableTest {
protected:
    QuoteModelTest() {
        LoadCodes({{1, "cu03", QStringLiteral("沪铜")}, {1, "zn01", QStringLiteral("锌"), 3}});
    }
    const QString settings_ = QStringLiteral("User/商品报价配置.ini");
};

TEST_F(QuoteModelTest, StartsFromTheDeliveredFiles) {
    WriteFile(QStringLiteral("System/market/") + QStringLiteral("商品报价配置.ini"),
              "[PriceGrid]\r\nFlashStyle=5\r\n");
    WriteFile(QStringLiteral("System/market/market/Custom/x/y.BK2"), "1");
    const TPriceGlobalData model(Services());
    EXPECT_EQ(ReadFile(QStringLiteral("User/market/Custom/x/y.BK2")), "1");
    const platform::TIniFile settings(model.GetSettingsFile());
    EXPECT_EQ(settings.ReadInteger(QStringLiteral("PriceGrid"), QStringLiteral("FlashStyle")), 5);
    EXPECT_TRUE(settings.ValueExists(QStringLiteral("不需要自选"), QStringLiteral("自选")));
    EXPECT_TRUE(Exists(QStringLiteral("User/NotShowCodes.ini")));
    EXPECT_EQ(model.PriceUnits.GetCurrencies().size(), 2u);
}

TEST_F(QuoteModelTest, RemembersWhatTheUserSet) {
    {
        const auto model = TPriceGlobalData::Share(Services());
        EXPECT_EQ(model, TPriceGlobalData::Share(Services()));
        model->Reminders.MemoColumnLast = true;
        model->Reminders.KeepTreeFresh = {1, 55};
        model->Totals.Methods[9] = ETotalMethod::Max;
        model->Totals.Methods[10] = ETotalMethod::None;
        TMarketInfo& arbitrage = *model->Markets().GetMarkets()[1];
        EXPECT_EQ(model->GetColumnCaption(9, &arbitrage), QStringLiteral("最新价差"));
        model->Titles.SetArbitrageCaption(arbitrage, 9, QStringLiteral("价差"));
        EXPECT_TRUE(model->SaveAll());
    }
    const TPriceGlobalData model(Services());
    EXPECT_TRUE(model.Reminders.MemoColumnLast);
    EXPECT_FALSE(model.Reminders.NoDeletePrompt);
    EXPECT_EQ(model.Reminders.KeepTreeFresh, (std::vector{1, 55}));
    EXPECT_EQ(model.Markets().FindMarketById(1)->Types.RootMarkets.size(), 2u);
    EXPECT_EQ(model.Totals.Methods[9], ETotalMethod::Max);
    EXPECT_EQ(model.Totals.Methods[10], ETotalMethod::None);
    EXPECT_EQ(model.Totals.LastMethods[10], ETotalMethod::Sum);
    EXPECT_EQ(model.GetColumnCaption(9, model.Markets().GetMarkets()[1].get()), QStringLiteral("价差"));
    EXPECT_EQ(model.GetColumnCaption(11, model.Markets().FindMarketById(55)), QStringLiteral("订货量"));
    EXPECT_EQ(model.GetColumnCaption(11, model.Markets().FindMarketById(1)), QStringLiteral("持仓量"));
    EXPECT_EQ(model.GetColumnCaption(38, nullptr), QStringLiteral("涨跌幅(%)"));
}

TEST_F(QuoteModelTest, TwoPagesKeepTheirSectorsApart) {
    TPriceGlobalData model(Services());
    TMarketInfo* first = model.Markets().AddSector(QStringLiteral("甲"));
    TMarketInfo* second = model.Markets().AddSector(QStringLiteral("乙"));
    const TMarketHandle firstHandle = first->Handle;
    const TMarketHandle secondHandle = second->Handle;
    second->Codes = {Code(1, "cu03")};
    model.CodeLinks.Set(Code(1, "zn01"), QStringLiteral("甲"), -1);
    TViewer viewer;
    model.RegisterViewer(&viewer);

    LoadCodes({{1, "cu03"}, {1, "zn01"}});
    model.ReloadMarkets();
    model.ReloadMarkets();
    ASSERT_TRUE(model.DeleteUserSector(firstHandle));
    EXPECT_FALSE(model.Markets().Find(firstHandle));
    EXPECT_FALSE(model.CodeLinks.Find(Code(1, "zn01")));
    EXPECT_EQ(model.Markets().Find(secondHandle), second);
    ASSERT_TRUE(model.RenameMarket(secondHandle, QStringLiteral("丙")));
    EXPECT_EQ(viewer.Notices,
              (std::vector<std::pair<TMarketHandle, EPriceNotice>>{
                  {TMarketHandle::None, EPriceNotice::MarketList}, {secondHandle, EPriceNotice::Renamed}}));
    EXPECT_EQ(Texts(TPriceGlobalData(Services()).Markets().FindMarketRecord(-1, QStringLiteral("丙"))->Codes),
              "cu03");
}

TEST_F(QuoteModelTest, TellsEveryViewerButTheSender) {
    TPriceGlobalData model(Services());
    TViewer first, second, small(false);
    for (TViewer* viewer : {&first, &second, &small}) {
        model.RegisterViewer(viewer);
        model.SetActiveViewer(viewer);
    }
    EXPECT_EQ(model.GetActiveMainViewer(), &second);
    model.NotifyViewers(&first, TMarketHandle::None, EPriceNotice::Totals);
    EXPECT_TRUE(first.Notices.empty());
    EXPECT_EQ(second.Notices.size(), 1u);
    model.UnregisterViewer(&second);
    EXPECT_EQ(model.GetActiveMainViewer(), &first);
    model.UnregisterViewer(&small);
    EXPECT_EQ(model.GetActiveViewer(), &first);
    EXPECT_TRUE(model.HasSingleViewer());
    model.UnregisterViewer(&first);
    EXPECT_FALSE(model.GetActiveViewer() || model.GetActiveMainViewer());
}

TEST_F(QuoteModelTest, MergesTitleModes) {
    TPriceGlobalData model(Services());
    TMarketInfo& market = *model.Markets().FindMarketById(1);
    const auto mode = [](const QString& name, const char* columns) {
        return TTitleMode{name, *TextToTitleLayout(QString::fromLatin1(columns))};
    };
    market.TitleModes = {mode(QStringLiteral("甲"), "0"), mode(QStringLiteral("乙"), "0")};
    market.TitleModeName = QStringLiteral("甲");
    model.Reminders.MemoColumnLast = true;
    model.MergeTitleModes(market, {mode(QStringLiteral("丙"), "0,200,9"), mode(QStringLiteral("乙"), "0,5")});
    ASSERT_EQ(market.TitleModes.size(), 2u);
    EXPECT_EQ(market.TitleModeName, QStringLiteral("乙"));
    EXPECT_EQ(TitleLayoutToText(market.TitleModes[1].Layout), QStringLiteral("0,9,200"));
}

TEST_F(QuoteModelTest, LeavesOutColumnsOfAMarket) {
    EXPECT_TRUE(GetNotNeedTitles(5).empty());
    EXPECT_TRUE(ReadFile(QStringLiteral("User/NotNeedTitle.ini")).startsWith(";[MarId]\r\n"));
    WriteFile("User/NotNeedTitle.ini", QStringLiteral("[5]\r\nTitleNum=11/40/x\r\n"));
    EXPECT_EQ(GetNotNeedTitles(5), (std::vector{11, 40}));
}

TEST_F(QuoteModelTest, BuildsTreesForPickers) {
    TPriceGlobalData model(Services());
    TMarketInfo* sector = model.Markets().AddSector(QStringLiteral("甲"));
    sector->Codes = {Code(1, "zn01")};
    ASSERT_TRUE(model.SaveModified());

    const TMarketNode root = BuildStandardMarketTree(model.Markets(), model.Data());
    ASSERT_EQ(root.Children.size(), 4u) << "no market of spreads without one";
    EXPECT_EQ(root.Children[0].Children[1].Text, QStringLiteral("锌"));
    const auto lines = [&](const char* filter) {
        QStringList texts;
        for (const TCodeLine& line : ListCodesOfProperty(root.Data, QString::fromUtf8(filter), model.Data()))
            texts += line.Code.Code.Code;
        return texts.join(u' ').toStdString();
    };
    EXPECT_EQ(lines(""), "cu03 zn01");
    EXPECT_EQ(lines("CU"), "cu03");
    EXPECT_EQ(lines("锌"), "zn01");
    EXPECT_EQ(lines("ht"), "cu03") << "by the initials of the name";

    Services().Codes.SetArbitrageCodes(
        {{8800, datacenter::ArbitrageMarket, datacenter::HiddenKind, {}, {}, QStringLiteral("TLYH"), 0, true},
         {8801,
          datacenter::ArbitrageMarket,
          0,
          QStringLiteral("价差"),
          {},
          QStringLiteral("TL01"),
          0,
          true}});
    const TMarketNode withSpreads = BuildStandardMarketTree(model.Markets(), model.Data());
    EXPECT_EQ(Texts(withSpreads.Data.Codes), "cu03 zn01 TL01");
    EXPECT_EQ(withSpreads.Children.back().Text, QStringLiteral("套利"));

    const auto folder =
        ListSectorFolder(model.Markets().GetFolder() + QStringLiteral("Custom"), model.Data());
    const auto found = std::find_if(folder.begin(), folder.end(), [](const TMarketNode& node) {
        return node.Text == QStringLiteral("甲");
    });
    ASSERT_NE(found, folder.end());
    EXPECT_EQ(Texts(found->Data.Codes), "zn01");
    EXPECT_EQ(BuildMarketTree(model.Markets(), model.Data())[0].Children[0].Children[0].Text,
              QStringLiteral("沪铜"));
}

TEST_F(QuoteModelTest, AppliesSelectionsAndEditedSectors) {
    TPriceGlobalData model(Services());
    const QString folder = model.Markets().GetFolder() + QStringLiteral("Custom");
    model.Markets().AddSector(QStringLiteral("甲"));
    model.Markets().AddSector(QStringLiteral("乙"));
    model.Reminders.NoDeletePrompt = true;
    ASSERT_TRUE(model.SaveModified());
    EXPECT_TRUE(TPriceGlobalData(Services()).Reminders.NoDeletePrompt);
    EXPECT_EQ(ReadFile(QStringLiteral("User/可见板块.dat")),
              platform::ToGbk(QStringLiteral("自选\r\n套利\r\n")));
    WriteFile(QStringLiteral("User/market/Custom/丁.BK2"),
              ReadFile(QStringLiteral("User/market/Custom/乙.BK2")));

    std::vector<TMarketChoice> choices = BuildMarketSelection(model, folder, true, false);
    ASSERT_EQ(choices.size(), 5u);
    EXPECT_EQ(choices[4].Name, QStringLiteral("丁"));
    choices[0].Visible = choices[3].Visible = false;
    choices[2].Delete = choices[4].Visible = true;
    ApplyMarketSelection(model, choices);
    EXPECT_TRUE(model.Markets().GetMarkets()[0]->Visible) << "the watch list stays visible";
    EXPECT_FALSE(model.Markets().FindMarketByName(QStringLiteral("甲")));
    EXPECT_FALSE(model.Markets().FindMarketByName(QStringLiteral("乙"))->Visible);
    EXPECT_TRUE(model.Markets().FindMarketByName(QStringLiteral("丁"))->Visible);

    std::vector<TSectorCopy> copies = CopyUserSectors(model);
    ASSERT_EQ(copies.size(), 3u);
    copies[0].Codes = copies[1].Codes = {Code(1, "cu03")};
    copies[0].Edited = true;
    copies.push_back({QStringLiteral("戊"), {}, {}, {Code(1, "zn01")}, {}, true});
    ApplyUserSectors(model, copies);
    EXPECT_EQ(Texts(model.Markets().GetMarkets()[0]->Codes), "cu03");
    EXPECT_EQ(Texts(model.Markets().FindMarketByName(copies[1].Name)->Codes), "") << "not edited";
    EXPECT_EQ(Texts(model.Markets().FindMarketByName(QStringLiteral("戊"))->Codes), "zn01");
}

}  // namespace
}  // namespace quotetable
