#pragma once

#include <array>

namespace news {

/// Two codes of a character, lead byte × 256 + trail byte.
struct TCodePair {
    int Key;
    int Value;
};
constexpr int CodePairCount = 13468;
using TCodePairs = std::array<TCodePair, CodePairCount>;

/// By ascending key; each key stands once.
extern const TCodePairs Big5ToGbkTable;
/// The same pairs turned round. Where several share a key they stand together, and the first one counts.
extern const TCodePairs GbkToBig5Table;

}  // namespace news
