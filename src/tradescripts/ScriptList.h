#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "tradescripts/ScriptHost.h"

namespace tradescripts {

/// The scripts in ScriptConfig.ini, with their limits and counts.
class TScriptList {
public:
    using TEntries = std::vector<std::shared_ptr<TScriptEntry>>;

    TScriptList();
    TEntries Read() const;

    void Set(TEntries entries);
    /// Saves the present state of all entries. Blocks until the file is written; can be called from any
    /// thread.
    bool Save(QString* error = nullptr);

private:
    const QString path_;
    std::mutex lock_;     // never held while the file is written
    std::mutex writing_;  // one after the other, so that the newest state is written last
    TEntries entries_;
};

}  // namespace tradescripts
