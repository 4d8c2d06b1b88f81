#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QHeaderView>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>

#include "controls/grid/ReportList.h"
#include "controls/PreventDoublePress.h"

using namespace controls;

TEST(PreventDoublePress, OnePressIsOneClick) {
    QPushButton button(QStringLiteral("买入"));
    PreventDoublePress(button);
    button.show();
    int clicks = 0;
    QObject::connect(&button, &QPushButton::clicked, [&clicks] { ++clicks; });
    const auto count = [&clicks](auto act) {
        clicks = 0;
        act();
        return clicks;
    };
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space})
        EXPECT_EQ(count([&] {
                      QKeyEvent press(QEvent::KeyPress, key, {}), held(QEvent::KeyPress, key, {}, {}, true),
                          release(QEvent::KeyRelease, key, {});
                      for (QKeyEvent* event : {&press, &held, &held, &release})
                          QApplication::sendEvent(&button, event);
                  }),
                  1);
}

TEST(ReportList, KeptWidthsCutNoRowThatIsThereAlready) {
    TReportList list;
    list.SetTitles({QStringLiteral("时间"), QStringLiteral("委托时间")});
    const QString kept = list.WidthsText();  // saved while the list is empty
    const QString time = QStringLiteral("20260105 09:00:00");
    list.SetRows({{{time, time}}});
    const int needed = list.columnWidth(0);
    list.ApplyWidths(kept);
    EXPECT_EQ(list.columnWidth(0), needed);
    list.ApplyWidths(QStringLiteral("30,30"));
    EXPECT_EQ(list.columnWidth(0), 30);  // a width chosen by the user
}

TEST(ReportList, ARowThatIsOutOfDateLooksSoWhileItIsSelected) {
    TReportList list;
    list.SetTitles({QStringLiteral("合约")});
    const auto getBackground = [&list](const QColor& color) {
        list.SetRows({{{QStringLiteral("CU03")}, color}}, {0});
        list.Select(0);
        return list.viewport()->grab().toImage().pixelColor(1, 1);
    };
    EXPECT_NE(getBackground(Qt::gray), getBackground({}));
}

TEST(ReportList, SortsByValueAndKeepsTheChosenOrderWhereverItMoves) {
    TReportList list;
    list.SetTitles({QStringLiteral("委托号"), QStringLiteral("价格")});
    const auto rows = [](std::initializer_list<std::pair<const char*, const char*>> cells) {
        std::vector<TReportRow> made;
        for (const auto& [number, price] : cells)
            made.push_back({{QString::fromLatin1(number), QString::fromLatin1(price)}});
        return made;
    };
    const auto order = [&list] {
        QString numbers;
        for (const TReportRow& row : list.Rows())
            numbers += row.Cells[0];
        return numbers;
    };
    list.show();
    QTest::keyClick(&list, Qt::Key_C, Qt::ControlModifier);  // there is no row to copy yet
    list.SetRows(rows({{"1", "10.5"}, {"3", "nan"}, {"2", "9.25"}}));
    list.Select(0);
    const auto clickTitle = [&list](int column) {
        const QPoint place(list.header()->sectionViewportPosition(column) + 10, 5);
        QTest::mouseClick(list.header()->viewport(), Qt::LeftButton, {}, place);
    };
    const QString widths = list.WidthsText();
    clickTitle(1);
    EXPECT_EQ(order(), u"213");
    EXPECT_EQ(list.WidthsText(), widths);
    EXPECT_EQ(list.Cell(list.SelectedRow(), QStringLiteral("委托号")), u"1");
    clickTitle(1);
    EXPECT_EQ(order(), u"312");
    list.SetRows(rows({{"4", "11"}, {"1", "10.5"}, {"2", "9.25"}}), {0});
    EXPECT_EQ(order(), u"412");
    EXPECT_EQ(list.SelectedRow().value(0), u"1");
    list.ForgetSorting();
    list.SetRows(rows({{"2", "9.25"}, {"4", "11"}}), {0});
    EXPECT_EQ(order(), u"24");
    EXPECT_TRUE(list.SelectedRow().isEmpty());
    list.SetRows(rows({{"1", "12.5%"}, {"2", "9%"}, {"3", "1,200.00"}}));
    list.setCurrentIndex(list.model()->index(0, 1));
    list.SortBy(1, Qt::AscendingOrder);
    QTest::keyClick(&list, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), QStringLiteral("12.5%"));
    EXPECT_EQ(order(), u"213");
}

namespace {

/// A list of orders in which the server puts the newest first.
class TOrderListTest : public testing::Test {
protected:
    TOrderListTest() {
        list_.SetTitles({QStringLiteral("委托号"), QStringLiteral("状态")});
        list_.resize(200, 200);
        list_.show();
        Take(100);
    }

