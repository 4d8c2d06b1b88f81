#include "news/convert/CodePairs.h"

namespace news {

constinit const TCodePairs Big5ToGbkTable = {{
#define BIG5_TO_GBK
#include "news/convert/CodePairs.inc"
#undef BIG5_TO_GBK
}};

constinit const TCodePairs GbkToBig5Table = {{
#define GBK_TO_BIG5
#include "news/convert/CodePairs.inc"
#undef GBK_TO_BIG5
}};

}  // namespace news
