#include <QPushButton>

#include "support/Clicks.h"
#include "support/ModalWindow.h"
#include "TillbrookFixture.h"
#include "tradeprog/windows/NumberEdit.h"
#include "tradeprog/windows/OrderWindows.h"
#include "tradeprog/windows/QueryPages.h"

/// Tests in which the screen changes just before the user clicks.
namespace tradeprog {

namespace {

class TillbrookMouseTest : public TillbrookTest {
protected:
    void TearDown() override {
        QCursor::setPos(0, 0);
        TillbrookTest::TearDown();
    }
    void OpenWithoutQuestions() {
        Open();
        Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    }
    TReportList& List(const char16_t* name) {
        return *main_->findChild<TReportList*>(QString::fromUtf16(name));
    }
    int Requests(const char* start) {
        const QByteArrayList all = server_.TradeServer().GetRequests();
        return int(std::ranges::count_if(all, [&](const QByteArray& one) { return one.startsWith(start); }));
    }
};

}  // namespace

TEST_F(TillbrookMouseTest, ADoubleClickCancelsTheOrderThatTheUserSawOrNone) {
    OpenWithoutQuestions();
    Desk().Submit(Order(1), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    TReportList& list = List(u"ListViewOrder");
    LetSettle();
    Desk().Submit(Order(2), {});  // appears at the top of the list
    ASSERT_TRUE(WaitFor([&] { return list.Rows().size() == 2; }));
    DoubleClickAtOnce(list, 0);
    EXPECT_FALSE(WaitFor([this] { return Requests("2|") > 0; }, 300));
    DoubleClickRow(list, 1);
    EXPECT_TRUE(WaitFor([this] { return !Desk().Orders().IsOpen(QStringLiteral("1001")); }));
    EXPECT_TRUE(Desk().Orders().IsOpen(QStringLiteral("1002")));
}

TEST_F(TillbrookMouseTest, APositionIsChosenAlsoWhileTheListIsFilledAndNoThirdClickClosesIt) {
    OpenWithoutQuestions();
    Desk().Submit(Order(2), {});
    ASSERT_TRUE(WaitFor([this] { return FirstRow() == QStringLiteral("已报 0"); }));
    server_.Deal(1001, 2, 101);
    QTest::keyClick(main_.get(), Qt::Key_F6);
    TReportList &sums = List(u"ListViewHold"), &positions = List(u"ListView4");
    ASSERT_TRUE(WaitFor([&] { return positions.Rows().size() == 1; }));

    ASSERT_NE(Panel().GetCode(), code_);
    const QPoint place = PlaceOfRow(sums, 0);
    QTest::mousePress(sums.viewport(), Qt::LeftButton, {}, place);
    std::vector<controls::TReportRow> rows = sums.Rows();
    rows[0].Cells.last() += u'0';  // as after a quote
    rows.insert(rows.begin(), {{QStringLiteral("CU09")}});
    sums.SetRows(std::move(rows), {0, 1});
    QTest::mouseRelease(sums.viewport(), Qt::LeftButton, {}, place);
    EXPECT_EQ(Panel().GetCode(), code_);
    QTest::keyClick(&sums, Qt::Key_Up);
    EXPECT_EQ(Panel().GetCode(), QStringLiteral("CU09"));
    QTest::mouseDClick(sums.viewport(), Qt::LeftButton, {}, PlaceOfRow(sums, 1));
    EXPECT_EQ(main_->focusWidget(), Panel().findChild<TNumberEdit*>()) << "he types the price";

    LetSettle();
    const QPoint position = PlaceOfRow(positions, 0);
    ClickAt(*positions.viewport(), position);
    int thirdClicks = 0;
    WhenModal([&](QWidget& window) {
        // Moves the window so that its button is under the mouse.
        auto* const button = window.findChild<TOrderPanel*>()->findChild<QPushButton*>();
        window.findChild<TNumberEdit*>()->setText(QStringLiteral("100"));
        const QPoint mouse = positions.viewport()->mapToGlobal(position);
        window.move(window.pos() + mouse - button->mapToGlobal(button->rect().center()));
        ClickAt(*button, button->rect().center());
        ++thirdClicks;
    });
    BeQuick();
    ClickAt(*positions.viewport(), position);
    EXPECT_EQ(thirdClicks, 1);
    EXPECT_FALSE(WaitFor([this] { return SentOrders() > 1; }, 300));
}

}  // namespace tradeprog
