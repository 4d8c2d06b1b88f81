#include "pages/PageInterfaces.h"

#include <gtest/gtest.h>

using namespace pages;

namespace {

/// Says yes to everything, and owns a code or none.
class TOwner : public QWidget, public INotification {
public:
    qintptr Notify(QObject*, int code, quintptr data, quintptr) override {
        if (code == NC_GET_CODE) *NC_GET_CODE.Data(data) = Code;
        return 1;
    }
    datacenter::TQuoteCode Code;
};

}  // namespace

TEST(PageInterfaces, AParentCountsOnlyWithACodeOfItsOwn) {
    TOwner outer;
    auto* inner = new TOwner;
    inner->setParent(&outer);
    const QWidget control(inner);
    EXPECT_FALSE(HasParentQuoteCode(&control));
    outer.Code = {82, QStringLiteral("0101")};
    EXPECT_TRUE(HasParentQuoteCode(&control));
}
