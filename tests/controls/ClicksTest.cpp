#include <gtest/gtest.h>

#include <QComboBox>
#include <QMenu>
#include <QPushButton>
#include <QTest>
#include <QToolTip>

#include "controls/PreventDoublePress.h"
#include "controls/skin/ThemeStyle.h"
#include "support/Clicks.h"

using namespace controls;

namespace {

/// Tests in which the screen changes just before the user clicks.
class Clicks : public testing::Test {
protected:
    void SetUp() override {
        window_.setGeometry(100, 100, 400, 300);
        button_.setGeometry(20, 200, 100, 30);
        list_.setGeometry(0, 0, 400, 190);
        PreventDoublePress(button_);
        QObject::connect(&button_, &QPushButton::clicked, [this] { ++clicks_; });
        list_.SetTitles({QStringLiteral("委托号"), QStringLiteral("成交数量")});
        QObject::connect(&list_, &TReportList::RowDoubleClicked,
                         [this] { chosen_ += list_.SelectedRow().value(0); });
        window_.show();
        Show({"1", "2", "3", "4"});
        LetSettle();
    }

    void Show(const QStringList& orders, const QString& dealt = QStringLiteral("0")) {
        std::vector<TReportRow> rows;
        for (const QString& order : orders)
            rows.push_back({{order, dealt}});
        list_.SetRows(std::move(rows), {0});
    }
    void ClickButton(int times = 1) const { ClickAt(button_, button_.rect().center(), times); }
    int ClicksThatCount(const std::function<void()>& act) {
        clicks_ = 0;
        act();
        return clicks_;
    }

    QWidget window_;
    QPushButton button_{&window_};
    TReportList list_{&window_};
    int clicks_ = 0;
    QString chosen_;
};

}  // namespace

TEST_F(Clicks, NoButtonTakesTheClickThatWasMeantForWhatStoodThere) {
    QWidget message;
    message.setGeometry(QRect(button_.mapToGlobal(QPoint(-50, -30)), QSize(200, 100)));
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a message that covered it is gone",
         [&] {
             message.show();
             LetSettle();
             message.hide();
         }},
        {"the layout moves it there",
         [&] {
             button_.move(20, 240);
             LetSettle();
             button_.move(20, 200);
         }},
        {"its window opens there",
         [&] {
             window_.hide();
             LetSettle();
             window_.show();
         }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        change();
        list_.setFocus();
        EXPECT_EQ(ClicksThatCount([&] { ClickButton(); }), 0);
        EXPECT_EQ(window_.focusWidget(), &list_);  // otherwise the next Enter would press the button
        LetSettle();
        EXPECT_EQ(ClicksThatCount([&] { ClickButton(); }), 1);
    }
}

TEST_F(Clicks, AnActPressesOnce) {
    EXPECT_EQ(ClicksThatCount([&] {
                  ClickButton(4);
                  BeQuick();
                  // The mouse moves a little between the clicks.
                  ClickAt(button_, button_.rect().center() + QPoint(9, -6));
              }),
              1);
    EXPECT_EQ(ClicksThatCount([&] {
                  ClickButton();
                  button_.move(20, 201);  // a moved button is still the same one
                  ClickButton();
              }),
              2);
}

TEST_F(Clicks, AHintTakesNoClick) {
    const QPoint place = button_.mapToGlobal(button_.rect().center());
    QToolTip::showText(place - QPoint(10, 30), QStringLiteral("可用资金，不含冻结"), &window_);
    ASSERT_TRUE(QToolTip::isVisible());
    for (QWidget* const window : QApplication::topLevelWidgets())
        if (window->inherits("QTipLabel")) {
            QEnterEvent reached({5, 5}, {5, 5}, place);
            QApplication::sendEvent(window, &reached);
        }
    EXPECT_FALSE(QToolTip::isVisible());
    EXPECT_EQ(ClicksThatCount([&] { ClickButton(); }), 1);
}

TEST_F(Clicks, WhatAListOffersIsChosenAtOnceAndTheNextClickCounts) {
    TThemeStyle style;  // with this style, lists open below their boxes
    QComboBox sides(&window_), below(&window_);
    for (QComboBox* const box : {&sides, &below}) {
        box->setStyle(&style);
        box->addItems({QStringLiteral("买入"), QStringLiteral("卖出")});
        box->setGeometry(200, box == &sides ? 200 : 235, 100, 30);
        box->setCurrentIndex(1);
        box->show();
    }
    ClickAt(sides, {20, 25});
    const QAbstractItemView& items = *sides.view();
    ASSERT_TRUE(items.isVisible());
    const QPoint place(20, items.visualRect(items.model()->index(0, 0)).center().y());
    const QPoint behind = window_.mapFromGlobal(items.viewport()->mapToGlobal(place));
    ASSERT_EQ(window_.childAt(behind), &below);
    QTest::mouseMove(items.window()->windowHandle(), items.viewport()->mapTo(items.window(), place));
    BeQuick();
    ClickAt(*items.viewport(), place);
    EXPECT_EQ(sides.currentText(), u"买入");
    BeQuick();
    ClickAt(window_, behind);  // the second half of a double click
    EXPECT_FALSE(QApplication::activePopupWidget());
    BeQuick();
    QTest::lastMouseTimestamp += 250;
    ClickAt(window_, behind);  // late enough for a click of its own
    ASSERT_TRUE(QApplication::activePopupWidget());
    EXPECT_EQ(ClicksThatCount([&] { ClickButton(2); }), 1);  // the first click only closes the list
}

