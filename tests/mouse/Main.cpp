// mouse | mouse WINDOW [USER [trace]]
//
// Without arguments, lists the windows. Otherwise one simulated user (a number from 1 to 4), or all four,
// work in the window with the mouse for a while. Prints what went wrong.
#include <QDeadlineTimer>

#include "Hand.h"
#include "support/Person.h"

namespace {

constexpr int Time = 25000;

QStringList Work(const TDesk& desk, TScreen& screen, unsigned seed) {
    THand hand(desk, screen, seed);
    for (const QDeadlineTimer end(Time); !end.hasExpired();)
        hand.Work();
    return hand.GetWrong();
}

}  // namespace

int main(int count, char** arguments) {
    THand::IsTraced = count > 3;
    return LetWork(count, arguments, TDesk::GetWindows(), [](const QString& window, unsigned seed) {
        const auto desk = std::make_shared<TDesk>(TDesk::Open(window, seed));
        const auto screen = std::make_shared<TScreen>(*desk->Program, seed);
        return [desk, screen, seed] { return Work(*desk, *screen, seed); };
    });
}
