#include <QDateTime>

#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "quotetable/export/GridExport.h"
#include "quotetable/export/GridTable.h"
#include "quotetable/export/XmlNames.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

bool IsInGb2312(QChar character) {
    if (character.unicode() < 0x80) return true;
    if (!platform::IsInGbk(character.unicode())) return false;
    const QByteArray bytes = platform::ToGbk(character);
    const auto lead = quint8(bytes[0]);
    return bytes.size() == 2 && quint8(bytes[1]) >= 0xA1 &&
           ((lead >= 0xA1 && lead <= 0xA9) || (lead >= 0xB0 && lead <= 0xF7));
}

bool IsNameStart(QChar c) {
    const bool isLetter = (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z') || c == u'_';
    return isLetter || (c >= QChar(0x4E00) && c <= QChar(0x9FA5) && IsInGb2312(c));
}

bool IsNameCharacter(QChar c) {
    return IsNameStart(c) || (c >= u'0' && c <= u'9') || c == u'-' || c == u'.';
}

}  // namespace

QString XmlElementName(const QString& caption) {
    QString name = caption;
    for (QChar& character : name)
        if (!IsNameCharacter(character)) character = u'_';
    return name.isEmpty() || !IsNameStart(name[0]) ? u'_' + name : name;
}

QString XmlText(const QString& text) {
    QString result;
    for (const char32_t character : text.toUcs4()) {
        const bool isShort = character < 0x10000;
        if (character == U'&')
            result += QStringLiteral("&amp;");
        else if (character == U'<')
            result += QStringLiteral("&lt;");
        else if (character == U'"')
            result += QStringLiteral("&quot;");
        else if (isShort && IsInGb2312(QChar(char16_t(character))))
            result += QChar(char16_t(character));
        else
            result += QStringLiteral("&#%1;").arg(uint(character));
    }
    return result;
}

QByteArray ExportPriceGridToXml(const TPriceGrid& grid, EExportRows rows) {
    const TGridTable table(grid, rows);
    const TMarketInfo* market = grid.GetMarket();
    const std::vector<QString> captions =
        grid.Model().Titles.GetMarketTitleNames(market ? market->Id : CommonSector, grid.Model().Data());
    QString fields;
    QStringList names;
    for (int position = 0; position < grid.ColCount(); ++position) {
        const int column = grid.ColumnIdAt(position);
        const QString caption = XmlText(captions[size_t(column)]);
        fields += FormatPriceText(cXMLDataSetColumnSet, column, caption, caption);
        names += XmlElementName(captions[size_t(column)]);
    }
    QString records;
    for (const QStringList& row : table.Rows) {
        QString values;
        for (int position = 0; position < row.size(); ++position)
            values += QStringLiteral("    <%1>%2</%1>\r\n").arg(names[position], XmlText(row[position]));
        records += FormatPriceText(CXMLDataRow, values);
    }
    const QString now = foundation::BeijingTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"));
    return platform::ToGbk(
        QStringLiteral("<?xml version=\"1.0\" encoding=\"GB2312\" ?>\r\n"
                       "<?xml-stylesheet href=\"Export.Default.xsl\" type=\"text/xsl\" ?>\r\n") +
        FormatPriceText(cXMLData, now, XmlText(table.Caption),
                        FormatPriceText(cXMLDataSet, int(names.size()), fields), records));
}

QByteArray XmlStyle() {
    return platform::ToGbk(QStringLiteral(R"(<?xml version="1.0" encoding="GB2312"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="html" encoding="GB2312"/>
  <xsl:template match="/">
    <html>
      <head>
        <meta http-equiv="Content-Type" content="text/html; charset=GB2312"/>
        <title>通用查询结果</title>
        <link rel="stylesheet" type="text/css" href="style.css"/>
      </head>
      <body>
        <p align="center"><xsl:value-of select="/数据集/标题"/></p>
        <hr/>
        <table border="0" cellpadding="0" cellspacing="2">
          <tr height="25">
            <xsl:for-each select="/数据集/定义/*">
              <td align="center"><xsl:value-of select="@抬头"/></td>
            </xsl:for-each>
          </tr>
          <xsl:for-each select="/数据集/纪录">
            <tr height="25">
              <xsl:for-each select="*">
                <td align="center"><xsl:value-of select="."/></td>
              </xsl:for-each>
            </tr>
          </xsl:for-each>
        </table>
      </body>
    </html>
  </xsl:template>
</xsl:stylesheet>
)"));
}

}  // namespace quotetable
