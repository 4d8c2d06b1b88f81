#pragma once

#include "platform/XmlFile.h"

#include <QHash>

namespace foundation {

/// A small settings file in the one form that they all share: below the document element each element's name
/// is a key and its attribute "value" the value. Order and everything unknown are kept.
///
/// Keys may hold any characters; those that an element name can't are written as _xHHHH_.
class TValueFile {
public:
    /// Reads the file; a missing one is empty.
    explicit TValueFile(const QString& path, const QString& rootName = QStringLiteral("Root"));

    platform::EXmlLoad GetLoadState() const { return state_; }
    /// One sentence when the file is damaged.
    QString GetLoadError() const { return loadError_; }

    /// Writes when something changed. A damaged file is never written over: false.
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

/// config.xml of the program folder, read at the first use. User-interface thread.
TValueFile& GetConfig();
/// Writes config.xml back unless a settings file is damaged (IsConfigurationDamaged).
bool SaveConfig(QString* error = nullptr);
/// Forgets what was read, so that the next use reads the file of the present program folder.
void ReloadConfig();

}  // namespace foundation
