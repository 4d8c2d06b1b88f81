#pragma once

#include <utility>
#include <vector>

#include "datacenter/Records.h"

namespace standin {

using TFieldChange = std::pair<quint8, qint32>;

/// Returns the numbers and new values of the fields that differ, in the order in which they are pushed:
/// prices first, the volume last.
std::vector<TFieldChange> ChangedFields(const datacenter::TQuoteRecord& before,
                                        const datacenter::TQuoteRecord& after);

}  // namespace standin
