#include "quotetable/model/NoteBook.h"

#include "quotetable/files/UserFiles.h"
#include "quotetable/model/CodeLinks.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

using datacenter::TByteWriter;

class NoteBookTest : public TQuoteTableTest {
protected:
    NoteBookTest() {
        LoadCodes({{1, "cu03", QStringLiteral("沪铜")}, {1, "cu04"}, {18, "111000"}, {5, "600000"}});
        datacenter::TQuoteRecord& copper = Quote(1, "cu03");
        copper.PrevSettlement = 4100000;
        copper.Last = 4000000;
        units_.Load(platform::GetUserFolder() + QStringLiteral("CodePriceExt.XML"), data_);
    }
    /// Stores a note on cu04, and returns the text that its cell shows.
    QString Cell(const char* text, const TMemoUnits& units, bool marked = false) {
        const int index = book_.StoreNote(Code(1, "cu04"), 195, QString::fromUtf8(text), units, data_);
        return NoteCellText(book_, index, units_, data_, marked);
    }
    static QByteArray NoteFile(int version, int count, int recordSize) {
        TByteWriter writer;
        writer.U32(0x76543210).U32(0xFEDCBA97 + static_cast<quint32>(version)).I32(count);
        for (int i = 0; i < count; ++i) {
            TByteWriter note;
            for (int code = 0; code < 2; ++code) {
                WriteShortField(note, code == 0 ? QStringLiteral("cu04") : QString(), 17);
                note.U16(code == 0 ? 1 : 0xFFFF);
                WriteShortField(note, QStringLiteral("0"), 11);
                note.U8(0);
            }
            WriteShortField(note, QStringLiteral("备注"), 256);
            note.U16(0).I32(7).I32(196).I32(3).I32(1).I32(0).U8(1).U8(0).U8(1).U8(9);
            writer.Bytes(note.Result().first(recordSize));
        }
        return writer.Result();
    }

    const TDataFacade data_{Services()};
    TPriceUnitDB units_;
    TCodeMemoBook book_;
    const QString file_ = platform::GetUserFolder() + QStringLiteral("商品备注.dat");
};

TEST_F(NoteBookTest, ShowsTheLinkedPriceInItsUnits) {
    const TMemoUnits own;
    EXPECT_EQ(Cell("前 =[1,cu03] 后", own), QStringLiteral("前 40000.00▼1000.00 后"));
    EXPECT_EQ(Cell("前 =[1,cu03] 后", own, true), QStringLiteral("前 \x01"
                                                                 "40000.00▼1000.00\x01 后"));
    EXPECT_EQ(Cell("没有引用 ] [", own), QStringLiteral("没有引用 ] ["));
    EXPECT_EQ(Cell("=[1,gone]", own), QStringLiteral("=[1,gone]"));
    EXPECT_EQ(Cell("=[1,cu04]", own), QStringLiteral("----"));

    // 40000 yuan per ton are 26647 dollars per lot of 5 tons.
    TMemoUnits dollars{.Currency = 1, .Weight = 0, .ShowUnits = true, .ShowName = true};
    EXPECT_EQ(Cell("=[1,cu03]", dollars), QStringLiteral("沪铜: 26647.13▼666.18[美元/手]"));
    dollars.ShowPercent = true;
    dollars.ShowName = dollars.ShowUnits = false;
    EXPECT_EQ(Cell("=[1,cu03]", dollars), QStringLiteral("26647.13▼2.44%"))
        << "a percentage is not converted";
    units_.Enabled = false;
    dollars.ShowUnits = true;
    EXPECT_EQ(Cell("=[1,cu03]", dollars), QStringLiteral("40000.00▼2.44%[人民币/吨]"));
}

