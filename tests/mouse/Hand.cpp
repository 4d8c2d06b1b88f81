#include "Hand.h"

#include <QDeadlineTimer>

#include <algorithm>
#include <array>

#include "support/Person.h"

bool THand::IsTraced = false;

namespace {

/// Runs the action on the user-interface thread without waiting for it, since a click may open a modal
/// question.
template <typename TAction>
void Begin(TAction action) {
    QMetaObject::invokeMethod(qApp, action, Qt::QueuedConnection);
}

template <typename TCondition>
bool WaitUntil(int milliseconds, TCondition condition) {
    for (const QDeadlineTimer limit(milliseconds); !OnScreen(condition); QThread::msleep(10))
        if (limit.hasExpired()) return false;
    return true;
}

}  // namespace

void THand::Trace(const QString& text) const {
    if (!IsTraced) return;
    std::printf("  %s\n", qPrintable(text));
    std::fflush(stdout);
}

void THand::Sleep(int from, int to) {
    QThread::msleep(ulong(Random(from, to)));
}

void THand::MoveTo(const QPoint& place) {
    constexpr int Step = 15, Shortest = 150, Longest = 600;
    OnScreen([&] { return screen_.LookAt(place), true; });
    if (place == hand_) return;
    Sleep(150, 300);  // the user looks for the place
    const int way = (place - hand_).manhattanLength();
    const int steps = Random(Shortest, std::min(Shortest + 50 + way, Longest)) / Step;
    for (int i = 1; i <= steps; ++i) {
        const double done = double(i) / steps, smooth = done * done * (3 - 2 * done);
        Begin([this, to = hand_ + (place - hand_) * smooth] { screen_.Move(to); });
        QThread::msleep(Step);
    }
    hand_ = place;
}

void THand::Click(int times) {
    for (int i = 0; i < times; ++i) {
        if (i > 0) Sleep(50, 130);
        Begin([this] { screen_.Press(); });
        Sleep(50, 120);
        Begin([this, to = hand_ + QPoint(Random(-1, 1), Random(-1, 1))] {
            screen_.Move(to);
            screen_.Release();
        });
    }
}

void THand::Hesitate(int most) {
    const int time = Random(0, most);
    if (Random(0, 1) == 0) return Sleep(time, time);
    if (WaitUntil(time, [this] { return screen_.IsSudden(); })) Sleep(0, 120);
}

void THand::See(const QString& how) {
    constexpr int Patience = 2500, TwoClicks = 450;
    const TPress press = OnScreen([this] { return screen_.GetPress(); });
    const QString what =
        QStringLiteral("%1: %2, there for %3 ms").arg(how, press.Thing.Name).arg(press.SeenFor);
    Trace(what);
    if (!press.Thing.IsMeans || press.SeenFor < TScreen::Unseen) return;
    const bool hasHappened = WaitUntil(Patience, [&] { return screen_.CountHappened() > press.Happened; });
    if (hasHappened || press.SeenFor < TScreen::Seen || press.WasBusy || press.AfterLast < TwoClicks) return;
    Trace(QStringLiteral("WRONG nothing happened"));
    wrong_ += what + QStringLiteral("; nothing happened");
}

void THand::Work() {
    if (OnScreen([this] { return screen_.GetAnswer().has_value(); })) return Answer();
    // Closes the open list or menu.
    if (OnScreen([] { return QApplication::activePopupWidget() != nullptr; })) return Click(1);
    if (Random(1, 5) == 1) return ClickAgain();
    if (Random(1, 4) == 1) OnScreen([this] { return desk_.Turn(), true; });
    const QString code = TradedCodes[Random(0, 1)];
    const bool isEntered = OnScreen([&] { return desk_.EnterOrder(code); });
    Sleep(300, 500);  // until the data of the contract has arrived
    if (!isEntered) return;
    QList<TThing> means = OnScreen([this] { return screen_.GetMeans(); });
    if (means.isEmpty()) return Sleep(100, 100);
    std::ranges::shuffle(means, random_);
    const bool isRow = Random(0, 1) == 0;  // chosen first, as there may be many rows
    const TThing thing =
        *std::ranges::max_element(means, {}, [&](const TThing& one) { return one.IsRow == isRow; });
    if (Random(1, 5) == 1) return ChooseFromList(thing.Place.center());
    Use(thing);
    if (!thing.IsRow && Random(1, 3) > 1) WatchList();
}

