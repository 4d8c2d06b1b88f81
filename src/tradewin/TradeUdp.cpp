#include "tradewin/TradeUdp.h"

#include <QHostAddress>
#include <QNetworkProxy>

#include "foundation/ByteReader.h"
#include "pages/DataNotices.h"
#include "platform/Gbk.h"
#include "tradewin/OrderProgramFile.h"

namespace tradewin {

using datacenter::TQuoteCode;

namespace {

constexpr int ResendInterval = 1000;

/// Writes a length byte and 20 bytes of GBK text.
void WriteText(foundation::TByteWriter& writer, const QString& text) {
    constexpr int size = 20;
    const QString cut = platform::CutToGbkBytes(text, size);
    writer.U8(static_cast<quint8>(platform::GbkLength(cut))).Bytes(platform::ToGbkField(cut, size));
}

}  // namespace

QByteArray BuildQuoteDatagram(const datacenter::TMarketServices& services, const TQuoteCode& code) {
    const datacenter::TQuoteRecord* quote = services.Prices.GetQuoteRecord(code);
    if (!quote) return {};
    foundation::TByteWriter writer;
    writer.U16(code.Market).U8(static_cast<quint8>(services.Codes.GetPriceDecimals(code)));
    WriteText(writer, code.Code);
    WriteText(writer, services.Codes.GetCodeName(code));
    writer.U8(quote->State);
    for (const qint32 value : {quote->Open, quote->High, quote->Low, quote->PrevClose, quote->Last,
                               quote->Amount, quote->Average, quote->PrevSettlement})
        writer.I32(value);
    for (const datacenter::TQuoteLevel& level : {quote->Bid[0], quote->Ask[0]})
        writer.I32(level.Price).U32(level.Volume);
    writer.U32(quote->OuterVolume)
        .U32(quote->InnerVolume)
        .U16(quote->LastVolume)
        .U32(quote->PrevOpenInterest);
    return writer.Result();
}

TotherTardeUdpData::TotherTardeUdpData(datacenter::TMarketServices& services) : services_(services) {
    const TOrderProgramFile file = ReadOrderProgramFile();
    port_ = static_cast<quint16>(file.Port);
    BridgedMarket = file.Market;
    LoadMarketCodes();
    socket_.setProxy(QNetworkProxy::NoProxy);  // the order program is on this computer
    connect(&ResendTimer, &QTimer::timeout, this, &TotherTardeUdpData::SendAllCodes);
    ResendTimer.start(ResendInterval);
}

void TotherTardeUdpData::LoadMarketCodes() {
    const std::vector<TQuoteCode> codes = services_.Codes.GetMarketCodes(BridgedMarket);
    if (codes.empty()) return;  // the code table isn't loaded yet
    codes_ = {codes.begin(), codes.end()};
    known_ = {codes.begin(), codes.end()};
}

void TotherTardeUdpData::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (change.Code.Market == BridgedMarket && known_.contains(change.Code)) Send(change.Code);
}

void TotherTardeUdpData::SendAllCodes() {
    for (const TQuoteCode& code : codes_)
        if (services_.Center.IsLive(code)) Send(code);
}

void TotherTardeUdpData::Send(const TQuoteCode& code) {
    const QByteArray datagram = BuildQuoteDatagram(services_, code);
    if (!datagram.isEmpty()) socket_.writeDatagram(datagram, QHostAddress::LocalHost, port_);
}

qintptr TotherTardeUdpData::Notify(QObject*, int code, quintptr data, quintptr param) {
    pages::TakeDataNotice(*this, code, data, param);
    return 0;
}

}  // namespace tradewin