TEST_F(Clicks, TheClickThatOpensAMenuChoosesNothingThere) {
    int cancelled = 0;
    QMenu menu;
    menu.addAction(QStringLiteral("撤单"), [&] { ++cancelled; });
    list_.setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(&list_, &QWidget::customContextMenuRequested,
                     [&](const QPoint& place) { menu.popup(list_.viewport()->mapToGlobal(place)); });
    QTest::mousePress(window_.windowHandle(), Qt::RightButton, {}, {50, 50});
    ASSERT_TRUE(menu.isVisible());
    for (int way = 0; way < 9; ++way)  // the mouse moves a little before the release
        QTest::mouseMove(menu.windowHandle(), {way, way});
    QTest::mouseRelease(menu.windowHandle(), Qt::RightButton, {}, {9, 9});
    for (const auto button : {Qt::RightButton, Qt::RightButton, Qt::LeftButton}) {
        EXPECT_EQ(cancelled, 0);
        EXPECT_TRUE(menu.isVisible());
        BeQuick();
        QTest::mouseClick(menu.windowHandle(), button, {}, {9, 9});
    }
    EXPECT_EQ(cancelled, 1);
}

TEST_F(Clicks, TheSecondHalfOfADoubleClickStaysInItsWindow) {
    QWidget above;
    QPushButton yes(QStringLiteral("是"), &above);
    above.setGeometry(QRect(list_.mapToGlobal(QPoint(10, 40)), QSize(100, 60)));
    QObject::connect(&yes, &QPushButton::clicked, &above, &QWidget::hide);
    int pressed = 0;
    QObject::connect(&list_, &TReportList::RowPressed, [&] { ++pressed; });
    above.show();
    ClickAt(yes, {5, 5});
    const QPoint below = list_.viewport()->mapFromGlobal(above.mapToGlobal(QPoint(5, 5)));
    BeQuick();
    ClickAt(*list_.viewport(), below);
    EXPECT_EQ(pressed, 0);
    LetSettle();
    ClickAt(*list_.viewport(), below);
    EXPECT_EQ(pressed, 1);
}

TEST_F(Clicks, ADoubleClickMeansTheRowThatTheUserSaw) {
    for (const int row : {0, 1, 2}) {
        DoubleClickAtOnce(list_, row);
        Show({"1", "2", "3", "4"}, QString::number(row));  // a deal changes a row, but moves none
    }
    EXPECT_EQ(chosen_, u"123");

    chosen_.clear();
    Show({"2", "3", "4"});  // a cancelled order disappears from the list
    DoubleClickAtOnce(list_, 1);
    EXPECT_EQ(chosen_, u"");
    DoubleClickRow(list_, 0);
    EXPECT_EQ(chosen_, u"2");

    chosen_.clear();
    const QPoint place = PlaceOfRow(list_, 1);
    ClickAt(*list_.viewport(), place);
    Show({"5", "2", "3", "4"});  // the list changes between the two clicks
    QTest::mouseDClick(list_.viewport(), Qt::LeftButton, {}, place);
    EXPECT_EQ(chosen_, u"3");
}

TEST_F(Clicks, ARowThatHasJustMovedIsNotSelectedInsteadOfTheOneThatWasMeant) {
    int pressed = 0;
    QObject::connect(&list_, &TReportList::RowPressed, [&] { ++pressed; });
    list_.Select(3);
    for (const int clicks : {1, 2}) {
        Show({"5", "1", "2", "3", "4"}, QString::number(clicks));
        ClickAt(*list_.viewport(), PlaceOfRow(list_, 1), clicks);
        EXPECT_TRUE(list_.SelectedRow().isEmpty());
        Show({"1", "2", "3", "4"});
    }
    EXPECT_EQ(pressed, 0);
    LetSettle();
    ClickAt(*list_.viewport(), PlaceOfRow(list_, 1));
    EXPECT_EQ(list_.SelectedRow().value(0), u"2");
}

TEST_F(Clicks, APressedRowStaysPressedWhereverItMoves) {
    QWidget& rows = *list_.viewport();
    const QPoint place = PlaceOfRow(list_, 1);
    QStringList pressed;
    QObject::connect(&list_, &TReportList::RowPressed, [&] { pressed += list_.SelectedRow().value(0); });
    QTest::mousePress(&rows, Qt::LeftButton, {}, place);
    Show({"5", "1", "2", "3", "4"});
    QMouseEvent tremble(QEvent::MouseMove, place + QPoint(1, 0), rows.mapToGlobal(place + QPoint(1, 0)),
                        Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(&rows, &tremble);
    QTest::mouseRelease(&rows, Qt::LeftButton, {}, place + QPoint(1, 0));
    EXPECT_EQ(pressed, QStringList{QStringLiteral("2")});
    EXPECT_EQ(list_.SelectedRow().value(0), u"2");
}
