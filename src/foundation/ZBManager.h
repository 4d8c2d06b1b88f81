#pragma once

#include "platform/XmlFile.h"

namespace foundation {

/// An indicator catalogue: a document whose root holds groups, each with the entries of its indicators.
/// Callers read and change the document in place and then save it. User-interface thread.
class TZBManager {
public:
    /// `fileName` stands below the User folder.
    explicit TZBManager(const QString& fileName);

    /// Reads the file again; a missing or damaged one gives an empty root.
    void Load();
    /// False also for a file that was damaged when it was read: it is never written over.
    bool Save(QString* error = nullptr) const;

    /// Never null. Two catalogues are told apart by comparing their roots.
    QDomElement GetRoot() const { return document_.documentElement(); }

    /// The first entry whose attribute "Name" equals the name, both trimmed; else the one that was called so
    /// before, as layouts of desktops that weren't open still have the old name. Null when there is none.
    QDomElement FindByName(const QString& name) const;

    /// Changes the attribute "Name" and remembers the one before.
    static void Rename(QDomElement entry, const QString& name);

private:
    QString path_;
    QDomDocument document_;
    QString damage_;
};

/// The indicators of K-line charts (klinezbnewver.xml), read at the first use.
TZBManager& KLineIndicators();

}  // namespace foundation
