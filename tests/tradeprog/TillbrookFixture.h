#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QTest>

#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "standin/counter/CounterCodes.h"
#include "standin/till/TillServer.h"
#include "support/WaitFor.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/MainForm.h"
#include "tradeprog/windows/OrderPanel.h"

namespace tradeprog {

using EFault = standin::TFault::EKind;

/// A client that is logged in, its server, and the user's answers to questions.
class TillbrookTest : public testing::Test, protected foundation::IDialogs {
protected:
    void SetUp() override {
        foundation::SetDialogs(this);
        platform::SetAppFolder(folder_.path());
        ASSERT_TRUE(server_.Listen());
        code_ = FirstCode();
        server_.SetPrices(code_, 100, 101);
        trading::TServerParam entry;
        entry.Host = QStringLiteral("127.0.0.1");
        entry.TradePort = server_.GetTradePort();
        entry.PricePort = server_.GetPushPort();
        client_.Configure(entry, {});
    }
    void TearDown() override {
        main_.reset();
        foundation::SetDialogs(nullptr);
        platform::SetAppFolder({});
    }
    QString FirstCode() const { return standin::CodesOf(market_).front().Code; }
    void Open() {
        main_ = std::make_unique<TMainForm>(
            client_, TLogon{QStringLiteral("demo"), QStringLiteral("demo"), {}}, times_);
        main_->show();
        ASSERT_TRUE(WaitFor([this] { return !Desk().Codes().Codes().empty(); }));
        ASSERT_TRUE(WaitFor([this] {
            if (Desk().Quotes().Find(code_) != nullptr) return true;
            server_.SetPrices(code_, 100, 101);  // repeated until the push connection is ready
            return false;
        }));
        QTest::keyClick(main_.get(), Qt::Key_F3);
        ASSERT_TRUE(WaitFor([this] { return Loaded(); }));
    }
    bool Loaded() const { return !client_.IsBusy(OpOrders); }
    TOrderDesk& Desk() { return main_->GetDesk(); }
    TOrderPanel& Panel() { return *main_->findChild<TOrderPanel*>(); }
    TOrderDraft Order(int quantity, int price = 101) const {
        return {code_, EBuySell::Buy, EOpenClose::Open, QString::number(price), QString::number(quantity)};
    }
    QString FirstRow() {
        const TClientOrders& orders = Desk().Orders();
        if (orders.Table().Rows.empty()) return {};
        return orders.State(0) + u' ' + orders.Cell(0, QStringLiteral("成交数量"));
    }
    int SentOrders() {
        int count = 0;
        for (const QByteArray& request : server_.TradeServer().GetRequests())
            count += request.startsWith("1|");
        return count;
    }
    void Fail(standin::TFault fault, const QByteArray& operation) {
        server_.TradeServer().SetFault(fault, operation);
    }

    void ShowMessage(const QString& text, const QString&) override { messages_.append(text); }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        messages_.append(text);
        if (whileAsked_) std::exchange(whileAsked_, nullptr)();
        return yes_;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
    bool OpenDocument(const QString&) override { return false; }

    QTemporaryDir folder_;
    standin::TMarketBook market_;
    standin::TTillServer server_{market_};
    QString code_;
    TTradeServer client_;
    TPushTimes times_;
    std::unique_ptr<TMainForm> main_;
    QStringList messages_;
    bool yes_ = true;
    std::function<void()> whileAsked_;
};

}  // namespace tradeprog
