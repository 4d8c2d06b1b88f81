#include "news/convert/CodePairs.h"

#include <algorithm>
#include <tuple>

#include "platform/Gbk.h"

namespace news {
namespace {

/// The characters for all BIG5 codes, in the order of the codes: mostly the simplified form, if there is one.
/// "??" is for the few codes without a character.
constexpr char16_t Forms[] =
#include "news/convert/CodePairs.inc"
    ;

/// If several BIG5 codes have the same GBK code, that is converted to the one in this list, or else to the
/// lowest.
constexpr int Preferred[] = {0xA651, 0xA6C3, 0xA8C3, 0xA8E0, 0xAA78, 0xABCD, 0xABE1, 0xABF2, 0xAFB5,
                             0xB1BE, 0xB1C4, 0xB259, 0xB279, 0xB3C7, 0xB458, 0xB4E9, 0xB6A2, 0xB7CF,
                             0xB9B2, 0xB9BA, 0xBA62, 0xBA63, 0xBADD, 0xBADE, 0xBBC4, 0xBBCE, 0xBC78,
                             0xBCB3, 0xBCFE, 0xBD64, 0xBDBE, 0xBEFA, 0xC04A, 0xC0E3, 0xC1A4, 0xC1FD,
                             0xC2BD, 0xC2C8, 0xC2CB, 0xC2CE, 0xC2D7, 0xC361, 0xC3AE, 0xC3D2, 0xC440,
                             0xC4AC, 0xC4D0, 0xC550, 0xC5A5, 0xC5CE, 0xC5D6, 0xED4B, 0xEFBF, 0xF558};

std::vector<TCodePair> MakeBig5ToGbk() {
    std::vector<TCodePair> pairs;
    const QByteArray forms = platform::ToGbk(QString::fromUtf16(Forms));
    auto form = reinterpret_cast<const uchar*>(forms.data());
    for (const auto& [first, last] : {std::pair(0xA140, 0xA3BF), {0xA440, 0xC67E}, {0xC940, 0xF9DC}}) {
        for (int code = first; code <= last; ++code) {
            const int trail = code & 0xFF;
            if (trail < 0x40 || (trail > 0x7E && trail < 0xA1) || trail > 0xFE) continue;
            pairs.push_back({code, form[0] << 8 | form[1]});
            form += 2;
        }
    }
    return pairs;
}

std::vector<TCodePair> MakeGbkToBig5() {
    std::vector<TCodePair> pairs;
    for (const TCodePair& pair : Big5ToGbkTable())
        pairs.push_back({pair.Value, pair.Key});
    std::ranges::sort(pairs, {}, [](const TCodePair& pair) {
        return std::tuple(pair.Key, !std::ranges::binary_search(Preferred, pair.Value), pair.Value);
    });
    return pairs;
}

}  // namespace

const std::vector<TCodePair>& Big5ToGbkTable() {
    static const std::vector<TCodePair> table = MakeBig5ToGbk();
    return table;
}

const std::vector<TCodePair>& GbkToBig5Table() {
    static const std::vector<TCodePair> table = MakeGbkToBig5();
    return table;
}

}  // namespace news
