#include "datacenter/MarketData.h"

#include <QFile>

#include "datacenter/GDataCenter.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

namespace datacenter {

TMarketData::TMarketData(QObject* parent)
    : QObject(parent),
      codes_(tables_, markets_),
      prices_(codes_),
      center_(std::make_unique<TGDataCenter>(tables_, markets_, codes_, prices_)),
      services_{tables_, markets_, codes_, prices_, *center_} {
    connect(center_.get(), &TGDataCenter::Connected, this, &TMarketData::Connected);
    connect(center_.get(), &TGDataCenter::StatusChanged, this, &TMarketData::StatusChanged);

    for (int kind = 0; kind < ServerKindCount; ++kind) {
        const auto server = static_cast<EServerKind>(kind);
        const TCodeTables::TLoadResult result = tables_.LoadTableFile(server);
        if (result.Ok) continue;
        // Removes the damaged file, which would fail at every start. The server sends it again.
        foundation::WriteLog(
            QStringLiteral("%1 已损坏并被删除：%2").arg(TCodeTables::TableFileName(server), result.Error));
        QFile::remove(platform::AppPath(TCodeTables::TableFileName(server)));
    }
    markets_.LoadFile();
    codes_.LoadCodeNames();
    prices_.LoadFieldFiles();
}

TMarketData::~TMarketData() {
    Shutdown();
}

void TMarketData::SetListener(IMarketDataListener* listener) {
    center_->SetListener(listener);
}

void TMarketData::SetTimings(const TSessionTimings& timings) {
    center_->SetTimings(timings);
}

void TMarketData::Login(const TLoginServer& server, const QString& user, const QString& password,
                        TLoginClient::TCallback callback) {
    loginClient_.Login(server, user, password,
                       [this, callback = std::move(callback)](const TLoginAnswer& answer) {
                           if (answer.Accepted) login_ = answer;
                           callback(answer);
                       });
}

void TMarketData::CancelLogin() {
    loginClient_.Cancel();
}

void TMarketData::Start() {
    center_->Start(login_);
}

void TMarketData::Shutdown() {
    loginClient_.Cancel();
    center_->Stop();
}

bool TMarketData::IsConnected() const {
    return center_->IsConnected();
}

std::vector<TSessionStatus> TMarketData::GetStatus() const {
    return center_->GetStatus();
}

}  // namespace datacenter
