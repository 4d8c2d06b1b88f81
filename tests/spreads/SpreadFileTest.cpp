#include "SpreadFixture.h"

#include "spreads/SpreadRules.h"

using namespace spreads;

namespace {

class SpreadFileTest : public TSpreadTest {};

const QString File = QStringLiteral("User/TL.XML");

}  // namespace

TEST_F(SpreadFileTest, KeepsWhatTheUserTyped) {
    // A name with "=", characters that have to be escaped, and several formulas.
    TTLItem item = Item(QStringLiteral("苹果=铜 <1>"), {{9, QStringLiteral("A6 - B6*100%")},
                                                        {14, QStringLiteral("(A9+B9)/2 {买价}")},
                                                        {6, QStringLiteral("A3")}});
    item.Memo = QStringLiteral("第一行\n\"第二行\"");
    item.HasOwnDecimals = true;
    Store(item);
    Store(Item(QStringLiteral("other"), {{9, QStringLiteral("A6")}}));

    const TTLItem old = item;
    item.Members.pop_back();
    item.Name = QStringLiteral("renamed");
    Store(item, &old);
    const TSpreadFile file = LoadSpreadFile();
    ASSERT_EQ(file.Items.size(), 2u);
    EXPECT_EQ(file.Items[0].Name, item.Name);
    EXPECT_EQ(file.Items[0].Memo, item.Memo);
    EXPECT_EQ(file.Items[0].Formulas, item.Formulas);
    EXPECT_EQ(file.Items[0].Members.size(), 2u);
    EXPECT_TRUE(file.Items[0].HasOwnDecimals);

    QString error;
    ASSERT_TRUE(RemoveSpread(item, &error));
    EXPECT_EQ(LoadSpreadFile().Items.size(), 1u);
    // XML reserves this name, and the file would become unreadable.
    EXPECT_FALSE(StoreSpread(
        {}, Item(QStringLiteral("http://www.w3.org/2000/xmlns/"), {}), [](int) { return QString(); },
        &error));
    EXPECT_EQ(LoadSpreadFile().Items.size(), 1u);
}

TEST_F(SpreadFileTest, OfTwoWithOneNameTheChosenOneChanges) {
    const QString name = QStringLiteral("twin");
    for (const char* formula : {"A6", "B6"})
        Store(Item(name, {{9, QString::fromLatin1(formula)}}));
    const TTLItem second = LoadSpreadFile().Items.at(1);
    TTLItem renamed = second;
    renamed.Name = QStringLiteral("renamed");
    Store(renamed, &second);
    const std::vector<TTLItem> items = LoadSpreadFile().Items;
    EXPECT_EQ(items.at(0).Name, name);
    EXPECT_EQ(items.at(1).Name, renamed.Name);

    Store(second);
    QString error;
    ASSERT_TRUE(RemoveSpread(second, &error));
    ASSERT_EQ(LoadSpreadFile().Items.size(), 2u);
    EXPECT_EQ(LoadSpreadFile().Items[0].Formulas.at(9), QStringLiteral("A6"));
}

TEST_F(SpreadFileTest, ReadsTheFilesOfEarlierInstallations) {
    WriteFile(
        File,
        platform::ToGbk(QStringLiteral(
            "<?xml version=\"1.0\" encoding=\"GB2312\" ?> \n<root><TLItem xmlns=\"价差\" memo=\"\" dot=\"1\" "
            "hasDot=\"false\" MarketName=\"套利\"><Maincode xmlns=\"\" code=\"1|cu03\"/><PZParam name=\"a\" "
            "code=\"1|cu03\"/><GSParams 最新价=\"9=a6%2b+1%%\"/></TLItem><TLItem xmlns=\"x\"/></root> \n")));
    const TSpreadFile file = LoadSpreadFile();
    ASSERT_EQ(file.Items.size(), 2u);
    EXPECT_EQ(file.Items[0].Name, QStringLiteral("价差"));
    EXPECT_EQ(file.Items[0].Members[0].Letter, u'A');
    EXPECT_EQ(file.Items[0].Formulas.at(9), QStringLiteral("a6+ 1%"));
    EXPECT_FALSE(file.Items[1].Problem.isEmpty()) << "no decimals";
    // These codes must never change, since the files with the user's sectors contain them.
    EXPECT_EQ(SpreadTradingCode(QStringLiteral("123456789")), QStringLiteral("CBF43926"));
    EXPECT_EQ(SpreadCode(QStringLiteral("123456789")).Code, QStringLiteral("TLCB"));
}

TEST_F(SpreadFileTest, ADamagedFileIsLeftAlone) {
    for (const QByteArray& bytes : {QByteArray("<root><TLItem"), QByteArray()}) {
        WriteFile(File, "x");
        WriteFile(File, bytes);
        EXPECT_FALSE(LoadSpreadFile().Damage.isEmpty());
        QString error;
        EXPECT_FALSE(StoreSpread(
            {}, Item(QStringLiteral("new"), {}), [](int) { return QString(); }, &error));
        EXPECT_FALSE(error.isEmpty());
        EXPECT_EQ(platform::ReadWholeFile(platform::AppPath(File)), bytes);
        // Without any code in the market, the sectors keep theirs. With a single one, they would drop those
        // of all other spreads.
        OpenBook();
        EXPECT_EQ(Services().Codes.GetMarketCodeCount(88), 0);
        book_.reset();
    }
}

TEST_F(SpreadFileTest, MembersStandInTheRowsOfTheirLetters) {
    const auto rows = MakeMemberRows({{u'T', A}, {u'F', B}, {u'A', Night}});
    ASSERT_EQ(rows.size(), 8u);
    QString letters;
    for (const TSpreadMember& row : rows)
        letters += row.Letter;
    EXPECT_EQ(letters, QStringLiteral("ABCDETXF"));
    EXPECT_EQ(rows[0].Code, Night);
    EXPECT_EQ(rows[5].Code, A);
    EXPECT_EQ(rows[7].Code, B);
}

TEST_F(SpreadFileTest, MainContractAndDecimalsComeFromKnownMembers) {
    TTLItem item = Item(QStringLiteral("x"), {});
    item.Members = {{u'A', Night}, {u'B', B}, {u'C', {1, QStringLiteral("gone")}}};
    TakeFromMembers(item, Services().Codes);
    EXPECT_EQ(item.MainCode, Night);  // its first session begins in the evening before
    EXPECT_EQ(item.Decimals, 2);
    item.HasOwnDecimals = true;
    item.Decimals = 4;
    item.Members = {{u'B', B}, {u'A', A}};
    TakeFromMembers(item, Services().Codes);
    EXPECT_EQ(item.MainCode, A);  // if two sessions begin at the same time, the later contract counts
    EXPECT_EQ(item.Decimals, 4);
}
