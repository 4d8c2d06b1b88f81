#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "platform/UserRegistry.h"
#include "quotetable/export/GridExport.h"
#include "quotetable/export/GridTable.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

constexpr int NarrowGrid = 10;  // a table with fewer columns fills the width of the page

/// The parts of a page. Users can change them in the registry (UserRegistry.h).
struct TExportHtmlTemplate {
    QString Name = QStringLiteral("Default");
    QString Template = QStringLiteral(
        "<HTML>\r\n"
        "<HEAD>\r\n"
        "<META HTTP-equiv=\"Content-Type\" CONTENT=\"text/HTML; charset=gb2312\">\r\n"
        "<TITLE><#Title></TITLE></HEAD>\r\n"
        "<BODY BGCOLOR=\"#FFFFFF\">\r\n"
        "<P ALIGN = CENTER> <#Title></P>\r\n"
        "<HR WIDTH = \"100%\">\r\n"
        "  <#ExportTable />\r\n"
        "</BODY>\r\n"
        "</HTML>");
    QString IsNeedCRLF = QStringLiteral("1");
    QString TableBegin = QStringLiteral("<TABLE border=\"0\" cellspacing=\"0\" %s>");
    QString HeadBegin = QStringLiteral("<TR BGCOLOR=\"%s\">");
    QString Header = QStringLiteral("<TD style=\"color:%s\" %s>%s</TD>");
    QString HeaderEnd = QStringLiteral("</TR>");
    QString TrBegin = QStringLiteral("<TR>");
    QString TdFormat = QStringLiteral("<TD style=\"color:%s\" BGCOLOR=\"%s\">%s</TD>");
    QString TrEnd = QStringLiteral("</TR>");
    QString TableEnd = QStringLiteral("</TABLE>");
};

constexpr std::pair<const char*, QString TExportHtmlTemplate::*> TemplateFields[]{
    {"Name", &TExportHtmlTemplate::Name},
    {"Template", &TExportHtmlTemplate::Template},
    {"IsNeedCRLF", &TExportHtmlTemplate::IsNeedCRLF},
    {"TableBegin", &TExportHtmlTemplate::TableBegin},
    {"HeadBegin", &TExportHtmlTemplate::HeadBegin},
    {"Header", &TExportHtmlTemplate::Header},
    {"HeaderEnd", &TExportHtmlTemplate::HeaderEnd},
    {"TrBegin", &TExportHtmlTemplate::TrBegin},
    {"TdFormat", &TExportHtmlTemplate::TdFormat},
    {"TrEnd", &TExportHtmlTemplate::TrEnd},
    {"TableEnd", &TExportHtmlTemplate::TableEnd},
};

TExportHtmlTemplate LoadTemplate() {
    const QString key = PriceText(cExportDataToHtmlSet) + QStringLiteral("Default");
    // A value in the registry has one line, so line ends are replaced.
    const QString lineEnd = QStringLiteral("\r\n");
    const QString mark = QStringLiteral("\\r\\n");
    TExportHtmlTemplate html;
    const bool isNew = platform::ReadRegistry(key, QStringLiteral("Name")).isEmpty();
    for (const auto& [name, field] : TemplateFields) {
        const QString id = QString::fromLatin1(name);
        QString& value = html.*field;
        if (isNew)
            platform::WriteRegistry(key, id, QString(value).replace(lineEnd, mark));
        else
            value = platform::ReadRegistry(key, id, value).replace(mark, lineEnd);
    }
    return html;
}

QString HtmlColor(const QColor& color) {
    return color.name().toUpper();
}

QString BuildTable(const TPriceGrid& grid, const TGridTable& table, const TExportHtmlTemplate& html) {
    const int columns = int(table.Titles.size());
    const bool isNarrow = columns < NarrowGrid;
    double total = 0;
    for (int position = 0; position < columns; ++position)
        total += table.Width(position, 0);
    const QString fixedColor = HtmlColor(grid.FixedColor());
    const QString titleColor = HtmlColor(grid.DisplayOptions().FixedFont.Color);

    QStringList parts{FormatText(html.TableBegin, {isNarrow ? QStringLiteral("width=\"100%\"") : QString()}),
                      FormatText(html.HeadBegin, {fixedColor})};
    for (int position = 0; position < columns; ++position) {
        const qint64 percent =
            total > 0 ? foundation::RoundHalfEven(table.Width(position, 0) / total * 100) : 0;
        const QString width = isNarrow ? QStringLiteral("width=\"%1%\"").arg(percent) : QString();
        parts += FormatText(html.Header, {titleColor, width, table.Titles[position].toHtmlEscaped()});
    }
    parts += html.HeaderEnd;
    int row = table.FirstRow;
    for (const QStringList& cells : table.Rows) {
        parts += html.TrBegin;
        for (int position = 0; position < columns; ++position) {
            const TPriceGrid::TCellColors colors = grid.GetCellColors(position, row);
            parts += FormatText(html.TdFormat, {HtmlColor(colors.Text), HtmlColor(colors.Back),
                                                cells[position].toHtmlEscaped()});
        }
        parts += html.TrEnd;
        ++row;
    }
    parts += html.TableEnd;
    return parts.join(html.IsNeedCRLF == u"0" ? QString() : QStringLiteral("\r\n"));
}

/// Replaces "<#Name>" and "<#Name />" by the text for this name in `answers`, or by nothing if there is none.
QString FillTags(const QString& page, const QHash<QString, QString>& answers) {
    QString filled;
    qsizetype at = 0;
    for (;;) {
        const qsizetype begin = page.indexOf(QLatin1String("<#"), at);
        const qsizetype end = begin < 0 ? -1 : page.indexOf(u'>', begin);
        if (end < 0) return filled + page.mid(at);
        filled += page.mid(at, begin - at);
        QString name = page.mid(begin + 2, end - begin - 2);
        filled += answers.value(name.remove(u'/').trimmed().toUpper());
        at = end + 1;
    }
}

}  // namespace

QByteArray ExportPriceGridToHtml(const TPriceGrid& grid, EExportRows rows) {
    const TExportHtmlTemplate html = LoadTemplate();
    const TGridTable table(grid, rows);
    return platform::ToGbk(
        FillTags(html.Template, {{QStringLiteral("TITLE"), table.Caption.toHtmlEscaped()},
                                 {QStringLiteral("EXPORTTABLE"), BuildTable(grid, table, html)}}));
}

}  // namespace quotetable
