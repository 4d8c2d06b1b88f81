#include "tradescripts/ScriptRun.h"

#include <future>
#include <thread>

namespace tradescripts {

namespace {

using namespace std::chrono_literals;

constexpr auto RunTime = 5000ms, CancelLook = 50ms, UnsentPause = 1000ms, TimeToNote = 1000ms;

class TScriptTrader : public IScriptTrader {
public:
    TScriptTrader(TScriptEntry& entry, const TScriptRunPort& port, const platform::TCancelFlag& cancel)
        : entry_(entry), port_(port), cancel_(cancel) {}

    void Trade(script::TContext& context, const TScriptOrder& order) override {
        const auto begin = std::chrono::steady_clock::now();
        const bool wasSent = Count(order) && SendAndWait(order);
        context.SkipTime(std::chrono::steady_clock::now() - begin);
        if (!wasSent) Pause();
        // A run that is ended while its order is under way still does what follows, such as noting that it
        // has bought, up to its next order.
        context.IgnoreAbortFor(wasSent ? TimeToNote : 0ms);
        context.Tick();
    }

private:
    bool Count(const TScriptOrder& order) {
        const std::lock_guard lock(entry_.Counting);
        if (cancel_) return false;
        if (entry_.Done >= entry_.Max) return port_.TellLimit(order), false;
        ++entry_.Done;
        QString error;
        if (port_.SaveCounts(error)) return true;
        --entry_.Done;
        script::Fail(script::EErrorKind::Limit, QStringLiteral("没有发出委托：") + error);
    }

    /// Also true if the run was cancelled before an answer came.
    bool SendAndWait(const TScriptOrder& order) {
        // Shared, as the answer may come after the end of the run.
        const auto answer = std::make_shared<std::promise<bool>>();
        std::future<bool> wasSent = answer->get_future();
        port_.Send(order, [answer](bool sent) { answer->set_value(sent); });
        while (!cancel_)
            if (wasSent.wait_for(CancelLook) == std::future_status::ready) return wasSent.get();
        // An order that was held back, as the scripts are off, is answered at once.
        return wasSent.wait_for(CancelLook) != std::future_status::ready || wasSent.get();
    }

    void Pause() {
        const auto end = std::chrono::steady_clock::now() + UnsentPause;
        while (!cancel_ && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(CancelLook);
    }

    TScriptEntry& entry_;
    const TScriptRunPort& port_;
    const platform::TCancelFlag& cancel_;
};

}  // namespace

std::optional<script::TContext::TError> RunScript(const std::shared_ptr<const script::TProgram>& program,
                                                  const std::shared_ptr<TScriptEntry>& entry,
                                                  const TScriptHQ& quote, const TScriptRunPort& port,
                                                  const platform::TCancelFlag& cancel) {
    script::TContext context(program);
    TScriptTrader trader(*entry, port, cancel);
    BindScript(context, std::make_shared<TScriptHQ>(quote), entry, trader);
    context.SetTimeLimit(RunTime);
    context.Run(&cancel);
    return context.LastError();
}

}  // namespace tradescripts
