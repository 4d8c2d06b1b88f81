#include <gtest/gtest.h>

#include <QHeaderView>
#include <QPushButton>
#include <QTest>

#include "controls/grid/ReportList.h"
#include "controls/PressOnce.h"

using namespace controls;

TEST(PressOnce, OnePressIsOneClick) {
    QPushButton button(QStringLiteral("买入"));
    PressOnce(button);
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
    // As the window system reports four quick clicks: every second press is a double click.
    EXPECT_EQ(count([&] {
                  quint64 time = 100000;
                  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonDblClick,
                                          QEvent::MouseButtonPress, QEvent::MouseButtonDblClick})
                      for (const auto each : {type, QEvent::MouseButtonRelease}) {
                          QMouseEvent event(each, QPointF(5, 5), button.mapToGlobal(QPointF(5, 5)),
                                            Qt::LeftButton, Qt::LeftButton, {});
                          event.setTimestamp(time += 50);
                          QApplication::sendEvent(&button, &event);
                      }
              }),
              1);
    EXPECT_EQ(count([&] {
                  QTest::mouseClick(&button, Qt::LeftButton);
                  QTest::mouseClick(&button, Qt::LeftButton);  // half a second later, for the events
              }),
              2);
}

TEST(ReportList, KeptWidthsCutNoRowThatIsThereAlready) {
    TReportList list;
    list.SetTitles({QStringLiteral("时间"), QStringLiteral("委托时间")});
    const QString kept = list.WidthsText();  // of the empty list
    const QString time = QStringLiteral("20260105 09:00:00");
    list.SetRows({{{time, time}}});
    const int needed = list.columnWidth(0);
    list.ApplyWidths(kept);
    EXPECT_EQ(list.columnWidth(0), needed);
    list.ApplyWidths(QStringLiteral("30,30"));
    EXPECT_EQ(list.columnWidth(0), 30);  // the user's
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
    list.SetRows(rows({{"1", "12.5%"}, {"2", "9%"}}));
    list.SortBy(1, Qt::AscendingOrder);
    EXPECT_EQ(order(), u"21");
}
