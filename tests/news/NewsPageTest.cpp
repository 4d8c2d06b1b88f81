#include <QApplication>
#include <QBuffer>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTextBrowser>

#include "datacenter/MarketFixture.h"
#include "news/item/NewsReader.h"
#include "news/list/NewsGraph.h"
#include "news/list/NewsPart.h"
#include "news/list/NewsTable.h"
#include "news/web/NewsF10.h"
#include "standin/NewsServer.h"
#include "standin/StandInExchange.h"

using namespace datacenter;

namespace news {
namespace {

using EFault = standin::TFault::EKind;

/// A news page after the login, together with its servers.
class NewsPageTest : public TProgramFolderTest, private TRecordingListener {
protected:
    void SetUp() override {
        ASSERT_TRUE(news_.Server().Listen());
        exchange_.setNow(TestMorning);
        exchange_.setNewsPort(news_.Server().GetPort());
        ASSERT_TRUE(exchange_.start());
        market_.SetTimings(QuickTimings());
        market_.SetListener(this);
        TLoginServer server;
        server.Host = QStringLiteral("127.0.0.1");
        server.Port = exchange_.ports().Login;
        bool isLoggedIn = false;
        market_.Login(server, QStringLiteral("demo"), QStringLiteral("demo"),
                      [&](const auto&) { isLoggedIn = true; });
        ASSERT_TRUE(WaitFor([&] { return isLoggedIn; }));
        market_.Start();
        ASSERT_TRUE(WaitFor([&] { return market_.IsConnected(); }));
        page_ = std::make_unique<TNewsGraph_new>(market_.Services());
        page_->resize(900, 500);
        page_->show();
    }
    void TearDown() override { market_.SetListener(nullptr); }
    void OnHisData(const THisEventParam& answer) override {
        if (page_) pages::NC_HISDATA.Send(*page_, nullptr, answer.Id.Kind, &answer);
    }

    TNewsTable& Table() { return *page_->findChild<TNewsTable*>(); }
    QStringList Titles() {
        QStringList titles;
        for (const TNewsRow& row : Table().GetRows())
            titles.append(row.Title);
        return titles;
    }
    void Click(const QString& caption) {
        for (QPushButton* button : page_->findChildren<QPushButton*>())
            if (button->text() == caption && button->isVisible()) return button->click();
        FAIL() << caption.toStdString();
    }
    bool IsPressed(const QString& caption) {
        return std::ranges::any_of(page_->findChildren<QPushButton*>(), [&](const QPushButton* button) {
            return button->text() == caption && button->isVisible() && button->isChecked();
        });
    }
    /// Waits until the text of the page's label changes, and returns it.
    QString NextLabel() {
        QLabel* label = page_->findChild<QLabel*>(QStringLiteral("lbPage"));
        const QString before = std::exchange(label_, {});
        WaitFor([&] { return label->text() != before; });
        return label_ = label->text();
    }

