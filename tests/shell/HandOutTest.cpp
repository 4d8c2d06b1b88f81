#include "datacenter/CodesFixture.h"
#include "FakePage.h"
#include "shell/CodeHandOut.h"
#include "shell/CodeSearch.h"
#include "shell/ComponentList.h"

using namespace shell;
using datacenter::TQuoteCode;

namespace {

const TQuoteCode DeskCode{82, QStringLiteral("0101")};
const TQuoteCode OwnCode{1, QStringLiteral("cu03")};

TEST(TCodeHandOutTest, EachPageGetsTheCodeItIsMeantToHave) {
    struct {
        const char* What;
        std::function<void(TPageSlot&, TFakePage&)> Prepare;
        QStringList Calls;
    } cases[] = {
        {"follows the desk", [](auto&, auto&) {}, {QStringLiteral("SetCode 0101"), QStringLiteral("Reload")}},
        {"loads by itself",
         [](auto& slot, auto&) { slot.ReloadOnCode = false; },
         {QStringLiteral("SetCode 0101")}},
        {"keeps its own code, which it forgets when read",
         [](auto&, auto& page) {
             page.SetUseSelfCode(page.ForgetsCode = true);
             page.Code = OwnCode;
         },
         {QStringLiteral("SetCode cu03"), QStringLiteral("Reload")}},
        {"has no own code yet",
         [](auto&, auto& page) { page.SetUseSelfCode(true); },
         {QStringLiteral("Reload")}},
        {"takes none from the desk",
         [](auto& slot, auto&) { slot.Placed.OnlyCode = true; },
         {QStringLiteral("Reload")}},
        {"another market", [](auto& slot, auto&) { slot.Placed.Market = 5; }, {QStringLiteral("Reload")}},
        {"this market",
         [](auto& slot, auto&) { slot.Placed.Market = 82; },
         {QStringLiteral("SetCode 0101"), QStringLiteral("Reload")}},
    };
    for (const auto& [what, prepare, calls] : cases) {
        TFakePage page;
        TPageSlot slot;
        TPageSlot missing;
        slot.Component = &page;
        prepare(slot, page);
        DistributePageCode({&missing, &slot}, DeskCode);
        EXPECT_EQ(page.Calls, calls) << what;
    }
}

TEST(TCodeHandOutTest, ARefreshLoadsAnewWhatACodeAloneWouldNot) {
    TFakePage page;
    TPageSlot slot;
    slot.Component = &page;
    slot.ReloadOnCode = false;
    slot.ReloadOnRefresh = true;
    RefreshPageCode({&slot}, DeskCode);
    EXPECT_EQ(page.Calls, (QStringList{QStringLiteral("SetCode 0101"), QStringLiteral("Reload")}));
}

class TCodeSweepTest : public datacenter::TCodesTest {};

TEST_F(TCodeSweepTest, SubscribesTheWholeListWhenACodeIsNew) {
    TCodeSweep sweep(codes_);
    TFakePage page;
    page.Shown = {cu03_, unknown_, {}, cu03_};
    using TCodes = std::vector<TQuoteCode>;
    EXPECT_EQ(sweep.Sweep({&page}, {apple_}), (TCodes{cu03_, apple_}));
    EXPECT_FALSE(sweep.Sweep({&page}, {apple_}));
    page.Shown = {cu03_};
    EXPECT_FALSE(sweep.Sweep({&page}, {})) << "fewer codes are no reason to subscribe";
    page.Shown = {pear_};
    EXPECT_EQ(sweep.Sweep({&page}, {}), (TCodes{pear_}));
    sweep.Forget();
    EXPECT_EQ(sweep.Sweep({&page}, {}), (TCodes{pear_}));
}

TEST_F(TCodeSweepTest, SearchFindsCodesAndPagesBestFirst) {
    TCodeSearch search(codes_);
    search.SetPages({QStringLiteral("行情"), QStringLiteral("C线")});
    const auto find = [&](const char16_t* text) {
        QStringList names;
        for (const TSearchHit& hit : search.Find(QString::fromUtf16(text), 10))
            names.append(hit.Code.IsEmpty() ? hit.Name : hit.Code.Code);
        return names.join(u' ').toStdString();
    };
    EXPECT_EQ(find(u"cu0"), "cu03 cu04");
    EXPECT_EQ(find(u"01"), "0101 0201");
    EXPECT_EQ(find(u"0201"), "0201");
    EXPECT_EQ(find(u"名c"), "cu03 cu04");
    EXPECT_EQ(find(u"mcu04"), "cu04") << "initials of the name";
    EXPECT_EQ(find(u"hq"), "行情");
    EXPECT_EQ(find(u"c"), "cu03 cu04 C线");
    EXPECT_EQ(find(u" "), "");
}

class TBadPage : public TFakePage {
public:
    void OnRealHQ(const datacenter::TDailyHQ&) override { throw std::runtime_error("page fault"); }
};

class TClosingPage : public TFakePage {
public:
    void OnRealHQ(const datacenter::TDailyHQ& change) override {
        TFakePage::OnRealHQ(change);
        delete std::exchange(Victim, nullptr);
        if (Added != nullptr) List->Add(std::exchange(Added, nullptr));
    }
    QObject* Victim = nullptr;
    QObject* Added = nullptr;
    TComponentList* List = nullptr;
};

TEST(TComponentListTest, OnePageNeitherStopsNorBreaksTheOthers) {
    TComponentList list;
    TFakePage first, late;
    auto* second = new TFakePage;
    TBadPage bad;
    TClosingPage closing;
    closing.Victim = second;
    closing.Added = &late;
    closing.List = &list;
    for (QObject* page : std::initializer_list<QObject*>{&first, second, &bad, &closing})
        list.Add(page);

    list.OnRealHQ({});
    EXPECT_EQ(closing.Changes.size(), 1u);
    EXPECT_EQ(first.Changes.size(), 1u);
    EXPECT_EQ(late.Changes.size(), 0u);
    EXPECT_EQ(list.GetComponents(), (QList<QObject*>{&first, &bad, &closing, &late}));
    list.OnRealHQ({});
    EXPECT_EQ(late.Changes.size(), 1u);
}

TEST(TComponentListTest, NewsAndIndirectDeliveryGoOutAsNotifications) {
    TComponentList list;
    TFakePage page;
    list.Add(&page);
    datacenter::THisEventParam news;
    news.Id.Kind = datacenter::EPeriodKind::News;
    list.OnHisData(news);
    EXPECT_EQ(page.Notifications, QList<int>{pages::NC_HISDATA});

    page.Notifications.clear();
    list.SetDirectDelivery(false);
    list.OnRealHQ({});
    list.OnQuotesUpdated();
    list.OnHisData(news);
    EXPECT_EQ(page.Notifications,
              (QList<int>{pages::NC_REALTIME, pages::NC_QUOTES_UPDATED, pages::NC_HISDATA}));
    EXPECT_TRUE(page.Changes.empty());
}

}  // namespace
