#pragma once

#include <utility>
#include <vector>

#include "datacenter/Records.h"

namespace standin {

using TFieldChange = std::pair<quint8, qint32>;

/// Fields of a quote that differ, by their numbers, in the order of a push: prices first, the volume last.
std::vector<TFieldChange> ChangedFields(const datacenter::TQuoteRecord& before,
                                        const datacenter::TQuoteRecord& after);

}  // namespace standin
