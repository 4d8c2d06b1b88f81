#pragma once

#include <vector>

namespace news {

/// Two codes of a character, lead byte × 256 + trail byte.
struct TCodePair {
    int Key;
    int Value;
};

/// By ascending key; each key stands once.
const std::vector<TCodePair>& Big5ToGbkTable();
/// The same pairs turned round. Where several share a key they stand together, and the first one counts.
const std::vector<TCodePair>& GbkToBig5Table();

}  // namespace news
