#pragma once

#include <QDomElement>

#include <optional>

#include "controls/grid/GridDisplayOptions.h"
#include "controls/tabs/TabSet.h"
#include "platform/IniFile.h"
#include "quotetable/model/TitleLayout.h"

/// Reads and writes the display settings of quote tables: the shared defaults in 商品报价配置.ini, and
/// elements of XML files.
namespace quotetable {

/// The display options that all grids have, and those of quote tables only.
struct TGridSettings {
    controls::TGridDisplayOptions Display;
    QString TimeZone;  // "北京时间" or "当地时间"
    bool CodeLinkVisible = false;
    bool isDefaultFont = true;       // the title row keeps the built-in font
    int PictureModel = 20;           // the chosen balance of speed and appearance, see GridDisplayForm.cpp
    bool IsMarNameModelTow = false;  // the trading code is shown below the name

    bool operator==(const TGridSettings&) const = default;
};

/// The shared defaults. Keys that are missing in the file get their built-in value.
void LoadGridOptions(const platform::TIniFile& file, TGridSettings& settings);
void SaveGridOptions(platform::TIniFile& file, const TGridSettings& settings);
void LoadTabSetOptions(const platform::TIniFile& file, controls::ITabSetOption& tabs);
void SaveTabSetOptions(platform::TIniFile& file, const controls::ITabSetOption& tabs);
void LoadTitlePanelFont(const platform::TIniFile& file, controls::TColorFont& font);
void SaveTitlePanelFont(platform::TIniFile& file, const controls::TColorFont& font);

/// Display settings as attributes of an element. Most missing attributes leave their setting unchanged; some
/// set it to the built-in value.
void ReadGridNode(const QDomElement& node, TGridSettings& settings);
void WriteGridNode(QDomElement node, const TGridSettings& settings);
void ReadTabSetNode(const QDomElement& node, controls::ITabSetOption& tabs);
void WriteTabSetNode(QDomElement node, const controls::ITabSetOption& tabs);
void ReadTitlePanelNode(const QDomElement& node, controls::TColorFont& font);
void WriteTitlePanelNode(QDomElement node, const controls::TColorFont& font);

/// Saves a layout and the grid's display settings in a file (*.TM).
bool SaveTitleStyleFile(const QString& file, const TTitleLayout& layout, const TGridSettings& settings,
                        QString* error = nullptr);
/// Loads a file of `SaveTitleStyleFile`. `std::nullopt` with a message for the user if it is something else;
/// `settings` isn't changed then.
std::optional<TTitleLayout> LoadTitleStyleFile(const QString& file, std::span<const QString> captions,
                                               TGridSettings& settings, QString* error = nullptr);

}  // namespace quotetable
