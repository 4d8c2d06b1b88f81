#pragma once

#include <QStringList>

#include <vector>

#include "datacenter/CodeHandler.h"

namespace shell {

/// One line of the keyboard wizard: a code, or a page when the code is empty.
struct TSearchHit {
    datacenter::TQuoteCode Code;
    QString Key;   // code text, or initials of the page
    QString Name;  // of the code or the page
    QString Market;
};

/// Finds codes by code text, name or initials, and pages by name or initials.
class TCodeSearch {
public:
    explicit TCodeSearch(const datacenter::TCodeHandler& codes) : codes_(codes) {}

    void SetPages(const QStringList& names);
    /// The best matches first: exact ones, then those that begin with the text, then those that contain it.
    std::vector<TSearchHit> Find(const QString& text, int limit);

private:
    struct TEntry {
        TSearchHit Hit;
        QStringList Keys;  // in upper case
    };
    void Index();

    const datacenter::TCodeHandler& codes_;
    int indexed_ = -1;  // generation of the code tables in `entries_`
    std::vector<TEntry> entries_;
    std::vector<TEntry> pages_;
};

}  // namespace shell
