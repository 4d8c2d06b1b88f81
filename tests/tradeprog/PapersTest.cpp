#include <gtest/gtest.h>

#include <QFontInfo>
#include <QTextBlock>
#include <QTextDocument>

#include <zlib.h>

#include "platform/Gbk.h"
#include "tradeprog/papers/BillText.h"
#include "tradeprog/papers/LunarDate.h"

namespace tradeprog::papers {
namespace {

TEST(LunarDateTest, DaysOfTheCalendar) {
    const struct {
        QDate Date;
        const char* Text;
    } cases[] = {
        {{1990, 1, 27}, "农历一九九零年正月初一"},     {{2017, 8, 1}, "农历二零一七年六月(闰)初十"},
        {{2018, 11, 8}, "农历二零一八年十月初一"},     {{2020, 5, 23}, "农历二零二零年四月(闰)初一"},
        {{2024, 2, 10}, "农历二零二四年正月初一"},     {{2033, 12, 22}, "农历二零三三年十一月(闰)初一"},
        {{2051, 2, 10}, "农历二零五零年十二月二十九"},
    };
    for (const auto& one : cases) {
        const std::optional<TLunarDate> lunar = ToLunarDate(one.Date);
        ASSERT_TRUE(lunar);
        EXPECT_EQ(LunarDateText(*lunar), QString::fromUtf8(one.Text));
    }
    EXPECT_FALSE(ToLunarDate({1990, 1, 26}));
    EXPECT_FALSE(ToLunarDate({2051, 2, 11}));
}

QByteArray Gzip(const QByteArray& text) {
    QByteArray packed(text.size() + 100, '\0');
    z_stream stream{};
    deflateInit2(&stream, 6, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.truncate(qsizetype(stream.total_out));
    deflateEnd(&stream);
    return packed;
}

TEST(BillTextTest, BillsAreUnpacked) {
    const QByteArray bill = platform::ToGbk(QStringLiteral("查询账单成功帐单"));
    const QByteArray text = platform::ToGbk(QStringLiteral("帐单"));
    EXPECT_EQ(UnpackBill(bill, false), text);
    EXPECT_EQ(UnpackBill(Gzip(bill), true), text);
    EXPECT_EQ(UnpackBill(Gzip(bill), false), Gzip(bill));
    EXPECT_EQ(UnpackBill({}, true), QByteArray());
    QByteArray damaged = Gzip(bill);
    damaged[damaged.size() - 6] = char(~damaged[damaged.size() - 6]);
    EXPECT_FALSE(UnpackBill(damaged, true));
    EXPECT_FALSE(UnpackBill(Gzip(QByteArray(65 * 1024 * 1024, ' ')), true));  // too large when unpacked
}

TEST(BillTextTest, ASingleLineIsNoBill) {
    for (const char* bill : {"", "a\r\nb", "{\\rtf1 a}"})
        EXPECT_FALSE(IsMessage(bill)) << bill;
    EXPECT_TRUE(IsMessage(platform::ToGbk(QStringLiteral("系统忙，请稍候再试\r\n"))));
}

TEST(BillTextTest, RichTextKeepsItsForm) {
    QTextDocument document;
    ShowBill(
        "{\\rtf1\\ansi{\\fonttbl{\\f0 SimSun;}}{\\colortbl;\\red255\\green0\\blue0;}"
        "\\b\\fs32\\'d5\\'ca\\'b5\\'a5\\b0\\fs18\\par a\\tab\\cf1 b\\u24080?\\{\\}}",
        document);
    EXPECT_EQ(
        document.toPlainText(),
        QStringLiteral("帐单\na\tb帐{}").replace(QStringLiteral("b帐"), QStringLiteral("b") + QChar(24080)));
    const QTextCharFormat title = document.firstBlock().begin().fragment().charFormat();
    EXPECT_EQ(title.fontWeight(), QFont::Bold);
    EXPECT_EQ(title.fontPointSize(), 16);
    ShowBill("{\\rtf1 \\", document);  // cut off
    ShowBill("plain", document);
    EXPECT_EQ(document.toPlainText(), QStringLiteral("plain"));
}

}  // namespace
}  // namespace tradeprog::papers
