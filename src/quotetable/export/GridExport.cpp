#include "quotetable/export/GridExport.h"

#include <QFileInfo>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/UserRegistry.h"
#include "quotetable/export/GridTable.h"
#include "quotetable/export/XmlNames.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

EExportRows GetExportRows() {
    const QString key = PriceText(cExportDataRegRoot);
    const QString name = PriceText(cIsExportOnlyCurrentPageData);
    const QString value = platform::ReadRegistry(key, name);
    if (value.isEmpty()) platform::WriteRegistry(key, name, QStringLiteral("1"));
    return value == u"0" ? EExportRows::All : EExportRows::Visible;
}

QByteArray ExportPriceGridToText(const TPriceGrid& grid, EExportRows rows, QChar separator, bool withTitles) {
    const TGridTable table(grid, rows);
    const QString lineEnd = QStringLiteral("\r\n");
    std::vector<int> widths;
    for (int position = 0; position < table.Titles.size(); ++position)
        widths.push_back(table.Width(position, 1));
    QString text = table.Caption + lineEnd + lineEnd;
    const auto write = [&](const QStringList& cells) {
        for (int position = 0; position < cells.size(); ++position) {
            const QString& cell = cells[position];
            text += cell + QString(widths[size_t(position)] - platform::GbkLength(cell), u' ');
            text += position + 1 < cells.size() ? QString(separator) : lineEnd;
        }
    };
    if (withTitles) write(table.Titles);
    for (const QStringList& row : table.Rows)
        write(row);
    return platform::ToGbk(text);
}

bool ExportPriceGrid(const TPriceGrid& grid, EExportRows rows, const QString& file, QString* error) {
    const QString ending = QFileInfo(file).suffix().toUpper();
    if (ending == u"XML") {
        const QString style = QFileInfo(file).absolutePath() + u'/' + XmlStyleName;
        return (QFileInfo::exists(style) || platform::WriteFileSafely(style, XmlStyle(), error)) &&
               platform::WriteFileSafely(file, ExportPriceGridToXml(grid, rows), error);
    }
    return platform::WriteFileSafely(file,
                                     ending == u"HTML" || ending == u"HTM"
                                         ? ExportPriceGridToHtml(grid, rows)
                                         : ExportPriceGridToText(grid, rows, u' ', true),
                                     error);
}

}  // namespace quotetable
