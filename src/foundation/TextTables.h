#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

namespace foundation {

/// Returns a visible text from Language.XML. A missing key is added with its built-in text and saved at the
/// end of the program. For the user-interface thread only.
QString GetLanguageText(const QString& key, const QString& builtIn);

bool LoadLanguageTable(QString* error = nullptr);
bool SaveLanguageTable(QString* error = nullptr);

/// Returns a text of the charts from User\Kconst.xml by its name, such as K("str161"); empty if it is
/// missing.
QString K(const char* name);
/// Returns a text that holds a list, split at its commas.
const QStringList& KList(const char* name);
void LoadKconstTexts();

/// Where a file of texts keeps them: as attributes of the first element below the root, or of the root itself
/// if `Element` is empty. The names are used only when a new file is written.
struct TTextFileForm {
    QString Root = QStringLiteral("Root");
    QString Element = QStringLiteral("configureText");
};
/// Loads the texts of a file by their keys. Keys that the file lacks are added with their built-in texts; a
/// new file has them in this order, one in a line. A text whose placeholders differ from the
/// built-in one's is not used, but stays in the file. A damaged file is not written.
QHash<QString, QString> LoadTextFile(const QString& path,
                                     const QList<std::pair<QString, QString>>& keysAndBuiltIns,
                                     const TTextFileForm& form = {});

/// Replaces each "%s" and "%d" by the next argument.
QString FormatText(const QString& format, const QStringList& arguments);

/// Whether a settings file exists but could not be read. config.xml and HotKeys.xml are not written then. A
/// failed write doesn't count: the old file is still there, and the next save may succeed.
bool IsConfigurationDamaged();
void SetConfigurationDamaged(bool damaged);

}  // namespace foundation