    void Take(int more) {
        newest_ += more;
        std::vector<TReportRow> rows;
        for (int number = newest_; number > 0; --number)
            rows.push_back(
                {{QString::number(number), number == dealt_ ? QStringLiteral("已成") : QString()}});
        list_.SetRows(std::move(rows), {0});
    }
    int OrderAt(int y) const { return list_.Rows()[size_t(list_.indexAt({5, y}).row())].Cells[0].toInt(); }
    /// Clicks a row to the right of the columns.
    void Choose(int y) {
        QTest::mouseClick(list_.viewport(), Qt::LeftButton, {}, {150, y});
        EXPECT_EQ(list_.SelectedRow().value(0).toInt(), OrderAt(y));
    }
    void ScrollTo(int row) { list_.verticalScrollBar()->setValue(row); }

    TReportList list_;
    int newest_ = 0, dealt_ = 0;
};

constexpr int Top = 5, Middle = 100;

}  // namespace

TEST_F(TOrderListTest, NewOrdersComeInSightWhereverTheUserWaitsForThem) {
    Choose(Middle);
    for (const Qt::SortOrder order : {Qt::AscendingOrder, Qt::DescendingOrder})
        list_.SortBy(0, order);
    for (int order = 0; order < 20; ++order) {
        Take(1);
        ASSERT_EQ(OrderAt(Top), newest_);
    }
    list_.hide();
    Take(20);
    list_.show();
    QTest::qWait(10);
    EXPECT_EQ(OrderAt(Top), newest_);
    list_.SortBy(0, Qt::AscendingOrder);
    list_.scrollToBottom();
    const int last = list_.visualRect(list_.model()->index(newest_ - 1, 0)).center().y();
    for (int order = 0; order < 20; ++order) {
        Take(1);
        ASSERT_EQ(OrderAt(last), newest_);
    }
}

TEST_F(TOrderListTest, TheRowThatWasPressedIsMeantThoughItMovesBeforeTheRelease) {
    Choose(Middle);
    const QString chosen = list_.SelectedRow().value(0);
    QTest::mousePress(list_.viewport(), Qt::LeftButton, {}, {150, Middle});
    Take(1);
    QTest::mouseRelease(list_.viewport(), Qt::LeftButton, {}, {150, Middle});
    EXPECT_EQ(list_.SelectedRow().value(0), chosen);
}

TEST_F(TOrderListTest, WhatTheUserReadsFurtherDownStandsStill) {
    list_.SortBy(1, Qt::AscendingOrder);
    ScrollTo(60);
    const int read = OrderAt(Middle);
    dealt_ = OrderAt(Top);  // moves to the end of the list
    Take(3);
    EXPECT_EQ(OrderAt(Middle), read);
    Choose(Middle);
    Take(3);
    EXPECT_EQ(OrderAt(Middle), read);
    list_.SortBy(0, Qt::DescendingOrder);  // the user wants to see the newest orders
    Take(1);
    EXPECT_EQ(OrderAt(Top), newest_);
}

TEST_F(TOrderListTest, WhatAPageHasSelectedStaysInSightUntilOthersCome) {
    list_.Select(0);
    std::vector<TReportRow> rows = list_.Rows();
    std::ranges::reverse(rows);
    list_.SetRows(rows, {0});
    EXPECT_TRUE(list_.viewport()->rect().contains(list_.visualRect(list_.currentIndex())));
    ScrollTo(0);
    list_.Select(0);
    for (int order = 0; order < 20; ++order)
        Take(1);
    EXPECT_EQ(OrderAt(Top), newest_);
}

TEST(ReportList, TheOnlyRowIsSelectedByAnArrowKey) {
    TReportList list;
    list.SetTitles({QStringLiteral("委托号")});
    list.SetRows({{{QStringLiteral("1")}}});
    list.show();
    list.setFocus();
    QStringList reached;
    QObject::connect(&list, &TReportList::RowReached, [&] { reached += list.SelectedRow(); });
    for (int press = 0; press < 2; ++press)
        QTest::keyClick(&list, Qt::Key_Down);
    EXPECT_EQ(reached, QStringList(QStringLiteral("1")));
}

TEST(ReportList, TitlesStandStill) {
    TReportList list;
    list.SetTitles({QStringLiteral("委托号"), QStringLiteral("订货/转让可用数量")});
    const TReportRow dealt{{QStringLiteral("1"), QStringLiteral("2")}}, placed{{QStringLiteral("2"), {}}};
    list.SetRows({dealt});
    list.show();
    const auto grab = [&list] { return list.header()->grab().toImage(); };
    const QImage before = grab();
    list.SetRows({placed, dealt});
    EXPECT_EQ(grab(), before);
    list.SortBy(1, Qt::AscendingOrder);
    const QImage after = grab();
    EXPECT_NE(after, before);
    const QRect text(0, before.height() / 4, before.width(), before.height());
    EXPECT_EQ(after.copy(text), before.copy(text));
}
