#include "intraday/PageFixture.h"
#include <QTest>
namespace intraday {
class Scratch : public TChartPageTest {};
TEST_F(Scratch, Pictures) {
    Connect(Monday + 10 * 3600);
    TDailyPanel& page = Open("3|cj05");
    page.resize(900, 500);
    ASSERT_TRUE(Fills(page, 212)) << Minutes(page).GetRecordCount();
    page.grab().save("/tmp/t/feeds/m1.png");
    QTest::keyClick(&page.Graphic(), Qt::Key_Down);
    QTest::qWait(300);
    page.grab().save("/tmp/t/feeds/m2.png");
    QTest::keyClick(&page.Graphic(), Qt::Key_Up);
    for (const QSize size : {QSize(300, 200), QSize(420, 260), QSize(600, 160)}) {
        page.resize(size);
        page.Graphic().Chart.Cursor = {150, 80};
        page.Graphic().Chart.SetCrosshairShown(true);
        page.grab().save(QStringLiteral("/tmp/t/feeds/s%1.png").arg(size.width()));
    }
    TTickPanel2& ticks = OpenTicks("1|cu03");
    ticks.resize(400, 260);
    ticks.ShowPrice(ETickPrice::Bid);
    ticks.grab().save("/tmp/t/feeds/t1.png");
    QTest::qWait(300);
    ticks.grab().save("/tmp/t/feeds/t2.png");
    ticks.ShowPrice(ETickPrice::Last);
    TMiniDailyPanel mini(live_->Market.Services());
    mini.LoadSettings({});
    live_->Add(mini);
    mini.resize(260, 180); mini.show(); mini.SetCode({1, "cu03"});
    QTest::qWait(300);
    mini.grab().save("/tmp/t/feeds/mini.png");
}
}
