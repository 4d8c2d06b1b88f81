#include "quotetable/model/VisibleMarkets.h"

#include <algorithm>

#include "quotetable/files/UserFiles.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

TMarketName TMarketName::FromText(const QString& text) {
    const qsizetype at = text.lastIndexOf(u'=');
    if (at < 0) return {text.trimmed(), CommonSector};
    return {text.left(at).trimmed(), TextToInt(text.mid(at + 1), CommonSector)};
}

QString TMarketName::ToText() const {
    return Id < 0 ? Name : Name + u'=' + QString::number(Id);
}

bool HasFixedTab(const TMarketName& market) {
    return market == TMarketName{PriceText(cDefaultCustomMarketName)} || market.Id == ArbitrageSector;
}

TVisibleMarkets::TVisibleMarkets(const QString& text) {
    Add({PriceText(cDefaultCustomMarketName), CommonSector});
    if (text.isEmpty()) return;
    Add({PriceText(cDefaultTLMarketName), ArbitrageSector});
    for (const QString& item : text.split(u',', Qt::SkipEmptyParts))
        Add(TMarketName::FromText(item));
}

QString TVisibleMarkets::ToText() const {
    QStringList items;
    for (const TEntry& entry : entries_)
        items += entry.Market.ToText();
    return items.join(u',');
}

void TVisibleMarkets::Add(const TMarketName& market) {
    const bool isKnown = std::any_of(entries_.begin(), entries_.end(),
                                     [&](const TEntry& entry) { return entry.Market == market; });
    if (!isKnown && !market.Name.isEmpty()) entries_.push_back({market});
}

void TVisibleMarkets::Resolve(TMarketRegistry& registry) {
    for (TEntry& entry : entries_) {
        const TMarketInfo* market = registry.FindMarketRecord(entry.Market.Id, entry.Market.Name);
        entry.Handle = market ? market->Handle : TMarketHandle::None;
        if (market) entry.Market = {registry.GetMarketDisplayName(*market), market->Id};
    }
}

bool TVisibleMarkets::Move(TMarketHandle from, TMarketHandle to) {
    const auto find = [this](TMarketHandle handle) {
        return std::find_if(entries_.begin(), entries_.end(),
                            [handle](const TEntry& entry) { return entry.Handle == handle; });
    };
    const auto source = find(from);
    const auto target = find(to);
    if (source == entries_.end() || target == entries_.end() || source == target ||
        HasFixedTab(source->Market) || HasFixedTab(target->Market))
        return false;
    if (source < target)
        std::rotate(source, source + 1, target + 1);
    else
        std::rotate(target, source, source + 1);
    return true;
}

void TVisibleMarkets::Rename(TMarketHandle handle, const QString& name) {
    for (TEntry& entry : entries_)
        if (entry.Handle == handle) entry.Market.Name = name;
}

TMarketName TVisibleMarkets::Remove(TMarketHandle handle) {
    const auto found = std::find_if(entries_.begin() + 1, entries_.end(),
                                    [handle](const TEntry& entry) { return entry.Handle == handle; });
    if (found == entries_.end()) return entries_.front().Market;
    const TMarketName before = (found - 1)->Market;
    entries_.erase(found);
    return before;
}

}  // namespace quotetable
