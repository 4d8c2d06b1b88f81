#include "tradewin/RegisterParts.h"

#include <QAction>

#include "foundation/ValueFile.h"
#include "tradewin/ClientMain.h"
#include "tradewin/OrderProgram.h"
#include "tradewin/TradeUdp.h"

namespace tradewin {

namespace {

class TTradePart : public pages::IProgramPart {
public:
    TTradePart(pages::IPartHost& host, const tradedesk::TDeskRegistry& desk)
        : client_(new TfrmClient(host.GetServices(), desk)), btnMenuTrade(QStringLiteral("交易")) {
        client_->hide();
        client_->SetMainForm(&host.GetMainForm());
        host.AddBottomPanel(client_.get());
        host.AddListener(client_.get());
        btnMenuTrade.setShortcut(Qt::Key_F12);
        btnMenuTrade.setToolTip(QStringLiteral("交易 (F12)"));
        host.AddCaptionButton(&btnMenuTrade);
        host.AddMenuCommand(&btnMenuTrade);
        QObject::connect(&btnMenuTrade, &QAction::triggered, client_.get(), [this] { btnMenuTradeClick(); });
        QObject::connect(client_.get(), &TfrmClient::HideWanted, client_.get(),
                         [this] { btnMenuTradeClick(); });
    }

    QString GetReasonToStay() override {
        return program_.OrderProgramClosed() ? QString() : QStringLiteral("请先关闭交易程序！");
    }

    QString GetEndWarning() override { return client_->GetEndWarning(); }

private:
    void btnMenuTradeClick() {
        if (foundation::GetConfig().ReadBool(QStringLiteral("GTradeIsExe"))) return program_.Open();
        client_->setVisible(!client_->isVisible());
        if (client_->isVisible()) client_->ShowTradePanel();
    }

    std::unique_ptr<TfrmClient> client_;
    QAction btnMenuTrade;
    TOrderProgram program_;
};

class TQuoteBridgePart : public pages::IProgramPart {
public:
    explicit TQuoteBridgePart(pages::IPartHost& host) : bridge_(host.GetServices()) {
        host.AddListener(&bridge_);
    }

private:
    TotherTardeUdpData bridge_;
};

}  // namespace

void RegisterParts(pages::TPartRegistry& registry, tradedesk::TDeskRegistry desk) {
    registry.Add([](pages::IPartHost& host) { return std::make_unique<TQuoteBridgePart>(host); });
    registry.Add([desk = std::move(desk)](pages::IPartHost& host) {
        return std::make_unique<TTradePart>(host, desk);
    });
}

}  // namespace tradewin
