#include "kline/page/ReplayControl.h"

#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace kline {

using datacenter::EPeriodKind;
using foundation::K;

namespace {

constexpr int StepInterval = 300;

}  // namespace

TReplayControl::TReplayControl(const datacenter::TMarketServices& services, TChartModel& model, QWidget* page)
    : services_(services),
      model_(model),
      replay_(services.Codes),
      panel_(new TFormRelay(page)),
      question_(services) {
    timer_.setInterval(StepInterval);
    connect(&timer_, &QTimer::timeout, this, &TReplayControl::Step);
    connect(panel_, &TFormRelay::DataWanted, this, [this] {
        const datacenter::TQuoteCode code = model_.Id().Code;
        question_.Ask({code, EPeriodKind::Ticks, 1}, {0, qint32(services_.Center.GetLastTradeDay(code)), -1});
    });
    connect(panel_, &TFormRelay::Played, this, &TReplayControl::Play);
    connect(panel_, &TFormRelay::Paused, this, &TReplayControl::Pause);
    connect(panel_, &TFormRelay::Left, this, &TReplayControl::Close);
}

TReplayControl::~TReplayControl() {
    panel_->disconnect(this);
}

bool TReplayControl::CanOpen() const {
    const EPeriodKind kind = model_.Id().Kind;
    return kind == EPeriodKind::MinuteBars || kind == EPeriodKind::FiveMinuteBars || kind == EPeriodKind::Day;
}

void TReplayControl::Open() {
    panel_->AllowHighestSpeed(model_.Id().Kind != EPeriodKind::MinuteBars);
    const QWidget* page = panel_->parentWidget();
    panel_->move(page->mapToGlobal(QPoint((page->width() - panel_->width()) / 2, 60)));
    panel_->show();
    panel_->raise();
}

void TReplayControl::Close() {
    timer_.stop();
    ticks_.clear();
    question_.Drop();
    panel_->hide();
    model_.EndReplay();
}

bool TReplayControl::MayEnd() const {
    const QString question = QStringLiteral("K线回放还在进行。要结束回放，开始模拟交易吗？");
    return !model_.IsReplaying() || foundation::GetDialogs().AskYesNo(question);
}

void TReplayControl::TakeHistory(const datacenter::THisEventParam& answer) {
    std::optional<datacenter::THisData> data = question_.TakeAnswer(answer);
    if (!data) return;
    ticks_ = std::move(data->Ticks);
    panel_->SetReady(!ticks_.empty());
    panel_->SetStatus(K(ticks_.empty() ? "str187" : "str173"));
}

void TReplayControl::Play() {
    if (!replay_.Start(model_.Id(), ticks_, model_.MainBars().BaseBars())) return;
    panel_->SetPaused(false);
    panel_->SetProgress(0, replay_.Count());
    model_.StartReplay(replay_.Bars());
    timer_.start();
}

void TReplayControl::Pause() {
    if (!model_.IsReplaying() || replay_.IsAtEnd()) return;
    const bool pauses = timer_.isActive();
    pauses ? timer_.stop() : timer_.start();
    panel_->SetPaused(pauses);
    if (pauses) panel_->SetStatus(K("str167"));
}

void TReplayControl::Step() {
    static const QStringList dots{QStringLiteral("."), QStringLiteral("..."), QStringLiteral(".....")};
    dots_ = (dots_ + 1) % int(dots.size());
    const int before = replay_.Position();
    replay_.Advance(panel_->Speed());
    if (replay_.Position() != before) model_.Replay(replay_.Bars());
    panel_->SetProgress(replay_.Position(), replay_.Count());
    panel_->SetStatus(replay_.IsAtEnd() ? K("str175") : K("str174") + dots[dots_]);
    if (replay_.IsAtEnd()) timer_.stop();
}

}  // namespace kline
