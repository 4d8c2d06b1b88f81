#pragma once

#include <QDomElement>
#include <QStringList>

#include <vector>

#include "datacenter/QuoteCode.h"

/// The files of a desktop: which pages it has, how a page is divided, and where its settings lie.
namespace shell {

/// The desktop that every installation is delivered with.
inline const QString DefaultDesk = QStringLiteral("LName_Main_DeskDefault");

/// A page component, as a `Class` element of the page file describes it.
struct TPlacedClass {
    QString Name;
    bool UseSelfCode = false;
    bool OnlyCode = false;  // takes no code from the desktop
    int Market = -1;        // takes codes of this market only; -1: of any
    datacenter::TQuoteCode Code;
    QString DBClickPage;
    int Number = 1;  // tells apart components whose settings files have the same name; 0: not yet numbered
    QList<std::pair<QString, QString>> Properties;  // attributes that belong to the component
    QDomElement Content;                            // child element that belongs to the component
};

enum class ESplit { None, SideBySide, Stacked };

/// A part of a page: a cell with components, or an area divided into further panels.
struct TPanelLayout {
    double Size = 0;  // percent of the parent; 0: an equal share
    ESplit Split = ESplit::None;
    std::vector<TPanelLayout> Panels;
    std::vector<TPlacedClass> Classes;
};

/// The percentage of the area that each inner panel gets.
std::vector<double> PanelShares(const TPanelLayout& panel);

/// Returns false, with a message in `error`, if the file is missing or isn't a page.
bool LoadPageLayout(const QString& path, TPanelLayout& layout, QString* error);
bool SavePageLayout(const QString& path, const TPanelLayout& layout, QString* error);

struct TDeskConfig {
    QString Style;
    QString ActivePage;
    datacenter::TQuoteCode Code;
    QStringList Pages;  // names without folder and extension, in the order of the tabs
    QString Damage;     // message for the user if the file can't be read
};

/// Paths and names of the desktops' files in the program folder.
class TDeskFolders {
public:
    /// Every desktop that has a folder, by name.
    static QStringList ListDesks();
    static QString PagePath(const QString& desk, const QString& page);

    /// If there is no readable file, the desktop has all pages of its folder.
    static TDeskConfig LoadConfig(const QString& desk);
    /// Doesn't overwrite a file that `LoadConfig` has found damaged.
    static bool SaveConfig(const QString& desk, const TDeskConfig& config, QString* error);

    /// Path of the page's own settings file, else of the desktop's, else of the default one. Empty if there
    /// is none.
    static QString FindSettings(const QString& desk, const QString& page, const QString& file);
    static QString DefaultSettings(const QString& file);
    /// Where to save a page's settings. Quote tables share theirs on the whole desktop; other pages keep
    /// their own.
    static QString SettingsForSaving(const QString& desk, const QString& page, const QString& file);

    /// Copies the files of a desktop for a new one. If that fails, there is no new desktop.
    static bool CopyDesk(const QString& from, const QString& to, QString* error);

    /// Whether the text can name a folder or file on every system that the terminal runs on.
    static bool IsUsableName(const QString& name);
};

}  // namespace shell
