#include "kline/page/PracticeControl.h"

#include "foundation/Dialogs.h"
#include "kline/page/ChartPanel.h"
#include "kline/page/VirtualTrade.h"

namespace kline {

namespace {

constexpr QPoint WindowPlace{150, 40};  // away from the newest bars, which are at the right

QPointer<TPracticeControl>& Practising() {
    static QPointer<TPracticeControl> control;
    return control;
}

/// The window for practice trading, one for the program; null until it is first shown.
QPointer<TVirtualTrade>& Window() {
    static QPointer<TVirtualTrade> window;
    return window;
}

}  // namespace

TPracticeControl::TPracticeControl(TChartPanel& page) : page_(page) {
    connect(&page.Model(), &TChartModel::Changed, this, [this] {
        if (Practising() == this && Window()) Window()->ShowState();
    });
    page.Chart().Events.OnPracticeDeal = [this](bool isSell) {
        if (Practising() == this && Window()) Window()->AddTrade(isSell);
    };
}

TPracticeControl::~TPracticeControl() {
    if (Practising() != this || !Window()) return;
    Window()->SetChart(nullptr);
    Window()->hide();
}

void TPracticeControl::Toggle() {
    const bool isOn = page_.Chart().Practice.IsOn;
    if (!isOn && page_.Chart().Collapsed)
        return page_.ShowHint(
            {page_.width() / 2, page_.height() / 3},
            QStringLiteral("图表已经占满页面：先点右边缘的小三角还原，再按 F9 开始模拟交易"));
    isOn ? SetOn(false) : Begin();
    page_.Canvas().setFocus();
}

void TPracticeControl::TellGoingOn() {
    page_.ShowHint({page_.width() / 2, page_.height() / 3},
                   QStringLiteral("模拟交易还在进行，K线不再更新：按 F9 结束"));
}

void TPracticeControl::Begin() {
    if (!page_.Replay().MayEnd()) return;
    TChart& chart = page_.Chart();
    const bool wasReplaying = page_.Model().IsReplaying();
    const datacenter::TKLineBar* newest = chart.Bars().Bar(chart.FirstBar);
    const quint32 time = newest ? newest->Time : 0;
    page_.Replay().Close();
    // Practice begins at the bar that the replay had reached.
    if (wasReplaying) chart.ScrollTo(chart.Bars().FindBarByTime(time));
    SetOn(true);
}

void TPracticeControl::Leave() {
    if (page_.Chart().Practice.IsOn) SetOn(false);
}

bool TPracticeControl::AskToLeave() {
    const QString question = QStringLiteral("模拟交易还在进行。要结束模拟交易，开始K线回放吗？");
    if (page_.Chart().Practice.IsOn && !foundation::GetDialogs().AskYesNo(question)) return false;
    Leave();
    return true;
}

void TPracticeControl::SetOn(bool on) {
    if (on && Practising()) Practising()->Leave();
    Practising() = on ? this : nullptr;
    TChart& chart = page_.Chart();
    chart.Collapsed = on;
    page_.Model().SetPractice(on);
    Raise(chart.Events.OnToggle);
    if (on) {
        ShowWindow();
    } else if (Window()) {
        Window()->SetChart(nullptr);
        Window()->hide();
    }
}

void TPracticeControl::ShowWindow() {
    QPointer<TVirtualTrade>& window = Window();
    if (!window) {
        window = new TVirtualTrade(dialogs::TFormVSkin::GetMainForm());
        window->move(page_.mapToGlobal(WindowPlace));  // only once, as the user may move it
        connect(window, &TVirtualTrade::EndWanted, window, [] {
            if (Practising()) Practising()->Toggle();
        });
        connect(window, &TVirtualTrade::Closed, window, [] {
            if (Practising()) Practising()->TellGoingOn();
        });
    }
    window->SetChart(&page_.Canvas());
    if (window->isVisible()) return;
    window->show();
}

}  // namespace kline
