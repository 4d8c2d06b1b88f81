#pragma once

#include <QString>

namespace quotetable {

class TPriceGrid;

/// Writes what a grid shows to a file in the format that its ending names: ".XML", ".HTML" or ".HTM", text
/// for every other one. False with a sentence for the user when that failed.
bool ExportPriceGrid(const TPriceGrid& grid, const QString& file, QString* error = nullptr);

/// The formats one by one, as GBK bytes.
QByteArray ExportPriceGridToText(const TPriceGrid& grid, QChar separator, bool withTitles);
QByteArray ExportPriceGridToHtml(const TPriceGrid& grid);
QByteArray ExportPriceGridToXml(const TPriceGrid& grid);

}  // namespace quotetable
