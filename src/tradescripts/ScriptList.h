#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "tradescripts/ScriptHost.h"

namespace tradescripts {

/// The scripts that ScriptConfig.ini names, with their limits and counts.
class TScriptList {
public:
    using TEntries = std::vector<std::shared_ptr<TScriptEntry>>;

    TScriptList();
    TEntries Read() const;

    void Set(TEntries entries);
    /// Writes all entries as they are now. Any thread; takes as long as the disk does.
    bool Save(QString* error = nullptr);

private:
    const QString path_;
    std::mutex lock_;     // never held while the disk works
    std::mutex writing_;  // one after the other: the later one knows more
    TEntries entries_;
};

}  // namespace tradescripts
