#include <gtest/gtest.h>

#include <QSignalSpy>
#include <QTest>

#include <stdexcept>

#include "controls/skin/Theme.h"
#include "controls/tabs/Scroller.h"
#include "controls/tabs/TabSet.h"

using namespace controls;

namespace {

struct TTabs : TTabSet {
    explicit TTabs(int count, bool imageStyle = false, int width = 400) {
        resize(width, 30);
        SetImageStyle(imageStyle);
        for (int i = 0; i < count; ++i)
            GetTabs().AddObject(QStringLiteral("市场%1").arg(i, 2, 10, QChar(u'0')), 10 * i);
        show();
        QCoreApplication::processEvents();
    }
    QString Selected() const { return GetTabIndex() < 0 ? QString() : GetTabs()[GetTabIndex()]; }
    void Press(int x, int y) { QTest::mousePress(this, Qt::LeftButton, {}, {x, y}); }
};

}  // namespace

TEST(TabSet, PictureTabsGrowWithTheirCaptionsAndOverlap) {
    for (const auto& [text, tab] :
         {std::pair{40, 85}, {56, 85}, {57, 86}, {100, 129}, {130, 159}, {200, 159}})
        EXPECT_EQ(PictureTabWidth(text), tab) << text;
    const TTabs tabs(3, true);
    EXPECT_EQ(tabs.GetTabRect(1).left() - tabs.GetTabRect(0).left(), 85 - 17);
}

TEST(TabSet, ListEditsKeepTheSelectedTab) {
    TTabs tabs(4);
    tabs.SetTabIndex(2);
    const QSignalSpy clicks(&tabs, &TTabSet::Click);
    tabs.GetTabs().InsertObject(0, QStringLiteral("新"), 7);
    EXPECT_EQ(tabs.Selected(), u"市场02");
    tabs.GetTabs().Delete(0);
    EXPECT_EQ(tabs.Selected(), u"市场02");
    EXPECT_EQ(tabs.GetTabs().GetObject(2), 20);
    EXPECT_EQ(clicks.size(), 0);

    tabs.SetTabIndex(3);
    tabs.GetTabs().Delete(3);
    EXPECT_EQ(tabs.Selected(), u"市场02");
    EXPECT_EQ(clicks.size(), 2);
    tabs.GetTabs().Clear();
    EXPECT_EQ(tabs.GetTabIndex(), -1);
}

TEST(TabSet, AltAndALetterSelectTheFirstTabThatHasIt) {
    TTabSet tabs;
    tabs.SetTabs({QStringLiteral("自选"), QStringLiteral("&Corn"), QStringLiteral("&Copper")});
    tabs.show();
    QApplication::setActiveWindow(&tabs);
    QTest::keyClick(&tabs, Qt::Key_C, Qt::AltModifier);
    EXPECT_EQ(tabs.GetTabIndex(), 1);
}

TEST(TabSet, OwnerMayRefuseAChange) {
    TTabs tabs(3);
    tabs.SetTabIndex(0);
    QList<int> asked;
    tabs.OnChange = [&](int newTab, bool& allow) {
        asked << newTab;
        allow = newTab != 1;
    };
    const QSignalSpy clicks(&tabs, &TTabSet::Click);
    tabs.SetTabIndex(1);
    tabs.SetTabIndex(0);
    EXPECT_EQ(tabs.GetTabIndex(), 0);
    EXPECT_EQ(clicks.size(), 0);
    tabs.SetTabIndex(2);
    EXPECT_EQ(asked, QList<int>({1, 2}));
    EXPECT_EQ(clicks.size(), 1);
    EXPECT_THROW(tabs.SetTabIndex(3), std::out_of_range);
    EXPECT_EQ(tabs.GetTabIndex(), 2);
}

TEST(TabSet, SelectedTabIsAlwaysOnScreen) {
    for (const bool imageStyle : {false, true}) {
        SCOPED_TRACE(imageStyle);
        TTabs tabs(30, imageStyle);
        tabs.SetTabIndex(20);
        EXPECT_FALSE(tabs.GetTabRect(20).isEmpty());
        EXPECT_TRUE(tabs.GetTabRect(21).isEmpty());  // tab 20 is the last visible one
        tabs.SetTabIndex(3);
        EXPECT_EQ(tabs.GetFirstVisibleTab(), 3);

        tabs.SetTabIndex(20);
        tabs.resize(250, 30);
        EXPECT_FALSE(tabs.GetTabRect(20).isEmpty());
        tabs.resize(90, 30);  // narrower than a tab and the arrows
        EXPECT_FALSE(tabs.GetTabRect(20).isEmpty());
        tabs.resize(4000, 30);
        EXPECT_EQ(tabs.GetFirstVisibleTab(), 0);
    }
}

TEST(TabSet, ScrollButtonsMoveByOneTabAndNeverCoverOne) {
    for (const bool imageStyle : {false, true}) {
        SCOPED_TRACE(imageStyle);
        TTabs tabs(30, imageStyle);
        TScroller& scroller = tabs.Scroller();
        ASSERT_TRUE(scroller.isVisible());
        EXPECT_EQ(scroller.GetMax(), 30 - tabs.GetVisibleTabs());
        EXPECT_LT(tabs.GetTabRect(tabs.GetVisibleTabs() - 1).right(), scroller.x());

        QTest::mouseClick(&scroller, Qt::LeftButton, {}, {30, 10});
        EXPECT_EQ(tabs.GetFirstVisibleTab(), 1);
        QTest::mouseClick(&scroller, Qt::LeftButton, {}, {5, 10});
        QTest::mouseClick(&scroller, Qt::LeftButton, {}, {5, 10});
        EXPECT_EQ(tabs.GetFirstVisibleTab(), 0);

        while (tabs.GetTabs().Count() > 2)
            tabs.GetTabs().Delete(0);
        QCoreApplication::processEvents();
        EXPECT_FALSE(scroller.isVisible());
    }
}

TEST(TabSet, ClicksNearATabCountForIt) {
    TTabs tabs(3);
    const QRect second = tabs.GetTabRect(1);
    tabs.Press(second.left() - 3, 3);
    EXPECT_EQ(tabs.GetTabIndex(), 1);
    tabs.Press(tabs.GetTabRect(2).left() - 4, tabs.TabAreaHeight() - 2);
    EXPECT_EQ(tabs.GetTabIndex(), 2);

    tabs.SetFirstVisibleTab(1);
    EXPECT_EQ(tabs.TabAtPoint({tabs.GetTabRect(2).center().x(), 5}), 1);
    EXPECT_EQ(tabs.TabAtPoint({tabs.GetTabRect(2).center().x(), -1}), -1);

    // Where picture tabs overlap, the left one is on top.
    TTabs pictures(3, true);
    pictures.Press(pictures.GetTabRect(1).left() + 5, 5);
    EXPECT_EQ(pictures.GetTabIndex(), 0);
}

TEST(TabSet, TellsOfANewFontOnceItIsInEffect) {
    TTabs tabs(2);
    const QSignalSpy changes(&tabs, &TTabSet::FontChanged);
    const int before = tabs.TabAreaHeight();
    tabs.SetFont({UiFont(9), Qt::green});
    EXPECT_GT(tabs.TabAreaHeight(), before);
    EXPECT_EQ(changes.size(), 0);
    QCoreApplication::processEvents();
    EXPECT_EQ(changes.size(), 1);
}
