#include <gtest/gtest.h>

#include <QPushButton>
#include <QTest>

#include "controls/PressOnce.h"
#include "support/RestingMouse.h"

using namespace controls;

namespace {

/// The mouse rests somewhere while the screen changes.
class RestingMouse : public testing::Test {
protected:
    void SetUp() override {
        window_.setGeometry(100, 100, 400, 300);
        button_.setGeometry(20, 200, 100, 30);
        list_.setGeometry(0, 0, 400, 190);
        PressOnce(button_);
        QObject::connect(&button_, &QPushButton::clicked, [this] { ++clicks_; });
        list_.SetTitles({QStringLiteral("委托号"), QStringLiteral("成交数量")});
        QObject::connect(&list_, &TReportList::RowDoubleClicked,
                         [this] { chosen_ += list_.SelectedRow().value(0); });
        window_.show();
        Show({"1", "2", "3", "4"});
    }
    void TearDown() override { QCursor::setPos(0, 0); }

    void Show(const QStringList& orders, const QString& dealt = QStringLiteral("0")) {
        std::vector<TReportRow> rows;
        for (const QString& order : orders)
            rows.push_back({{order, dealt}});
        list_.SetRows(std::move(rows), {0});
    }
    QPoint RowAt(int row) const { return list_.viewport()->mapToGlobal(PlaceOfRow(list_, row)); }
    /// What the window system reports: the mouse stands there already.
    static void Click(const QWidget& widget) {
        const QWidget& window = *widget.window();
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, window.mapFromGlobal(QCursor::pos()));
    }

    QWidget window_;
    QPushButton button_{&window_};
    TReportList list_{&window_};
    int clicks_ = 0;
    QString chosen_;
};

}  // namespace

TEST_F(RestingMouse, NoButtonTakesTheClickThatWasMeantForWhatStoodThere) {
    const QPoint place = button_.mapToGlobal(QPoint(50, 15));
    QWidget message;
    message.setGeometry(QRect(place, QSize(200, 100)).translated(-100, -50));
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a message that covered it is gone",
         [&] {
             message.show();
             RestMouseAt(place);
             message.hide();
         }},
        {"the layout moves it there",
         [&] {
             button_.move(20, 240);
             RestMouseAt(place);
             button_.move(20, 200);
         }},
        {"its window opens there",
         [&] {
             window_.hide();
             RestMouseAt(place);
             window_.show();
         }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        clicks_ = 0;
        RestMouseAt(place);
        change();
        list_.setFocus();
        Click(button_);
        EXPECT_EQ(clicks_, 0);
        EXPECT_EQ(window_.focusWidget(), &list_);  // or the next Enter would press it
        QCursor::setPos(place + QPoint(20, 5));    // the user has seen it, and aims
        Click(button_);
        EXPECT_EQ(clicks_, 1);
        RestMouseAt(place);
        Click(button_);
        EXPECT_EQ(clicks_, 2);
    }
}

TEST_F(RestingMouse, QuickClicksOnWhatStaysCount) {
    RestMouseAt(button_.mapToGlobal(QPoint(50, 15)));
    for (int click = 1; click <= 3; ++click) {
        Click(button_);
        EXPECT_EQ(clicks_, click);
        button_.move(20, 200 + click);  // it is still the same one
    }
    for (const int row : {0, 1, 2}) {
        QCursor::setPos(RowAt(row));
        DoubleClickRow(list_, row);
        Show({"1", "2", "3", "4"}, QString::number(row));  // a deal moves no row
    }
    EXPECT_EQ(chosen_, u"123");
    // Behind an order window, a list may be filled as it likes.
    RestMouseAt(RowAt(1));
    QPushButton above;
    PressOnce(above);
    QObject::connect(&above, &QPushButton::clicked, [this] { ++clicks_; });
    above.setGeometry(QRect(QCursor::pos() - QPoint(40, 10), QSize(80, 30)));
    above.show();
    RestMouseAt(QCursor::pos());
    Show({"2", "3", "4", "5"});
    Click(above);
    EXPECT_EQ(clicks_, 4);
}

TEST_F(RestingMouse, ADoubleClickMeansTheRowThatTheUserSaw) {
    const auto restOnSecond = [this] {
        Show({"1", "2", "3", "4"});
        chosen_.clear();
        RestMouseAt(RowAt(1));
    };
    restOnSecond();
    Show({"2", "3", "4"});  // a cancelled order leaves the list
    DoubleClickRow(list_, 1);
    EXPECT_EQ(chosen_, u"");
    DoubleClickRow(list_, 0);
    EXPECT_EQ(chosen_, u"2");

    restOnSecond();
    Click(*list_.viewport());
    Show({"5", "1", "2", "3", "4"});  // between the two clicks
    QTest::mouseDClick(list_.viewport(), Qt::LeftButton, {}, list_.viewport()->mapFromGlobal(RowAt(1)));
    EXPECT_EQ(chosen_, u"2");
}

TEST_F(RestingMouse, APressedRowStaysPressedWhereverItMoves) {
    QWidget& rows = *list_.viewport();
    const QPoint place = rows.mapFromGlobal(RowAt(1));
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
