#include <gtest/gtest.h>

#include <QPainter>
#include <QSignalSpy>
#include <QTest>

#include "controls/tabs/TabControlEx.h"

using namespace controls;

namespace {

struct TPages {
    TPages() {
        Window.resize(600, 300);
        Head->setGeometry(0, 0, 600, 30);
        Pages->setGeometry(0, 30, 600, 270);
        Head->SetTabControl(Pages);
        TTitleLook look;
        look.PageTitleWidth = 101;
        look.CloseButtonRect = QRect(QPoint(78, 3), QPoint(94, 24));
        Head->SetLook(look);
        for (int i = 0; i < 4; ++i)
            Sheets.append(new TTabControlExSheet(QString::number(i), Pages));
        Pages->SetActivePage(Sheets[0]);
        Window.show();
    }
    void Click(int x, int y) { QTest::mouseClick(Head, Qt::LeftButton, {}, {x, y}); }

    QWidget Window;
    TTabControlExHead* Head = new TTabControlExHead(&Window);
    TTabControlEx* Pages = new TTabControlEx(&Window);
    QList<TTabControlExSheet*> Sheets;
};

}  // namespace

TEST(TabControlEx, ShowsOnePageAndKeepsTheOrderOfTitles) {
    TPages t;
    t.Pages->SetActivePage(t.Sheets[2]);
    t.Pages->SetActivePage(t.Sheets[1]);
    EXPECT_EQ(t.Pages->GetSheets(), t.Sheets);
    for (auto* sheet : t.Sheets)
        EXPECT_EQ(sheet->isVisible(), sheet == t.Sheets[1]);

    t.Window.resize(800, 400);
    t.Pages->resize(800, 370);
    EXPECT_EQ(t.Sheets[1]->size(), QSize(800, 370));
    t.Pages->SetActivePage(t.Sheets[3]);
    EXPECT_EQ(t.Sheets[3]->size(), QSize(800, 370));
}

TEST(TabControlEx, TitlesEndOnePixelBeforeTheNext) {
    TPages t;
    EXPECT_EQ(t.Head->GetPageRect(t.Sheets[1]), QRect(101, 0, 100, 28));
    EXPECT_EQ(t.Head->PageAtPoint({200, 5}).Sheet, t.Sheets[1]);
    EXPECT_EQ(t.Head->PageAtPoint({201, 5}).Sheet, nullptr);
    EXPECT_EQ(t.Head->PageAtPoint({202, 5}).Sheet, t.Sheets[2]);
    EXPECT_EQ(t.Head->GetFreeRect(), QRect(404, 0, 196, 28));

    t.Head->SetFirstTab(2);
    EXPECT_FALSE(t.Head->GetPageRect(t.Sheets[1]));
    EXPECT_EQ(t.Head->PageAtPoint({5, 5}).Sheet, t.Sheets[2]);
    EXPECT_EQ(t.Head->GetFreeRect()->left(), 202);
    t.Head->SetFirstTab(4);
    EXPECT_EQ(t.Head->GetFirstTab(), 2);
    EXPECT_FALSE(TTabControlExHead().GetFreeRect());
}

TEST(TabControlEx, ClickChangesThePageOrAsksForItsEnd) {
    TPages t;
    QStringList events;
    QObject::connect(t.Head, &TTabControlExHead::CloseButtonClick,
                     [&](auto* sheet) { events << QStringLiteral("close ") + sheet->GetCaption(); });
    QObject::connect(t.Head, &TTabControlExHead::ActivePageChange, [&](auto* sheet) {
        events
            << QStringLiteral("%1 over %2").arg(sheet->GetCaption(), t.Pages->GetActivePage()->GetCaption());
    });
    QObject::connect(t.Head, &TTabControlExHead::AfterActivePageChange, [&](auto*) {
        events << QStringLiteral("now ") + t.Pages->GetActivePage()->GetCaption();
    });

    t.Click(180, 10);
    EXPECT_EQ(events.join(u'\n'), u"close 1");
    EXPECT_EQ(t.Pages->GetActivePage(), t.Sheets[0]);
    events.clear();
    t.Click(110, 10);
    EXPECT_EQ(events.join(u'\n'), u"1 over 0\nnow 1");
}

TEST(TabControlEx, PressBesideTheTitlesReachesTheTitleBar) {
    TPages t;
    for (const auto& [x, taken] : {std::pair{110, true}, {500, false}}) {
        QMouseEvent press(QEvent::MouseButtonPress, QPointF(x, 10), t.Head->mapToGlobal(QPointF(x, 10)),
                          Qt::LeftButton, Qt::LeftButton, {});
        static_cast<QObject*>(t.Head)->event(&press);
        EXPECT_EQ(press.isAccepted(), taken) << x;
    }
}

TEST(TabControlEx, RemovedPageLeavesNothingBehind) {
    TPages t;
    const QPointer<QWidget> removed = t.Sheets[0];
    QObject::connect(t.Head, &TTabControlExHead::CloseButtonClick, t.Pages, &TTabControlEx::RemoveSheet);
    t.Click(80, 10);
    EXPECT_EQ(t.Pages->GetActivePage(), nullptr);
    EXPECT_EQ(t.Head->PageAtPoint({5, 5}).Sheet, t.Sheets[1]);
    // A click that still reaches the closing page is ignored.
    QTest::mouseClick(removed, Qt::LeftButton);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(removed);

    // The same when the owner deletes the page.
    t.Pages->SetActivePage(t.Sheets[1]);
    delete t.Sheets[1];
    EXPECT_EQ(t.Pages->GetActivePage(), nullptr);
    EXPECT_EQ(t.Pages->GetSheets().size(), 2);
}

TEST(TabControlEx, ADoubleClickOnACrossClosesOnePage) {
    TPages t;
    QObject::connect(t.Head, &TTabControlExHead::CloseButtonClick, t.Pages, &TTabControlEx::RemoveSheet);
    const QPoint cross(80, 10);
    QTest::mouseClick(t.Head, Qt::LeftButton, {}, cross);
    QTest::mouseDClick(t.Head, Qt::LeftButton, {}, cross);
    EXPECT_EQ(t.Pages->GetSheets().size(), 3);
    QTest::qWait(700);
    t.Click(cross.x(), cross.y());
    EXPECT_EQ(t.Pages->GetSheets().size(), 2);
}

TEST(PanelEx, TransparentPanelShowsItsParentUnderItsOwnPainting) {
    TPanelEx parent;
    parent.resize(40, 40);
    parent.OnPaint = [](QPainter& painter) { painter.fillRect(0, 0, 40, 40, Qt::green); };
    TPanelEx panel(&parent);
    panel.setGeometry(10, 10, 20, 20);
    panel.SetColor(Qt::blue);
    panel.OnPaint = [](QPainter& painter) { painter.fillRect(0, 0, 5, 5, Qt::red); };

    EXPECT_EQ(parent.grab().toImage().pixelColor(25, 25), QColor(Qt::blue));
    panel.SetTransparent(true);
    const QImage picture = parent.grab().toImage();
    EXPECT_EQ(picture.pixelColor(25, 25), QColor(Qt::green));
    EXPECT_EQ(picture.pixelColor(12, 12), QColor(Qt::red));
}
