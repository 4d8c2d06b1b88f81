#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QListWidget>
#include <QScreen>
#include <QSignalSpy>
#include <QTest>

#include <stdexcept>

#include "controls/skin/CheckListEdit.h"

using namespace controls;

namespace {

struct TCheckList : TCheckListEdit {
    TCheckList() {
        SetItems({QStringLiteral("果品"), QStringLiteral("Corn"), QStringLiteral("蔬菜")});
        resize(120, 24);
        show();
    }
    QList<int> Checked() const {
        QList<int> checked;
        for (int i = 0; i < GetItems().size(); ++i)
            if (GetItemChecked(i)) checked << i;
        return checked;
    }
    QWidget* Form() const { return QApplication::activePopupWidget(); }
    QListWidget* List() const { return Form()->findChild<QListWidget*>(); }
    QWidget* Button() const { return findChild<QAbstractButton*>(); }
};

}  // namespace

TEST(CheckListEdit, TextAndCheckMarksFollowEachOther) {
    TCheckList edit;
    EXPECT_EQ(edit.text(), u"[]");
    const QSignalSpy changes(&edit, &QLineEdit::textChanged);
    edit.SetItemChecked(1, true);
    edit.SetItemChecked(2, true);
    EXPECT_EQ(edit.text(), u"[Corn,蔬菜]");
    EXPECT_EQ(changes.size(), 2);

    edit.setText(QStringLiteral("[什么,corn]"));
    EXPECT_EQ(edit.Checked(), QList<int>({1}));

    // An item with a comma must not be taken for two items.
    edit.SetItems({QStringLiteral("a,b"), QStringLiteral("b")});
    edit.SetItemChecked(0, true);
    EXPECT_TRUE(edit.GetItemChecked(0));
    EXPECT_THROW(edit.GetItemChecked(2), std::out_of_range);
}

TEST(CheckListEdit, ListChecksAndCloses) {
    TCheckList edit;
    const QSignalSpy closed(&edit, &TCheckListEdit::Close);
    QTest::mouseClick(edit.Button(), Qt::LeftButton);
    ASSERT_TRUE(edit.IsOpen());
    edit.List()->item(2)->setCheckState(Qt::Checked);
    EXPECT_EQ(edit.text(), u"[蔬菜]");
    edit.SetItemChecked(0, true);
    EXPECT_EQ(edit.List()->item(0)->checkState(), Qt::Checked);
    QTest::keyClick(edit.List(), Qt::Key_Tab);
    EXPECT_TRUE(edit.IsOpen());
    QTest::keyClick(edit.List(), Qt::Key_Escape);
    EXPECT_FALSE(edit.IsOpen());
    EXPECT_EQ(closed.size(), 1);

    QTest::keyClick(&edit, Qt::Key_F4);
    ASSERT_TRUE(edit.IsOpen());
    // While the list is open, a press on the button goes to the list's window, which closes.
    QWidget* form = edit.Form();
    const QPoint onButton = edit.Button()->mapToGlobal(QPoint(5, 5));
    QTest::mousePress(form, Qt::LeftButton, {}, form->mapFromGlobal(onButton));
    EXPECT_FALSE(edit.IsOpen());
    EXPECT_TRUE(form->testAttribute(Qt::WA_NoMouseReplay));
}

TEST(CheckListEdit, NewItemsCloseTheOpenList) {
    TCheckList edit;
    edit.DropDown();
    ASSERT_TRUE(edit.IsOpen());
    edit.SetItems(edit.GetItems());
    EXPECT_TRUE(edit.IsOpen()) << "the same ones";
    edit.SetItems({QStringLiteral("粮食")});
    EXPECT_FALSE(edit.IsOpen());
}

TEST(CheckListEdit, ListOpensWhereThereIsRoom) {
    TCheckList edit;
    const QRect screen = edit.screen()->availableGeometry();
    for (const auto& [y, above] : {std::pair{screen.bottom() - 40, true}, {screen.top() + 10, false}}) {
        edit.move(screen.left() + 50, y);
        edit.DropDown();
        EXPECT_EQ(edit.Form()->y() < y, above);
        EXPECT_TRUE(screen.contains(edit.Form()->geometry()));
        edit.CloseUp();
    }
}
