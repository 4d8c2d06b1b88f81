#include "quotetable/files/MarketFiles.h"

#include "quotetable/files/UserFiles.h"
#include "quotetable/model/Categories.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

using datacenter::TByteWriter;

/// Makes a file in the format of an older version of the program.
QByteArray OldMarketFile(int version, int id, const char* code, int modes = 1) {
    TByteWriter writer;
    writer.U8(static_cast<quint8>(0xDC + version)).Bytes("\x88\xCC\x77\xBB\x66\xAA\x55");
    WriteShortField(writer, QStringLiteral("旧名"), 256);
    writer.I32(id).U8(1);
    if (version == 1) {
        writer.U32(5);
    } else {
        QByteArray flags(256, '\0');
        flags[0] = flags[2] = 1;
        writer.Bytes(flags);
    }
    if (version == 5 && id < 0) writer.I32(1).U16(1).U8(3).U8(0);
    writer.I32(1).U16(1);
    WriteShortField(writer, QString::fromLatin1(code), 17);
    writer.U8(0);
    WriteShortField(writer, QStringLiteral("抬头"), 256);
    writer.I32(modes);
    for (int mode = 0; mode < modes; ++mode) {
        WriteShortField(writer, QStringLiteral("抬头"), 256);
        for (int column = 0; column < ColumnCount; ++column)
            writer.I32(column == 0 ? 0 : column == 9 ? 1 : -1).I32(column == 9 ? 77 : -1);
    }
    if (version >= 3) WriteShortField(writer, QStringLiteral("标题"), 256);
    return writer.Result();
}

TEST(MarketFiles, ReadsEveryVersion) {
    for (const int id : {CommonSector, 1}) {
        for (int version = 1; version <= 5; ++version) {
            SCOPED_TRACE(testing::Message() << "version " << version << ", id " << id);
            TMarketInfo market;
            const TMarketFileResult result = ReadMarketFile(OldMarketFile(version, id, "cu03"), {}, market);
            ASSERT_TRUE(result.Ok) << result.Error.toStdString();
            EXPECT_EQ(result.OlderVersion, version < (id < 0 ? 5 : 4));
            EXPECT_EQ(market.Name, version == 3 && id == 1 ? QStringLiteral("M1") : QStringLiteral("旧名"));
            EXPECT_EQ(market.SubMarketFlags, TSubMarketMask(5));
            EXPECT_EQ(market.SubMarkets.size(), version == 5 && id < 0 ? 1u : 0u);
            ASSERT_EQ(market.Codes.size(), 1u);
            EXPECT_EQ(market.Codes[0].Code, (datacenter::TQuoteCode{1, QStringLiteral("cu03")}));
            EXPECT_EQ(TitleLayoutToText(market.CurrentLayout()), QStringLiteral("0,9:77"));
            EXPECT_EQ(market.PanelTitle, version >= 3 ? QStringLiteral("标题") : QString());
        }
    }
}

TEST(MarketFiles, RefusesDamagedFiles) {
    const QByteArray good = OldMarketFile(5, CommonSector, "cu03");
    const auto isRead = [](const QByteArray& bytes) {
        TMarketInfo market;
        return ReadMarketFile(bytes, {}, market).Ok;
    };
    ASSERT_TRUE(isRead(good));
    // Replaces each count in the file with a number that is too large for its size.
    for (const int offset : {525, 533, 533 + 4 + 20 + 256}) {
        QByteArray bytes = good;
        bytes.replace(offset, 4, QByteArray::fromHex("ffffff7f"));
        EXPECT_FALSE(isRead(bytes)) << offset;
        bytes.replace(offset, 4, QByteArray::fromHex("ffffffff"));
        EXPECT_FALSE(isRead(bytes)) << offset;
    }
    for (int size = 0; size < good.size() - 256; size += 97)
        EXPECT_FALSE(isRead(good.first(size))) << size;

    TMarketInfo market;
    const QString error =
        ReadMarketFile(OldMarketFile(5, CommonSector, "cu03", 0), QStringLiteral("甲"), market).Error;
    EXPECT_EQ(error, QStringLiteral("板块文件[甲]缺少抬头信息"));
}

class MarketFilesWithCodes : public TQuoteTableTest {};

TEST_F(MarketFilesWithCodes, WritesTheCurrentForm) {
    LoadCodes({{1, "cu03"}, {1, "zn01", {}, 3}});
    const TDataFacade data(Services());
    const QByteArray old = OldMarketFile(5, CommonSector, "cu03");
    TMarketInfo sector;
    ASSERT_TRUE(ReadMarketFile(old, {}, sector).Ok);
    EXPECT_EQ(WriteMarketFile(sector).toHex(), old.toHex());
    sector.Id = 1;
    const QByteArray market = WriteMarketFile(sector);
    EXPECT_EQ(market.first(4).toHex(), "e088cc77");
    EXPECT_EQ(market.size(), 525 + 4 + 256 + 4 + 1864 + 256) << "neither sub-markets nor codes";
}

TEST_F(MarketFilesWithCodes, KeepsCategoriesOverAFile) {
    LoadCodes({{1, "a"}, {1, "b"}, {1, "c", {}, 3}});
    const TDataFacade data(Services());
    TMarketInfo market;
    market.Id = 1;
    RefreshMarketCodes(market, data);
    ASSERT_TRUE(BuildSubMarketCategories(market, data));
    market.Types.Grouped = true;
    market.Types.TitleModes.push_back({QStringLiteral("甲"), *TextToTitleLayout(QStringLiteral("0,9"))});
    const QByteArray bytes = WriteMarketTypeFile(market);
    TMarketTypeInfo types;
    ASSERT_TRUE(ReadMarketTypeFile(bytes, {}, types).Ok);
    EXPECT_TRUE(types.Grouped);
    ASSERT_EQ(types.RootMarkets.size(), 2u);
    EXPECT_EQ(types.RootMarkets[1].First, 2);
    EXPECT_EQ(Texts(types.Codes), "a b c");
    EXPECT_FALSE(ReadMarketTypeFile(bytes.first(bytes.size() / 2), {}, types).Ok);
    EXPECT_FALSE(ReadMarketTypeFile(OldMarketFile(4, 1, "a"), {}, types).Ok);
}

TEST(MarketFiles, KnowsNamesThatCantBeFiles) {
    for (const char* name : {"", " ", "a=b", "a,b", "$", "a/b", "a\\b", "a:b", "*", "?", "\"", "<", ">", "|",
                             ".", "..", "a\tb", " a", "😀"})
        EXPECT_FALSE(IsValidSectorName(QString::fromUtf8(name))) << name;
    EXPECT_FALSE(IsValidSectorName(QString(100, u'板')));
    for (const char* name : {"自选", "新板块0", "a.b", "...x"})
        EXPECT_TRUE(IsValidSectorName(QString::fromUtf8(name))) << name;
}

}  // namespace
}  // namespace quotetable
