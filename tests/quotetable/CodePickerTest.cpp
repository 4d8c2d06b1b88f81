#include "quotetable/dialogs/CodePicker.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTreeWidget>

#include "pages/CodePicker.h"
#include "quotetable/dialogs/CodeList.h"
#include "quotetable/dialogs/MarketTreeView.h"
#include "quotetable/dialogs/PositionInfo.h"
#include "quotetable/PageFixture.h"
#include "quotetable/RegisterPages.h"
#include "support/ModalWindow.h"

namespace quotetable {
namespace {

class CodePickerTest : public TQuoteTableTest {
protected:
    CodePickerTest() {
        LoadCodes({{1, "cu03", QStringLiteral("铜03"), 0},
                   {1, "cu04", QStringLiteral("铜04"), 0},
                   {1, "zn03", QStringLiteral("锌03"), 3},
                   {55, "zc05", QStringLiteral("煤05")}});
        model_.ReloadMarkets();
        TMarketInfo& sector = *model_.Markets().AddSector(QStringLiteral("我的"));
        sector.Codes = {Code(55, "zc05"), Code(1, "cu04")};
        model_.SaveModified();
    }

    /// The controls of the window while it is open.
    struct TWindow {
        QWidget& Window;
        QTreeWidget& Tree = *Window.findChild<QTreeWidget*>();
        TCodeList& List = *Window.findChild<TCodeList*>();
        QLineEdit& Filter = *Window.findChild<QLineEdit*>();

