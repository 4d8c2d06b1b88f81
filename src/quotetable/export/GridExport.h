#pragma once

#include <QString>

namespace quotetable {

class TPriceGrid;

/// Exports what a grid shows. The extension of the file sets the format: ".XML", ".HTML" or ".HTM"; any other
/// means text. Returns false with a message for the user if that fails.
bool ExportPriceGrid(const TPriceGrid& grid, const QString& file, QString* error = nullptr);

/// The single formats, as GBK bytes.
QByteArray ExportPriceGridToText(const TPriceGrid& grid, QChar separator, bool withTitles);
QByteArray ExportPriceGridToHtml(const TPriceGrid& grid);
QByteArray ExportPriceGridToXml(const TPriceGrid& grid);

}  // namespace quotetable
