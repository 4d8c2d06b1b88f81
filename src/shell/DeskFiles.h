#pragma once

#include <QDomElement>
#include <QStringList>

#include <vector>

#include "datacenter/QuoteCode.h"

/// The files of a desktop: which pages it has, how a page is divided, and where its settings lie.
namespace shell {

/// The desktop that every installation is delivered with.
inline const QString DefaultDesk = QStringLiteral("LName_Main_DeskDefault");

/// One page component as its Class element describes it.
struct TPlacedClass {
    QString Name;
    bool UseSelfCode = false;
    bool OnlyCode = false;  // takes no code from the desk
    int Market = -1;        // takes codes of this market only
    datacenter::TQuoteCode Code;
    QString DBClickPage;
    int Number = 1;  // among the components that keep their settings in files of the same name
    QList<std::pair<QString, QString>> Properties;  // attributes that belong to the component
    QDomElement Content;                            // child element that belongs to the component
};

enum class ESplit { None, SideBySide, Stacked };

/// A cell, or an area divided into further panels.
struct TPanelLayout {
    double Size = 0;  // share of the parent in percent; 0: an equal one
    ESplit Split = ESplit::None;
    std::vector<TPanelLayout> Panels;
    std::vector<TPlacedClass> Classes;
};

/// Percent of the area that each inner panel gets.
std::vector<double> PanelShares(const TPanelLayout& panel);

/// False with a sentence in `error` when the file is missing or no page.
bool LoadPageLayout(const QString& path, TPanelLayout& layout, QString* error);
bool SavePageLayout(const QString& path, const TPanelLayout& layout, QString* error);

struct TDeskConfig {
    QString Style;
    QString ActivePage;
    datacenter::TQuoteCode Code;
    QStringList Pages;  // names without folder and extension, in the order of the tabs
    QString Damage;     // a sentence when the file can't be read
};

/// Places and names below the program folder.
class TDeskFolders {
public:
    /// Every desktop that has a folder, by name.
    static QStringList ListDesks();
    static QString PagePath(const QString& desk, const QString& page);

    /// Without a readable file: the pages that the folder holds.
    static TDeskConfig LoadConfig(const QString& desk);
    /// A damaged file is left as it is.
    static bool SaveConfig(const QString& desk, const TDeskConfig& config, QString* error);

    /// The page's own file, the desktop's, or the default one, whichever exists first; empty without any.
    static QString FindSettings(const QString& desk, const QString& page, const QString& file);
    static QString DefaultSettings(const QString& file);
    /// Quote tables share their settings over the desktop, other pages keep their own.
    static QString SettingsForSaving(const QString& desk, const QString& page, const QString& file);

    /// The files of a desktop under another name; all of them or none.
    static bool CopyDesk(const QString& from, const QString& to, QString* error);

    /// Whether the text can name a folder or file on every system that the terminal runs on.
    static bool IsUsableName(const QString& name);
};

}  // namespace shell
