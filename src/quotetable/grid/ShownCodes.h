#pragma once

#include <QHash>

#include <bitset>
#include <vector>

#include "datacenter/Records.h"

namespace quotetable {

/// The codes that a grid shows, and which of their fields have changed since the last `TakeChanges`.
/// Recording a change takes one look-up, however often the field changes.
class TShownCodes {
public:
    struct TNoteCell {
        int Row = 0;
        int Column = 0;  // id
    };
    struct TCode {
        int Row = 0;                   // 0: the code has no row, but notes refer to it
        std::vector<TNoteCell> Notes;  // cells whose note shows the code's price
        std::bitset<256> ChangedFields;
    };

    void Clear() {
        codes_.clear();
        changed_.clear();
    }
    void AddRow(const datacenter::TQuoteCode& code, int row) { codes_[code].Row = row; }
    void AddNote(const datacenter::TQuoteCode& linkedCode, TNoteCell cell) {
        codes_[linkedCode].Notes.push_back(cell);
    }

    /// Records a change. Returns false if the code isn't shown.
    bool Change(const datacenter::TQuoteCode& code, int field) {
        const auto found = codes_.find(code);
        if (found == codes_.end()) return false;
        if (found->ChangedFields.none()) changed_.push_back(&*found);
        found->ChangedFields.set(size_t(field) & 255);
        return true;
    }

    /// Calls `visit` for each changed code, and clears the changes.
    template <typename TVisit>
    void TakeChanges(const TVisit& visit) {
        for (TCode* code : changed_) {
            visit(std::as_const(*code));
            code->ChangedFields.reset();
        }
        changed_.clear();
    }

private:
    QHash<datacenter::TQuoteCode, TCode> codes_;
    std::vector<TCode*> changed_;  // pointers into `codes_`, which doesn't grow while there are changes
};

}  // namespace quotetable
