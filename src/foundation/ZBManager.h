#pragma once

#include "platform/XmlFile.h"

namespace foundation {

/// A file of indicators: an XML document whose root has groups, each with an entry for every indicator.
/// Callers change the document directly and then save it. For the user-interface thread only.
class TZBManager {
public:
    /// `fileName` is relative to the User folder.
    explicit TZBManager(const QString& fileName);

    /// Reads the file again. The root is empty if the file is missing or damaged.
    void Load();
    /// Writes the file. False if it was damaged when it was read: then it is not overwritten.
    bool Save(QString* error = nullptr);
    /// Writes the file if the last `Save` couldn't, for example because the disk was full.
    bool SaveAgain(QString* error = nullptr) { return !isUnsaved_ || Save(error); }

    /// The file's path within the program folder.
    const QString& GetFile() const { return path_; }
    /// The root element; never null.
    QDomElement GetRoot() const { return document_.documentElement(); }

    /// Finds the first entry with this name, or else one that had it before it was renamed: desktops that
    /// weren't open at that time still use the old name. Null if there is none.
    QDomElement FindByName(const QString& name) const;

    /// Renames an entry, and stores its old name for `FindByName`.
    static void Rename(QDomElement entry, const QString& name);

private:
    QString path_;
    QDomDocument document_;
    QString damage_;
    bool isUnsaved_ = false;
};

/// The indicators of K-line charts (klinezbnewver.xml), which are read at the first use.
TZBManager& KLineIndicators();

}  // namespace foundation
