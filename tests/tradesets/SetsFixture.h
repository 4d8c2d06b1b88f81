#pragma once

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QTabWidget>
#include <QTemporaryDir>
#include <QTest>

#include "controls/grid/ReportList.h"
#include "datacenter/MarketData.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "standin/counter/TradeCounter.h"
#include "support/LiveCenter.h"
#include "support/NotingDialogs.h"
#include "support/WaitFor.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/OrderForm.h"
#include "tradesets/PageSetView.h"
#include "tradesets/Register.h"
#include "tradewin/ClientMain.h"

/// The trading window with the page set of one server (market makers' or forward contracts'), and a counter
/// for the login.
class TSetsFixture : public testing::Test {
protected:
    static constexpr int Maker = standin::MakerCounter, Forward = standin::ForwardCounter;

    explicit TSetsFixture(int type) : Server(type, book_) {
        platform::SetAppFolder(folder_.path());
        EXPECT_TRUE(counter_.Listen() && Server.Listen());
        trading::TServerParam counter{QStringLiteral("柜台"), QStringLiteral("127.0.0.1")};
        counter.TradePort = counter_.GetTradePort();
        counter.PricePort = counter_.GetPushPort();
        platform::TIniFile file(folder_.filePath(QStringLiteral("ClientTradeServer.ini")));
        const QString section = type == Maker ? QStringLiteral("ZssServer") : QStringLiteral("ZyqServer");
        file.WriteString(section, QStringLiteral("Host"), QStringLiteral("127.0.0.1"));
        file.WriteInteger(section, QStringLiteral("Port"), Server.GetTradePort());
        EXPECT_TRUE(file.Save());
        market_.Services().Tables.SetTable(datacenter::EServerKind::Futures,
                                           book_.CodeTableFile(datacenter::EServerKind::Futures));
        tradedesk::TDeskRegistry registry;
        tradesets::RegisterDesk(registry);
        Client = std::make_unique<tradewin::TfrmClient>(services_, registry);
        Client->resize(1100, 300);
        Client->show();
        Client->GetSession().Servers().WriteServer(counter);
        Pages = Client->findChild<tradesets::TPageSetView*>();
    }
    ~TSetsFixture() override {
        Client.reset();
        platform::SetAppFolder({});
    }

    /// Logs in to the counter. The page set then logs in automatically.
    void Login() {
        auto* const tabs = static_cast<QTabWidget*>(Pages->parentWidget()->parentWidget());
        tabs->setCurrentWidget(Pages);
        ASSERT_TRUE(Client->GetSession()
                        .Login(QStringLiteral("柜台"), QStringLiteral("demo"), QStringLiteral("demo"),
                               [](const QString&) {})
                        .Ok);
        ASSERT_TRUE(WaitFor([this] { return Pages->Account().IsLoggedIn(); }))
            << Pages->Account().GetNotice().toStdString();
    }

    /// Shows the page with this caption and returns it.
    QWidget* Open(const QString& caption) {
        for (auto* button : Pages->findChildren<QAbstractButton*>())
            if (button->text().remove(u'\n') == caption && button->isCheckable()) button->click();
        for (auto* tabs : Pages->findChildren<QTabWidget*>())
            for (int i = 0; i < tabs->count(); ++i)
                if (tabs->tabText(i) == caption) {
                    tabs->setCurrentIndex(i);
                    return tabs->widget(i);
                }
        return nullptr;
    }
    /// The list on this page.
    controls::TReportList& List(const QString& caption) {
        QWidget* const page = Open(caption);
        for (auto* list : page->findChildren<controls::TReportList*>())
            if (list->isVisible()) return *list;
        throw std::logic_error("no list");
    }
    static QStringList Row(const controls::TReportList& list, int row = 0) {
        return row < int(list.Rows().size()) ? list.Rows()[size_t(row)].Cells : QStringList();
    }
    static QAbstractButton* FindButton(const QWidget& window, const QString& caption) {
        for (auto* button : window.findChildren<QAbstractButton*>())
            if (button->text() == caption && !button->isHidden()) return button;
        throw std::logic_error("no button");
    }

    tradedesk::TOrderForm* Form() const { return Client->findChild<tradedesk::TOrderForm*>(); }
    tradedesk::TOrderForm& OpenForm() {
        FindButton(*Pages, QStringLiteral("普通交易"))->click();
        return *Form();
    }
    static QComboBox& AmountBox(const QWidget& window) {
        for (QComboBox* box : window.findChildren<QComboBox*>())
            if (box->isEditable()) return *box;
        throw std::logic_error("no quantity box");
    }
    static QLineEdit& PriceBox(const QWidget& window) {
        for (QLineEdit* edit : window.findChildren<QLineEdit*>())
            if (edit->parent()->inherits("QGroupBox")) return *edit;
        throw std::logic_error("no price box");
    }
    static void Order(const tradedesk::TOrderForm& form, const QString& price, const QString& quantity,
                      const QString& button = QStringLiteral("买入开仓")) {
        form.findChild<tradedesk::TContractPicker*>()->Choose(QStringLiteral("CU04"));
        AmountBox(form).setEditText(quantity);
        PriceBox(form).setText(price);
        FindButton(form, button)->click();
    }
    /// Sends an order, and waits until the user is told the result.
    void OrderAndWait(const QString& price, const QString& quantity) {
        const auto told = Dialogs.Shown.size();
        Order(OpenForm(), price, quantity);
        ASSERT_TRUE(WaitFor([&] { return Dialogs.Shown.size() >= told + 2; }));  // question and answer
    }
    QByteArrayList Requests(const QByteArray& start) {
        QByteArrayList lines = Server.TradeServer().GetRequests();
        lines.removeIf([&](const QByteArray& line) { return !line.startsWith(start); });
        return lines;
    }

    QTemporaryDir folder_;
    standin::TMarketBook book_;
    standin::TTradeCounter counter_{0, book_};
    standin::TTradeCounter Server;
    datacenter::TMarketData market_;
    TLiveCenter center_;
    datacenter::TMarketServices services_{market_.Services().Tables, market_.Services().Markets,
                                          market_.Services().Codes, market_.Services().Prices, center_};
    TNotingDialogs Dialogs;
    std::unique_ptr<tradewin::TfrmClient> Client;
    tradesets::TPageSetView* Pages;
};
