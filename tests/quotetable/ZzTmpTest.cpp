#include "PageFixture.h"
#include "controls/skin/Theme.h"
using namespace quotetable;
class Tmp : public TQuotePageTest {};
TEST_F(Tmp, Grab) {
    controls::ApplyTheme(*qApp);
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    page.resize(900, 300);
    page.SetNewStyle(true);
    Quote(1, "c01").Last = 123456;
    Quote(1, "c01").Time = 5;
    page.Model().CodeMemos.StoreNote(Code(1, "c00"), 200, QStringLiteral("很长的备注 =[1,c01] 现价"), {}, page.Model().Data());
    page.Model().RefreshViewersCode(nullptr);
    Settle();
    page.grab().save("/tmp/t/spreads/g1.png");
    TGridSettings s = page.Grid().GetSettings();
    s.IsMarNameModelTow = true;
    s.Display.GDIPlusEnabled = false;
    page.Grid().SetSettings(s);
    Settle();
    page.grab().save("/tmp/t/spreads/g2.png");
}
