#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

namespace foundation {

/// Visible texts by key (Language.XML): a missing key is added with its built-in text and saved at exit.
/// One process-wide table, as every window reads it. User-interface thread.
QString GetLanguageText(const QString& key, const QString& builtIn);

bool LoadLanguageTable(QString* error = nullptr);
bool SaveLanguageTable(QString* error = nullptr);

/// Texts of the charts (User\Kconst.xml) by their names: K("str161"), K("StrConst925"). A missing one is
/// empty.
QString K(const char* name);
/// The text split at its commas, for the keys that hold lists.
const QStringList& KList(const char* name);
void LoadKconstTexts();

/// Where a file of fixed texts keeps them: as attributes of the first element below the root, or of the root
/// itself when `Element` is empty. The names count for a new file only.
struct TTextFileForm {
    QString Root = QStringLiteral("Root");
    QString Element = QStringLiteral("configureText");
};
/// The texts of such a file by their keys. What the file lacks is added to it, so that it always lists all of
/// them; a new one has them in this order, one a line. A text whose placeholders are others than those of the
/// built-in one is left in the file and not used. A damaged file is kept and not written.
QHash<QString, QString> LoadTextFile(const QString& path,
                                     const QList<std::pair<QString, QString>>& keysAndBuiltIns,
                                     const TTextFileForm& form = {});

/// Puts the arguments in the places of "%s" and "%d" in order.
QString FormatText(const QString& format, const QStringList& arguments);

/// Set once a file of settings exists but could not be read; config.xml and HotKeys.xml are then left alone.
/// A failed write does not set it: the old file still stands, and the next save may succeed.
bool IsConfigurationDamaged();
void SetConfigurationDamaged(bool damaged);

}  // namespace foundation
