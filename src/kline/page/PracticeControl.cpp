#include "kline/page/PracticeControl.h"

#include <QEvent>

#include "kline/page/ChartPanel.h"
#include "kline/page/VirtualTrade.h"

namespace kline {

namespace {

constexpr QPoint WindowPlace{150, 40};  // the newest bars stand at the right

QPointer<TPracticeControl>& Practising() {
    static QPointer<TPracticeControl> control;
    return control;
}

/// The program's; null before it was first wanted.
QPointer<TVirtualTrade>& Window() {
    static QPointer<TVirtualTrade> window;
    return window;
}

}  // namespace

TPracticeControl::TPracticeControl(TChartPanel& page) : page_(page) {
    page.installEventFilter(this);
    connect(&page.Flow(), &TChartFlow::Changed, this, [this] {
        if (Practising() == this && Window()) Window()->ShowState();
    });
}

TPracticeControl::~TPracticeControl() {
    if (Practising() != this || !Window()) return;
    Window()->SetChart(nullptr);
    Window()->hide();
}

bool TPracticeControl::eventFilter(QObject* watched, QEvent* event) {
    // Later: a page that is being enlarged is hidden for a moment.
    if (event->type() == QEvent::Hide && !event->spontaneous() && Practising() == this)
        QMetaObject::invokeMethod(
            this,
            [this] {
                if (!page_.isVisible()) Leave();
            },
            Qt::QueuedConnection);
    return QObject::eventFilter(watched, event);
}

void TPracticeControl::Toggle() {
    const bool isOn = page_.Chart().Practice.IsOn;
    if (!isOn && page_.Chart().Collapsed)
        return page_.ShowHint(
            {page_.width() / 2, page_.height() / 3},
            QStringLiteral("图表已经占满页面：先点右边缘的小三角还原，再按 F9 开始模拟交易"));
    SetOn(!isOn);
}

void TPracticeControl::Leave() {
    if (page_.Chart().Practice.IsOn) SetOn(false);
}

void TPracticeControl::SetOn(bool on) {
    if (on && Practising()) Practising()->Leave();
    if (on) page_.Replay().Close();
    Practising() = on ? this : nullptr;
    TChart& chart = page_.Chart();
    chart.Collapsed = on;
    page_.Flow().SetPractice(on);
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
        window->move(page_.mapToGlobal(WindowPlace));  // from then on where the user puts it
    }
    window->SetChart(&page_.Canvas());
    if (window->isVisible()) return;
    window->show();
    page_.Canvas().setFocus();
}

}  // namespace kline
