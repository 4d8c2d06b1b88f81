#pragma once

#include <QDomElement>

#include <optional>

#include "controls/grid/GridDisplayOptions.h"
#include "controls/tabs/TabSet.h"
#include "platform/IniFile.h"
#include "quotetable/model/TitleLayout.h"

/// Looks of quote tables in settings files: the shared defaults in 商品报价配置.ini and the nodes of XML
/// files.
namespace quotetable {

/// The look that all grids have, and what only a quote table has.
struct TGridSettings {
    controls::TGridDisplayOptions Display;
    QString TimeZone;  // "北京时间" or "当地时间"
    bool CodeLinkVisible = false;
    bool isDefaultFont = true;  // the title row keeps the built-in font
    int PictureModel = 20;
    bool IsMarNameModelTow = false;  // the trading code under the name

    bool operator==(const TGridSettings&) const = default;
};

/// Keys that the file lacks take their defaults.
void LoadGridOptions(const platform::TIniFile& file, TGridSettings& settings);
void SaveGridOptions(platform::TIniFile& file, const TGridSettings& settings);
void LoadTabSetOptions(const platform::TIniFile& file, controls::ITabSetOption& tabs);
void SaveTabSetOptions(platform::TIniFile& file, const controls::ITabSetOption& tabs);
void LoadTitlePanelFont(const platform::TIniFile& file, controls::TColorFont& font);
void SaveTitlePanelFont(platform::TIniFile& file, const controls::TColorFont& font);

/// The same as attributes of an element. What it lacks keeps its value, or takes a default where a new option
/// must not come from an older file.
void ReadGridNode(const QDomElement& node, TGridSettings& settings);
void WriteGridNode(QDomElement node, const TGridSettings& settings);
void ReadTabSetNode(const QDomElement& node, controls::ITabSetOption& tabs);
void WriteTabSetNode(QDomElement node, const controls::ITabSetOption& tabs);
void ReadTitlePanelNode(const QDomElement& node, controls::TColorFont& font);
void WriteTitlePanelNode(QDomElement node, const controls::TColorFont& font);

/// A layout with the grid's look in a file of its own (*.TM).
bool SaveTitleStyleFile(const QString& file, const TTitleLayout& layout, const TGridSettings& settings,
                        QString* error = nullptr);
/// std::nullopt with a sentence for the user when the file is no title style; `settings` then stays.
std::optional<TTitleLayout> LoadTitleStyleFile(const QString& file, std::span<const QString> captions,
                                               TGridSettings& settings, QString* error = nullptr);

}  // namespace quotetable
