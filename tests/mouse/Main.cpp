// mouse | mouse WINDOW [PERSON [trace]]
// Lists the windows; or lets a person, who is a number, or all four work in one of them by mouse for a while,
// and tells what went wrong.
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