TEST_F(NoteBookTest, ASmallConvertedPriceHasMoreDecimals) {
    Quote(1, "cu03").PrevSettlement = 3070;
    Quote(1, "cu03").Last = 3100;
    const TMemoUnits dollars{.Currency = 1, .Weight = 1};
    EXPECT_EQ(Cell("=[1,cu03]", dollars), QStringLiteral("4.13▲0.04"));
    EXPECT_NEAR(NoteCellValue(book_, book_.FindNote(Code(1, "cu04"), 195), units_, data_).value(), 4.13,
                0.001);
    Quote(1, "cu03").PrevSettlement = 4'000'100;
    Quote(1, "cu03").Last = 4'000'000;
    EXPECT_EQ(Cell("=[1,cu03]", dollars), QStringLiteral("5329.43▼0.13"))
        << "a change has the decimals of its price";
}

TEST_F(NoteBookTest, UsesLiveRatesUnlessTheyAreFixed) {
    Quote(18, "111000").Last = 800;
    EXPECT_DOUBLE_EQ(units_.GetCurrencyRate(0, data_), 8);
    units_.UseFixedRates = true;
    EXPECT_DOUBLE_EQ(units_.GetCurrencyRate(0, data_), 7.5055);
}

TEST_F(NoteBookTest, FindsUnitsByTheirIds) {
    QString text = platform::FromGbk(TPriceUnitDB::DefaultFile());
    text.replace(QStringLiteral("人民币</Name><Id>0"), QStringLiteral("人民币</Name><Id>7"));
    text.replace(QStringLiteral("<Currency>0"), QStringLiteral("<Currency>7"));
    WriteFile("units.xml", text);
    ASSERT_TRUE(units_.Load(Path(QStringLiteral("units.xml")), data_));
    EXPECT_EQ(Cell("=[1,cu03]", {.Currency = 1, .Weight = 1}), QStringLiteral("5329.43▼133.24"));
}

TEST_F(NoteBookTest, PutsReferencesIntoTexts) {
    const datacenter::TQuoteCode code{1, QStringLiteral("cu03")};
    EXPECT_EQ(InsertCodeReference(QStringLiteral("铜价"), code), QStringLiteral("铜价=[1,cu03]"));
    EXPECT_EQ(InsertCodeReference(QStringLiteral("前=[5,x]后"), code), QStringLiteral("前=[1,cu03]后"));
    EXPECT_EQ(InsertCodeReference(QStringLiteral("前=后"), code), QStringLiteral("前=[1,cu03]后"));
    EXPECT_EQ(ParseCodeReference(QStringLiteral("前=[1,cu03]后"), data_).Code, code);
    for (const char* text : {"", "=[", "=[1,cu03", "=[x,cu03]", "]=[1cu03,", "=[1,]"})
        EXPECT_TRUE(ParseCodeReference(QString::fromUtf8(text), data_).IsEmpty()) << text;
}

TEST_F(NoteBookTest, KeepsIndexesWhileItIsSaved) {
    const int empty = book_.StoreNote(Code(1, "cu03"), 200, QString(), {}, data_);
    const int second = book_.StoreNote(Code(1, "cu04"), 200, QString(300, u'长'), {}, data_);
    ASSERT_TRUE(book_.Save(file_));
    EXPECT_EQ(book_.FindNote(Code(1, "cu03"), 200), empty);
    EXPECT_EQ(book_.FindNote(Code(1, "cu04"), 200), second);
    EXPECT_EQ(platform::ReadWholeFile(file_).size(), 12 + 344);

    TCodeMemoBook read;
    read.Load(file_, data_);
    ASSERT_EQ(read.GetNotes().size(), 1u);
    EXPECT_EQ(read.GetNotes()[0].Text, QString(127, u'长')) << "255 bytes, cut between characters";
}

