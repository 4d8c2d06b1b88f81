#pragma once

#include "platform/XmlFile.h"

#include <QHash>

namespace foundation {

/// A small settings file with one element for each value: its name is the key, its attribute "value" the
/// value. The order and unknown elements are kept.
///
/// Characters of a key that an element name can't hold are written as _xHHHH_.
class TValueFile {
public:
    /// Reads the file. A missing one counts as empty.
    explicit TValueFile(const QString& path, const QString& rootName = QStringLiteral("Root"));

    platform::EXmlLoad GetLoadState() const { return state_; }
    /// A sentence for the user if the file is damaged.
    QString GetLoadError() const { return loadError_; }

    /// Writes the file if a value has changed. False if it was damaged when it was read: then it is not
    /// overwritten.
    bool Save(QString* error = nullptr);

    bool Contains(const QString& key) const { return entries_.contains(key); }

    QString ReadText(const QString& key, const QString& fallback = {}) const;
    bool ReadBool(const QString& key, bool fallback = false) const;
    int ReadInteger(const QString& key, int fallback = 0) const;

    void WriteText(const QString& key, const QString& value);
    void WriteBool(const QString& key, bool value);
    void WriteInteger(const QString& key, int value);

private:
    struct TEntry {
        QString Value;
        QDomElement Element;
    };

    QString path_;
    platform::EXmlLoad state_;
    QString loadError_;
    QDomDocument document_;
    QHash<QString, TEntry> entries_;
    bool changed_ = false;
};

/// The program's config.xml, which is read at the first use. For the user-interface thread only.
TValueFile& GetConfig();
/// Writes config.xml, unless `IsConfigurationDamaged`.
bool SaveConfig(QString* error = nullptr);
/// Makes the next `GetConfig` read the file again, for tests that change the program folder.
void ReloadConfig();

}  // namespace foundation
