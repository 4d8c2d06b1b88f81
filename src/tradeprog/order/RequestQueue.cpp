#include "tradeprog/order/RequestQueue.h"

#include <QTimer>

#include <algorithm>

#include "tradeprog/core/Operations.h"

namespace tradeprog {
namespace {

constexpr int MostPatience = 10000;
constexpr int SlowAnswer = 40000;

}  // namespace

void TRequestQueue::Ask(QObject* receiver, int operation, bool withLogon, const QStringList& fields,
                        TDeliver deliver) {
    TQuestion question{operation, withLogon, fields, {{receiver, std::move(deliver)}}};
    if (!server_.IsBusy(operation)) return Start(std::move(question));
    const auto same = std::find_if(waiting_.begin(), waiting_.end(), [&question](const TQuestion& one) {
        return one.Operation == question.Operation && one.WithLogon == question.WithLogon &&
               one.Fields == question.Fields;
    });
    if (same != waiting_.end())
        same->Receivers += question.Receivers;
    else
        waiting_.append(std::move(question));
}

bool TRequestQueue::IsAsking(int operation) const {
    return server_.IsBusy(operation) ||
           std::any_of(waiting_.begin(), waiting_.end(),
                       [operation](const TQuestion& one) { return one.Operation == operation; });
}

void TRequestQueue::Start(TQuestion question) {
    const int operation = question.Operation, number = ++lastNumber_;
    QStringList fields{QString::number(operation)};
    if (question.WithLogon) fields << logon_.User << logon_.Password;
    fields += question.Fields;
    TRunning running{std::move(question), number};
    if (patience_.contains(operation)) running.Hopeful.setRemainingTime(SlowAnswer);
    running_.insert_or_assign(operation, std::move(running));
    server_.Request(this, fields.join(u'|'),
                    [this, operation](const TServerAnswer& answer) { TakeAnswer(operation, answer); });
    QTimer::singleShot(patience_.value(operation, Patience), this,
                       [this, operation, number] { TakeDelay(operation, number); });
}

void TRequestQueue::TakeAnswer(int operation, const TServerAnswer& answer) {
    const TRunning running = running_.extract(operation).mapped();
    const TQuestion& question = running.Question;
    if (answer.IsAnswered() && !running.Quick.hasExpired()) patience_.remove(operation);
    const QString outcome = answer.Text.section(u'|', 0, 0);
    SetCurrent(operation, answer.IsAnswered() && !outcome.contains(QStringLiteral("错误")) &&
                              !trading::SaysFailure(outcome));
    const auto next = std::find_if(waiting_.begin(), waiting_.end(),
                                   [operation](const TQuestion& one) { return one.Operation == operation; });
    if (next != waiting_.end()) Start(waiting_.takeAt(next - waiting_.begin()));
    // Last, as receivers may show a message box, for which the next request must not wait.
    for (const auto& [receiver, deliver] : question.Receivers)
        if (receiver && deliver) deliver(answer);
}

void TRequestQueue::TakeDelay(int operation, int number) {
    const auto running = running_.find(operation);
    if (running == running_.end() || running->second.Number != number) return;
    running->second.IsLate = true;
    SetCurrent(operation, false);
    // A late quote may be outdated, so it is requested once more. The second answer counts, however late.
    const bool isOver = operation == OpQuote && !patience_.contains(operation);
    if (running->second.IsWanted || isOver) StartAnew(operation);
}

void TRequestQueue::HurryUp(int operation) {
    const auto running = running_.find(operation);
    if (running == running_.end()) return;
    running->second.IsWanted = true;
    if (running->second.IsLate) StartAnew(operation);
}

void TRequestQueue::StartAnew(int operation) {
    if (!running_.at(operation).Hopeful.hasExpired()) return;
    TQuestion question = running_.extract(operation).mapped().Question;
    patience_[operation] = std::min(2 * patience_.value(operation, Patience), MostPatience);
    server_.Drop(operation);
    Start(std::move(question));
}

void TRequestQueue::SetCurrent(int operation, bool on) {
    if (on == IsCurrent(operation)) return;
    if (on)
        old_.remove(operation);
    else
        old_.insert(operation);
    Q_EMIT CurrentChanged();
}

}  // namespace tradeprog