void THand::WatchList() {
    constexpr int LongestAnswer = 2500;
    const QList<TThing> means = OnScreen([this] { return screen_.GetMeans(); });
    const auto row = std::ranges::find(means, true, &TThing::IsRow);
    if (row == means.end()) return;
    MoveTo(row->Place.center());
    if (WaitUntil(LongestAnswer, [this] { return screen_.IsSudden(); })) Sleep(0, 100);
    Click(2);
    See(QStringLiteral("clicked in the list"));
}

void THand::Use(const TThing& thing) {
    const QRect& area = thing.Place;
    const QPoint aim(Random(area.left() + 5, std::min(area.right() - 5, area.left() + 200)),
                     Random(area.top() + 3, area.bottom() - 3));
    const auto isInside = [&] {
        return std::ranges::all_of(std::array{-2, 2},
                                   [&](int way) { return screen_.Find(aim + QPoint(way, way)) == thing; });
    };
    if (!OnScreen(isInside)) return;  // too close to the edge, as the mouse moves a little
    if (Random(1, 4) > 1) {
        if (const auto place = OnScreen([&] { return screen_.GetPlaceOfTip(aim); })) {
            MoveTo(*place);
            Sleep(750, 1100);
            if (OnScreen([&] { return screen_.IsTipAt(aim); })) Trace(QStringLiteral("a tip covers it"));
        }
    }
    MoveTo(aim);
    WaitUntil(1000, [&] { return !screen_.IsTipAt(aim); });
    Hesitate(500);
    const int more = Random(1, 4) == 1 ? 1 : 0;  // some users always click once more
    Click((thing.IsRow ? 2 : 1) + more);
    See(QStringLiteral("clicked"));
}

void THand::ClickAgain() {
    Hesitate(900);
    const TThing thing = OnScreen([this] { return screen_.Find(hand_); });
    if (!thing.IsMeans) return;
    Click(thing.IsRow ? 2 : 1);
    See(QStringLiteral("clicked again"));
}

void THand::ChooseFromList(const QPoint& aim) {
    const auto list = OnScreen([&] { return screen_.GetList(aim); });
    if (!list) return;
    MoveTo(*list);
    Click(1);
    Sleep(400, 700);
    const auto item = OnScreen([&] { return screen_.GetItem(aim); });
    if (!item) return;
    Trace(QStringLiteral("chooses from a list"));
    MoveTo(*item);
    Click(Random(1, 2));
    ClickAgain();
}

void THand::Answer() {
    constexpr int Patience = 5;
    Sleep(600, 1200);  // the user reads the message
    const int before = OnScreen([this] { return screen_.CountHappened(); });
    const auto getAnswer = [&] {
        return screen_.CountHappened() == before ? screen_.GetAnswer() : std::nullopt;
    };
    bool isQuestion = false;
    for (int tries = 0; const auto answer = OnScreen(getAnswer); ++tries) {
        if (tries == Patience) {
            wrong_ += answer->Name + QStringLiteral(" takes no click");
            return;
        }
        isQuestion = answer->IsMeans;
        if (!answer->Place.contains(hand_)) MoveTo(answer->Place.center());
        Click(Random(1, 3) == 1 ? 2 : 1);
        See(QStringLiteral("answered"));
        WaitUntil(500, [&] { return !getAnswer(); });
    }
    if (isQuestion && !WaitUntil(2500, [&] { return screen_.CountHappened() > before; }))
        wrong_ += QStringLiteral("a question was answered; nothing happened");
    if (Random(0, 1) == 0) ClickAgain();
}

QStringList THand::GetWrong() {
    QThread::sleep(1);
    return wrong_ + OnScreen([this] { return screen_.Wrong; });
}
