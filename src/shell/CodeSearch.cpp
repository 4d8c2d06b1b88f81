#include "shell/CodeSearch.h"

#include <algorithm>

#include "foundation/Texts.h"

namespace shell {
namespace {

enum ERank { Exact, Begins, Holds, None };

ERank Rank(const QStringList& keys, const QString& text) {
    ERank best = None;
    for (const QString& key : keys) {
        if (key == text) return Exact;
        if (key.startsWith(text))
            best = std::min(best, Begins);
        else if (key.contains(text))
            best = std::min(best, Holds);
    }
    return best;
}

}  // namespace

void TCodeSearch::SetPages(const QStringList& names) {
    pages_.clear();
    for (const QString& name : names) {
        const QString initials = foundation::TextToInitials(name);
        pages_.push_back({{{}, initials, name, QStringLiteral("页面")}, {name.toUpper(), initials}});
    }
}

void TCodeSearch::Index() {
    const int generation = codes_.GetTables().GetGeneration();
    if (indexed_ == generation) return;
    indexed_ = generation;
    entries_.clear();
    for (const datacenter::TCodeItem& item : codes_.GetTables().GetItems()) {
        const int market = item.Code.Market;
        if (!codes_.IsMarketUsed(market) || item.Record.Kind == datacenter::HiddenKind) continue;
        const QString name = codes_.GetCodeName(item.Code);
        entries_.push_back({{item.Code, item.Code.Code, name, codes_.GetMarketName(market)},
                            {item.Code.Code.toUpper(), item.Record.TradingCode.toUpper(), name.toUpper(),
                             foundation::TextToInitials(name)}});
    }
}

std::vector<TSearchHit> TCodeSearch::Find(const QString& text, int limit) {
    const QString wanted = text.trimmed().toUpper();
    if (wanted.isEmpty()) return {};
    Index();

    std::vector<std::pair<ERank, const TEntry*>> found;
    for (const auto* list : {&entries_, &pages_})
        for (const TEntry& entry : *list)
            if (const ERank rank = Rank(entry.Keys, wanted); rank != None) found.emplace_back(rank, &entry);
    std::stable_sort(found.begin(), found.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });

    std::vector<TSearchHit> hits;
    for (const auto& [rank, entry] : found) {
        if (static_cast<int>(hits.size()) == limit) break;
        hits.push_back(entry->Hit);
    }
    return hits;
}

}  // namespace shell
