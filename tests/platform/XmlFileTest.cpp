#include "platform/XmlFile.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace platform;

namespace {

QString Attribute(const QByteArray& bytes) {
    return ParseXml(bytes).Document.documentElement().attribute(QStringLiteral("v"));
}

}  // namespace

TEST(XmlFile, TheDeclarationDecidesHowBytesAreRead) {
    const QString text = QStringLiteral("镕果");
    const QByteArray element = "<r v=\"";
    const QByteArray gbk = element + ToGbk(text) + "\"/>";
    const QByteArray utf8 = element + text.toUtf8() + "\"/>";
    EXPECT_EQ(Attribute("<?xml version=\"1.0\" encoding=\"GB2312\"?>" + gbk), text);
    EXPECT_EQ(Attribute("<?xml version='1.0' encoding='gbk' ?>\r\n" + gbk), text);
    EXPECT_EQ(Attribute(gbk), text);
    EXPECT_EQ(Attribute("<?xml version=\"1.0\" encoding=\"utf-8\"?>" + utf8), text);
    EXPECT_EQ(Attribute("\xEF\xBB\xBF" + utf8), text);
}

TEST(XmlFile, WrittenFilesComeBackWhole) {
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("Root"));
    document.appendChild(root);
    const QString awkward = QStringLiteral("果 & <品> \"q\" \U0001F34E é\r\n\t|") + QChar(1);
    root.setAttribute(QStringLiteral("v"), awkward);
    root.setAttribute(QStringLiteral("n") + QChar(QChar::ReplacementCharacter),
                      1);  // the character that a damaged byte is read as
    QDomElement line = document.createElementNS(QStringLiteral("均价 线"), QStringLiteral("SubItem"));
    line.setAttribute(QStringLiteral("Visble"), QStringLiteral("-1"));
    root.appendChild(line);
    QDomElement text = document.createElement(QStringLiteral("Code"));
    text.appendChild(document.createTextNode(QStringLiteral("a:=&lt;1;\r\n b;")));
    root.appendChild(text);

    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.xml"));
    ASSERT_TRUE(SaveXmlFile(path, document));
    const QByteArray bytes = ReadWholeFile(path);
    EXPECT_TRUE(bytes.startsWith("<?xml version=\"1.0\" encoding=\"GB2312\"?>\n<Root")) << bytes.constData();
    EXPECT_TRUE(bytes.contains("\xB9\xFB"));

    const TXmlLoadResult loaded = LoadXmlFile(path);
    ASSERT_EQ(loaded.State, EXmlLoad::Loaded) << qPrintable(loaded.Error);
    const QDomElement again = loaded.Document.documentElement();
    EXPECT_EQ(again.attribute(QStringLiteral("v")),
              awkward.chopped(1));  // without the control character, which XML files can't contain
    EXPECT_EQ(again.firstChildElement(QStringLiteral("SubItem")).namespaceURI(), QStringLiteral("均价 线"));
    EXPECT_EQ(again.firstChildElement(QStringLiteral("Code")).text(), QStringLiteral("a:=&lt;1;\r\n b;"));
    EXPECT_EQ(XmlToBytes(loaded.Document), bytes);
}

TEST(XmlFile, AttributesStandInTheOrderOfTheirNames) {
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("r"));
    document.appendChild(root);
    for (const char* name : {"Split", "Align", "Size", "Code", "Market", "Block"})
        root.setAttribute(QString::fromLatin1(name), 1);
    EXPECT_TRUE(XmlToBytes(document).contains(
        "<r Align=\"1\" Block=\"1\" Code=\"1\" Market=\"1\" Size=\"1\" Split=\"1\"/>"));
}

TEST(XmlFile, AFileKeepsItsUtf8Declaration) {
    const QByteArray bytes =
        QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<r v=\"é果\"/>\n").toUtf8();
    EXPECT_EQ(XmlToBytes(ParseXml(bytes).Document), bytes);
}

TEST(XmlFile, TellsMissingFromDamaged) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.xml"));
    EXPECT_EQ(LoadXmlFile(path).State, EXmlLoad::Missing);
    WriteFileSafely(path, {});
    EXPECT_EQ(LoadXmlFile(path).State, EXmlLoad::Missing);
    for (const QByteArray& content : {QByteArray("<a>\n<b>"), QByteArray("<a/><b/>"),
                                      QByteArray("<a>").repeated(100000), QByteArray("<?xml")}) {
        WriteFileSafely(path, content);
        const TXmlLoadResult result = LoadXmlFile(path);
        EXPECT_EQ(result.State, EXmlLoad::Damaged);
        EXPECT_TRUE(result.Error.contains(path));
        EXPECT_TRUE(result.Document.documentElement().isNull());
    }
}

TEST(XmlFile, ReadsFlagsAndNumbers) {
    const QDomElement element =
        ParseXml("<a t='true' f='FALSE' n=' 12 ' x='1x'/>").Document.documentElement();
    EXPECT_TRUE(XmlBool(element, QStringLiteral("t")));
    EXPECT_FALSE(XmlBool(element, QStringLiteral("f"), true));
    EXPECT_TRUE(XmlBool(element, QStringLiteral("x"), true));
    EXPECT_EQ(XmlInt(element, QStringLiteral("n")), 12);
    EXPECT_EQ(XmlInt(element, QStringLiteral("x"), -1), -1);
}