TEST_F(NoteBookTest, ReadsEveryVersionAndKeepsDamagedFiles) {
    const int sizes[] = {320, 324, 344, 344};
    for (int version = 1; version <= 4; ++version) {
        SCOPED_TRACE(version);
        ASSERT_TRUE(platform::WriteFileSafely(file_, NoteFile(version, 3, sizes[version - 1])));
        book_.Load(file_, data_);
        ASSERT_EQ(book_.GetNotes().size(), 3u);
        const TCodeMemo& note = book_.GetNotes()[0];
        EXPECT_EQ(note.ColumnId, version < 3 ? 200 : 196);
        EXPECT_EQ(note.Units.Currency, version < 4 ? -1 : 1);
        EXPECT_EQ(note.Units.ShowPercent, version >= 3);
        EXPECT_EQ(note.Flag4, version < 3 ? 0 : 9);
    }
    const QByteArray damaged = NoteFile(2, 3, 324) + '\0';
    ASSERT_TRUE(platform::WriteFileSafely(file_, damaged));
    book_.Load(file_, data_);
    EXPECT_TRUE(book_.GetNotes().empty());
    EXPECT_FALSE(QFile::exists(file_));
    EXPECT_EQ(platform::ReadWholeFile(file_ + QStringLiteral(".bak")), damaged);
}

TEST_F(NoteBookTest, LinksCodesToSectors) {
    const QString file = platform::GetUserFolder() + QStringLiteral("商品关联.dat");
    TCodeLinkBook links;
    links.Set(Code(1, "cu03"), QStringLiteral("甲"), -1);
    links.Set(Code(1, "cu04"), QStringLiteral("甲"), -2);
    links.Set(Code(5, "600000"), QStringLiteral("丙"), -1);
    links.RenameSectorInLinks(QStringLiteral("甲"), -1, QStringLiteral("乙"), -1);
    links.RenameSectorInLinks(QStringLiteral("丙"), -1, QString(), -1);
    ASSERT_TRUE(links.Save(file));
    const QByteArray bytes = platform::ReadWholeFile(file);
    ASSERT_EQ(bytes.size(), 12 + 2 * 288);
    links.Load(file, data_);
    EXPECT_EQ(links.Find(Code(1, "cu03"))->SectorName, QStringLiteral("乙"));
    EXPECT_EQ(links.Find(Code(1, "cu04"))->SectorId, -2);

    // The older format has no sector id. It is written back in the new one.
    ASSERT_TRUE(platform::WriteFileSafely(file, bytes.first(12 + 284) + bytes.mid(12 + 288, 284)));
    links.Load(file, data_);
    EXPECT_EQ(links.Find(Code(1, "cu04"))->SectorId, -1);
    ASSERT_TRUE(links.Save(file));
    EXPECT_EQ(platform::ReadWholeFile(file).size(), 12 + 2 * 288);

    ASSERT_TRUE(platform::WriteFileSafely(file, bytes.first(100)));
    links.Load(file, data_);
    EXPECT_FALSE(links.Find(Code(1, "cu03")));
    EXPECT_TRUE(QFile::exists(file + QStringLiteral(".bak")));
}

TEST_F(NoteBookTest, ReplacesOutdatedUnitFilesOnly) {
    const QString file = Path(QStringLiteral("units.xml"));
    const QByteArray outdated = R"(<CodeInfo Version="2006"/>)";
    ASSERT_TRUE(platform::WriteFileSafely(file, outdated));
    EXPECT_TRUE(units_.Load(file, data_));
    EXPECT_TRUE(units_.FindPriceCodeUnit(Code(1, "cu03"), data_));
    EXPECT_EQ(platform::ReadWholeFile(file), TPriceUnitDB::DefaultFile());
    EXPECT_EQ(platform::ReadWholeFile(file + QStringLiteral(".bak")), outdated);

    const QByteArray incomplete = R"(<CodeInfo Version="20991231"><CurrencyUnitList/></CodeInfo>)";
    ASSERT_TRUE(platform::WriteFileSafely(file, incomplete));
    QString error;
    EXPECT_FALSE(units_.Load(file, data_, &error));
    EXPECT_TRUE(error.endsWith(QStringLiteral("没有找到商品换算信息"))) << error.toStdString();
    EXPECT_EQ(platform::ReadWholeFile(file), incomplete);
    EXPECT_TRUE(units_.Load(QStringLiteral("/proc/none/units.xml"), data_) ||
                units_.GetCurrencies().size() == 2)
        << "the built-in units count where nothing can be written";
}

}  // namespace
}  // namespace quotetable
