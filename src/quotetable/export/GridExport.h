#pragma once

#include <QString>

namespace quotetable {

class TPriceGrid;

enum class EExportRows { Visible, All };
/// The rows that the user has chosen in the registry (UserRegistry.h), at first the visible ones.
EExportRows GetExportRows();

/// Exports what a grid shows. The extension of the file sets the format: ".XML", ".HTML" or ".HTM"; any other
/// means text. Returns false with a message for the user if that fails.
bool ExportPriceGrid(const TPriceGrid& grid, EExportRows rows, const QString& file, QString* error = nullptr);

/// The single formats, as GBK bytes.
QByteArray ExportPriceGridToText(const TPriceGrid& grid, EExportRows rows, QChar separator, bool withTitles);
QByteArray ExportPriceGridToHtml(const TPriceGrid& grid, EExportRows rows);
QByteArray ExportPriceGridToXml(const TPriceGrid& grid, EExportRows rows);

}  // namespace quotetable
