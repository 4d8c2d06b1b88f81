#pragma once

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

/// Set once a file of settings exists but could not be read; config.xml and HotKeys.xml are then left alone.
/// A failed write does not set it: the old file still stands, and the next save may succeed.
bool IsConfigurationDamaged();
void SetConfigurationDamaged(bool damaged);

}  // namespace foundation