        std::string Lines() const {
            QStringList codes;
            for (const TCodeLine& line : List.GetLines())
                codes += line.Code.Code.Code;
            return codes.join(u' ').toStdString();
        }
        QTreeWidgetItem* Sector(const QString& name) const {
            return Tree.findItems(name, Qt::MatchExactly | Qt::MatchRecursive).value(0);
        }
        /// Sends keys to the control with the focus.
        static void Type(const QString& text) { QTest::keyClicks(QApplication::focusWidget(), text); }
        static void Press(int key) { QTest::keyClick(QApplication::focusWidget(), Qt::Key(key)); }
    };
    TPriceGlobalData model_{Services()};
};

TEST_F(CodePickerTest, FindsACodeFromTheFirstKeyToEnter) {
    WhenModal([](QWidget& window) {
        const TWindow picker{window};
        EXPECT_EQ(picker.Lines(), "cu03 cu04 zn03 zc05");
        picker.Type(QStringLiteral("t0"));  // the initials of the name
        EXPECT_EQ(picker.Lines(), "cu03 cu04");
        picker.Press(Qt::Key_Up);
        picker.Press(Qt::Key_Down);
        picker.Press(Qt::Key_Down);
        picker.Press(Qt::Key_Return);
    });
    pages::TPageRegistry registry;
    RegisterPages(registry);
    EXPECT_EQ(pages::SelectQuoteCode(Services(), nullptr), Code(1, "cu04").Code);

    WhenModal([](QWidget& window) {
        const TWindow picker{window};
        EXPECT_EQ(picker.Lines(), "cu03 cu04") << "the place of the last time";
        EXPECT_EQ(picker.List.currentIndex().row(), 1);
        picker.Tree.setFocus();
        picker.Type(QStringLiteral("z"));
        EXPECT_EQ(picker.Filter.text(), u"z");
        EXPECT_TRUE(picker.Filter.hasFocus());
        EXPECT_EQ(picker.Lines(), "zn03 zc05");
        picker.Type(QStringLiteral("x"));
        picker.Press(Qt::Key_Return);
        EXPECT_TRUE(picker.Window.isVisible()) << "there is nothing to choose";
        picker.Press(Qt::Key_Escape);
    });
    EXPECT_TRUE(SelectPriceCode(model_, nullptr).IsEmpty());
}

TEST_F(CodePickerTest, ListsSubMarketsAndSectors) {
    WhenModal([this](QWidget& window) {
        const TWindow picker{window};
        picker.Tree.setCurrentItem(picker.Tree.topLevelItem(0)->child(0)->child(1));
        EXPECT_EQ(picker.Lines(), "zn03");
        EXPECT_FALSE(picker.Sector(QStringLiteral("另一个")));
        model_.Markets().AddSector(QStringLiteral("另一个"));
        QTest::keyClick(&picker.Window, Qt::Key_F5);
        EXPECT_EQ(picker.Lines(), "zn03") << "the user stays where he was";
        EXPECT_TRUE(picker.Sector(QStringLiteral("另一个")));
        picker.Tree.setCurrentItem(picker.Sector(QStringLiteral("我的")));
        EXPECT_EQ(picker.Lines(), "zc05 cu04");
        picker.List.selectAll();
        picker.Window.findChildren<QPushButton*>().first()->click();
    });
    EXPECT_EQ(Texts(SelectPriceCodes(model_, nullptr)), "zc05 cu04");
}

TEST_F(CodePickerTest, AnotherSideMeansAnotherPosition) {
    WhenModal([](QWidget& window) {
        const auto labels = window.findChildren<QLabel*>();
        EXPECT_TRUE(std::ranges::any_of(labels, [](auto* one) { return one->text() == u"锌03"; }));
        auto* lots = window.findChild<QSpinBox*>();
        lots->setValue(5);
        QTest::keyClick(window.findChild<QComboBox*>(), Qt::Key_Down);
        EXPECT_EQ(lots->value(), 0);
    });
    ShowPositionInfo(model_, Code(1, "zn03").Code, nullptr);
}

TEST_F(CodePickerTest, ChoosesTheContractOfAPosition) {
    WhenModal([](QWidget& window) {
        const auto* name = qobject_cast<QLineEdit*>(window.focusWidget());
        ASSERT_TRUE(name);
        TWindow::Press(Qt::Key_Tab);
        EXPECT_FALSE(qobject_cast<QPushButton*>(window.focusWidget())->isDefault()) << "Enter confirms";
        WhenModal([](QWidget&) {
            TWindow::Type(QStringLiteral("cu04"));
            TWindow::Press(Qt::Key_Return);
        });
        TWindow::Press(Qt::Key_Space);
        EXPECT_EQ(name->text(), u"铜04");
    });
    ShowPositionInfo(model_, Code(1, "zn03").Code, nullptr, true);
}

TEST_F(CodePickerTest, CheckMarksFollowEachOther) {
    TFrmMyTreeView tree;
    tree.SetNodes(BuildMarketTree(model_.Markets(), model_.Data()));
    QSignalSpy changes(&tree, &TFrmMyTreeView::CheckChanged);
    const auto checked = [&tree] {
        QStringList names;
        for (const TMarketProperty* node :
             tree.CollectCheckedNodes([](const TMarketProperty&) { return false; }))
            names += node->Name;
        return names.join(u' ').toStdString();
    };
    tree.SyncCheckStates([](const TMarketProperty& node) {
        return node.IsCode && node.Codes[0].Code.Code.startsWith(QLatin1String("cu"));
    });
    EXPECT_EQ(checked(), "铜03 铜04") << "the user didn't click the sub-market";
    QTreeWidgetItem* copper = tree.topLevelItem(0)->child(0);
    copper->child(0)->setCheckState(0, Qt::Unchecked);
    EXPECT_EQ(checked(), "铜04");
    EXPECT_EQ(tree.topLevelItem(0)->checkState(0), Qt::PartiallyChecked);
    tree.setCurrentItem(tree.topLevelItem(0));
    QTest::keyClick(&tree, Qt::Key_Space);
    EXPECT_EQ(checked(), "沪市");
    QApplication::processEvents();
    EXPECT_EQ(changes.count(), 1);
}

}  // namespace
}  // namespace quotetable
