#pragma once

#include <vector>

namespace news {

/// The codes of a character in both code pages, each as lead byte × 256 + trail byte.
struct TCodePair {
    int Key;
    int Value;
};

/// BIG5 codes with their GBK codes, sorted by key. Each key occurs once.
const std::vector<TCodePair>& Big5ToGbkTable();
/// The pairs of `Big5ToGbkTable` with key and value exchanged, sorted by key. The first of several pairs with
/// the same key counts.
const std::vector<TCodePair>& GbkToBig5Table();

}  // namespace news