    standin::TNewsServer news_{TestMorning};
    standin::StandInExchange exchange_;
    TMarketData market_;
    std::unique_ptr<TNewsGraph_new> page_;
    QString label_ = QStringLiteral("页面信息");
};

TEST_F(NewsPageTest, PagesThroughTheSameTitlesOnBothChannels) {
    page_->Reload();
    EXPECT_EQ(NextLabel(), QStringLiteral("1/3"));
    QStringList first = Titles();
    EXPECT_EQ(first.size(), 50);
    Click(QStringLiteral("末页"));
    EXPECT_EQ(NextLabel(), QStringLiteral("3/3"));
    const QStringList last = Titles();
    EXPECT_EQ(last.size(), 20);
    Click(QStringLiteral("下一页"));  // ignored on the last page

    WriteFile(QStringLiteral("NewsDataset.ini"), "[WhichShow]\r\nMainZv=0\r\n");
    Click(QStringLiteral("全部"));
    EXPECT_EQ(NextLabel(), QStringLiteral("1/3"));
    EXPECT_EQ(Titles(), first);
    Click(QStringLiteral("下一页"));
    EXPECT_EQ(NextLabel(), QStringLiteral("2/3"));
    EXPECT_EQ(Titles().size(), 50);
    EXPECT_FALSE(first.contains(Titles().first()));
}

TEST_F(NewsPageTest, ShowsTheLastWishAndSaysWhenAServerFails) {
    news_.Server().SetFault({EFault::Delay, 300}, "query2=-1@@");
    Click(QStringLiteral("全部"));
    Click(QStringLiteral("农产品"));
    EXPECT_EQ(NextLabel(), QStringLiteral("1/3"));
    const QStringList farm = Titles();
    news_.Server().ClearFaults();

    const QString loading = QStringLiteral("正在载入");
    // An incomplete list must not be shown, as it would look complete.
    for (const standin::TFault fault :
         {standin::TFault{EFault::Close}, {EFault::Cut, 400}, {EFault::WrongLength, 9}}) {
        news_.Server().SetFault(fault, "query2=1@@");
        Click(QStringLiteral("金属资讯"));
        EXPECT_TRUE(Titles().isEmpty()) << "those of another list";
        EXPECT_TRUE(WaitFor([&] { return !Table().GetLine().contains(loading); })) << int(fault.Kind);
        EXPECT_TRUE(Titles().isEmpty());
        Click(QStringLiteral("农产品"));
        EXPECT_TRUE(WaitFor([&] { return Titles() == farm; }));
    }
    news_.Server().ClearFaults();
    news_.Server().Refuse(true);
    Click(QStringLiteral("金属资讯"));
    EXPECT_TRUE(WaitFor([&] { return !Table().GetLine().contains(loading); }));
    news_.Server().Refuse(false);
    page_->Reload();  // loads the latest choice, like the refresh command
    EXPECT_TRUE(WaitFor([&] { return !Titles().isEmpty(); }));
    EXPECT_NE(Titles(), farm);
}

TEST_F(NewsPageTest, APageThatFailsToComeIsStillTheNextOne) {
    page_->Reload();
    EXPECT_EQ(NextLabel(), QStringLiteral("1/3"));
    const QStringList first = Titles();
    news_.Server().SetFault({EFault::Close}, {}, 1);
    Click(QStringLiteral("下一页"));
    const auto isReasonShown = [this] {
        return std::ranges::any_of(page_->findChildren<QLabel*>(), [](const QLabel* label) {
            return label->isVisible() && label->text().contains(QStringLiteral("没有响应"));
        });
    };
    EXPECT_TRUE(WaitFor(isReasonShown));
    EXPECT_EQ(Titles(), first);
    Click(QStringLiteral("下一页"));
    EXPECT_EQ(NextLabel(), QStringLiteral("2/3"));
    EXPECT_FALSE(isReasonShown());
}

TEST_F(NewsPageTest, ShowsNewTitlesWhenItMayHaveMissedSome) {
    page_->Reload();
    ASSERT_TRUE(WaitFor([&] { return Titles().size() == 50; }));
    auto other = [number = 0]() mutable { return TQuoteCode{82, QString::number(++number)}; };
    foundation::TSec1900 now = TestMorning;
    const auto hasNewOnes = [&](auto action) {
        news_.SetNow(now += 3600);
        const QStringList before = Titles();
        action();
        return WaitFor([&] { return Titles() != before; }, 1000);
    };
    EXPECT_TRUE(hasNewOnes([&] { page_->Reload(); }));  // the refresh command
    EXPECT_TRUE(hasNewOnes([&] {
        page_->hide();
        page_->show();
        page_->SetCode(other());
        page_->Reload();
    }));

    // The titles that the user is reading stay in place.
    Table().selectRow(20);
    Table().scrollTo(Table().model()->index(30, 0));
    const auto placeOf = [&](int row) { return Table().rowViewportPosition(row); };
    const QString chosen = Titles()[20];
    const int place = placeOf(20);
    EXPECT_TRUE(hasNewOnes([&] { NC_NEW_TITLES.Send(*page_, nullptr); }));
    const int row = Table().currentIndex().row();
    EXPECT_EQ(Titles().value(row), chosen);
    EXPECT_GT(row, 20);
    EXPECT_EQ(placeOf(row), place);

    news_.Server().ForgetRequests();
    page_->SetCode(other());  // in the view beside the news
    page_->Reload();
    Click(QStringLiteral("下一页"));
    ASSERT_TRUE(WaitFor([&] { return !Titles().contains(chosen); }));
    NC_NEW_TITLES.Send(*page_, nullptr);  // doesn't reload an older page that the user is reading
    EXPECT_EQ(news_.Server().GetRequests().size(), 1);
}

TEST_F(NewsPageTest, AnotherCategoryEndsTheSearch) {
    page_->Reload();
    ASSERT_TRUE(WaitFor([&] { return Titles().size() == 50; }));
    auto* word = page_->findChild<QLineEdit*>();
    const auto search = [&](const QString& text) {
        word->setText(text);
        Click(QStringLiteral("确定"));
        return WaitFor([&] { return !Table().GetLine().startsWith(QStringLiteral("正在载入")); });
    };
    Click(QStringLiteral("金属资讯"));
    ASSERT_TRUE(search(QStringLiteral("产区")));
    EXPECT_FALSE(Titles().isEmpty());
    EXPECT_TRUE(
        std::ranges::all_of(Titles(), [&](const QString& title) { return title.contains(word->text()); }));
    EXPECT_FALSE(IsPressed(QStringLiteral("金属资讯"))) << "the search has found all news";
    for (const char* sign : {"1#", "1%"}) {
        ASSERT_TRUE(search(QString::fromLatin1(sign)));
        EXPECT_TRUE(Titles().isEmpty()) << "titles with a 1 only";
    }
    Click(QStringLiteral("农产品"));
    EXPECT_EQ(word->text(), QString());
    EXPECT_TRUE(WaitFor([&] { return Titles().size() == 50; }));
}

TEST_F(NewsPageTest, TheLastPageHasTitles) {
    standin::TFaultyServer own(standin::HttpRules(
        [](const standin::THttpQuery&) { return standin::THttpReply{"50\r\na@1@@d@t\r\n"}; }));
    ASSERT_TRUE(own.Listen());
    WriteFile(QStringLiteral("NewsDataset.ini"),
              "[WhichShow]\r\nCustom=1\r\n[IpSet]\r\ncustomip=127.0.0.1\r\ncustomport=" +
                  QByteArray::number(own.GetPort()) + "\r\n");
    Click(QStringLiteral("专用网站"));
    EXPECT_EQ(NextLabel(), QStringLiteral("1/1"));
}

TEST_F(NewsPageTest, ASmallPageAsksTheHttpServersBeforeTheListService) {
    WriteFile(QStringLiteral("config_vqnews.xml"),
              "<Root><Server Url=\"http://127.0.0.1:" + QByteArray::number(news_.Server().GetPort()) +
                  "/list\"/></Root>");
    QDomDocument settings;
    settings.setContent(QStringLiteral("<News IsMiniMode='TRUE' MiniMode_NewsType='7'/>"));
    page_->LoadSettings(settings.documentElement());
    const auto asked = [this](const char* sources, const char* part) {
        WriteFile(QStringLiteral("NewsDataset.ini"), sources);
        Table().SetRows({});
        news_.Server().ForgetRequests();
        page_->Reload();
        return WaitFor([&] { return news_.Server().GetRequests().join().contains(part); });
    };
    const auto hasOwnSite = [this] {
        return std::ranges::any_of(page_->findChildren<QPushButton*>(), [](const QPushButton* button) {
            return button->text() == QStringLiteral("专用网站") && button->isVisible();
        });
    };
    EXPECT_TRUE(asked("[WhichShow]\r\nMainZv=1\r\nCustom=1\r\n", "query2=-1"));
    EXPECT_TRUE(hasOwnSite());
    ASSERT_TRUE(WaitFor([this] { return !Table().GetRows().empty(); }));
    Click(QStringLiteral("专用网站"));
    ASSERT_TRUE(WaitFor([this] { return Table().GetRows().empty(); }));  // this site has no address
    Click(QStringLiteral("专用网站"));                                   // switches back
    ASSERT_TRUE(WaitFor([this] { return !Table().GetRows().empty(); }));
    EXPECT_TRUE(asked("[WhichShow]\r\nMainZv=0\r\nCustom=0\r\n", "news_type=7"));
    EXPECT_FALSE(hasOwnSite());
}

TEST_F(NewsPageTest, TheSameCodeAsksForFailedInformationAgain) {
    WriteFile(QStringLiteral("config_f10server.xml"),
              "<Root><ServerType_futures FileExt=\".htm\" URL=\"http://127.0.0.1:" +
                  QByteArray::number(news_.Server().GetPort()) + "/f10\"/></Root>");
    TNewsF10 information(market_.Services());  // not shown, so no browser is loaded
    const auto ask = [&] {
        news_.Server().ForgetRequests();
        information.SetCode({0, QStringLiteral("0101")});
        WaitFor([&] { return !news_.Server().GetRequests().isEmpty(); }, 500);
        return news_.Server().GetRequests().size();
    };
    news_.Server().SetFault({EFault::Close}, "dir.txt");
    EXPECT_EQ(ask(), 1);
    ASSERT_TRUE(WaitFor([&] { return !information.IsAsking(); }));
    news_.Server().ClearFaults();
    EXPECT_EQ(ask(), 1);
    ASSERT_TRUE(WaitFor([&] { return !information.IsAsking(); }));
    EXPECT_EQ(ask(), 0);
}

TEST_F(NewsPageTest, WhatFailedComesByItselfOnceTheServerIsBack) {
    WriteFile(QStringLiteral("config_f10server.xml"),
              "<Root><ServerType_futures FileExt=\".htm\" URL=\"http://127.0.0.1:" +
                  QByteArray::number(news_.Server().GetPort()) + "/f10\"/></Root>");
    TNewsF10 information(market_.Services());  // not shown, so no browser is loaded
    news_.Server().SetFault({EFault::Close});
    Click(QStringLiteral("全部"));
    information.SetCode({0, QStringLiteral("0101")});
    ASSERT_TRUE(WaitFor(
        [&] { return Table().GetLine().contains(QStringLiteral("没有响应")) && !information.IsAsking(); }));
    news_.Server().ClearFaults();
    EXPECT_TRUE(WaitFor([&] { return !Titles().isEmpty(); }));
    EXPECT_TRUE(WaitFor([&] { return information.findChildren<QPushButton*>().size() > 1; })) << "topics";
}

TEST_F(NewsPageTest, InformationIsAskedForAgainAfterAnEmptyAnswer) {
    int asked = 0;
    standin::TFaultyServer server(standin::HttpRules([&asked](const standin::THttpQuery&) {
        return standin::THttpReply{asked++ == 0 ? QByteArray() : QByteArray("A=a\r\nB=b\r\n")};
    }));
    ASSERT_TRUE(server.Listen());
    WriteFile(QStringLiteral("config_f10server.xml"),
              "<Root><ServerType_futures URL=\"http://127.0.0.1:" + QByteArray::number(server.GetPort()) +
                  "\"/></Root>");
    TNewsF10 information(market_.Services());  // not shown, so no browser is loaded
    information.SetCode({0, QStringLiteral("0101")});
    EXPECT_TRUE(WaitFor([&] { return information.findChildren<QPushButton*>().size() == 2; })) << "topics";
}

TEST_F(NewsPageTest, ShowsTheItemThatWasAskedForLast) {
    TNewsReader reader(market_.Services());
    page_->Reload();
    ASSERT_TRUE(WaitFor([&] { return Table().GetRows().size() == 50; }));
    const TNewsRow slow = Table().GetRows()[1], quick = Table().GetRows()[2], later = Table().GetRows()[3];
    news_.Server().SetFault({EFault::Delay, 200}, slow.Key.toLatin1());
    news_.Server().SetFault({EFault::Delay, 400}, later.Key.toLatin1());
    const auto shown = [&] {
        return reader.GetWindow() ? reader.GetWindow()->findChild<QTextBrowser*>()->toPlainText() : QString();
    };
    Table().selectRow(1);
    QTest::keyClick(&Table(), Qt::Key_Return);
    Q_EMIT Table().Opened(quick.Key);
    ASSERT_TRUE(WaitFor([&] { return !shown().isEmpty(); }));
    QString wrong;
    Q_EMIT Table().Opened(later.Key);
    ASSERT_TRUE(WaitFor([&] {
        if (shown().startsWith(slow.Title)) wrong = shown();
        return shown().startsWith(later.Title);
    }));
    EXPECT_EQ(wrong, QString());

    news_.Server().Refuse(true);
    Q_EMIT Table().Opened(quick.Key);
    EXPECT_TRUE(WaitFor([&] { return shown() == QStringLiteral("打开新闻内容失败..."); }));
}

TEST(NewsShowTest, PicturesComeBehindTheText) {
    QByteArray png;
    QBuffer file(&png);
    file.open(QIODevice::WriteOnly);
    QImage picture(1280, 200, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(&file, "PNG");
    standin::TFaultyServer server(standin::HttpRules([png](const standin::THttpQuery& query) {
        return standin::THttpReply{query.Target == "/a.png" ? png : QByteArray("text"), "image/png"};
    }));
    ASSERT_TRUE(server.Listen());
    TFrmNewsShow_Redt window;
    window.show();
    const QString address = QStringLiteral("http://127.0.0.1:%1/").arg(server.GetPort());
    window.ShowText(QStringLiteral("<img src=%1b.png>text<img src=%1a.png>").arg(address));
    QTextDocument& page = *window.findChild<QTextBrowser*>()->document();
    const auto size = [&page, address](const char* name) {
        return page.resource(QTextDocument::ImageResource, QUrl(address + QString::fromLatin1(name)))
            .value<QImage>()
            .size();
    };
    const qreal before = page.size().height();
    EXPECT_TRUE(WaitFor([&] { return size("a.png") == QSize(640, 100); }));
    EXPECT_GT(page.size().height(), before + 50);
    EXPECT_EQ(size("b.png"), QSize(1, 1));
}

}  // namespace
}  // namespace news
