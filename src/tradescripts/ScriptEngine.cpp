#include "tradescripts/ScriptEngine.h"

#include <QFileInfo>

#include <algorithm>
#include <tuple>
#include <utility>

#include "foundation/Dialogs.h"
#include "platform/EndSignals.h"
#include "platform/Processes.h"

namespace tradescripts {

namespace {

constexpr double SecondsOfDay = 86400;

QString BaseName(const TScriptEntry& entry) {
    return QFileInfo(ScriptPath(entry.Name)).completeBaseName();
}

}  // namespace

TScriptEngine::TScriptEngine(TSend send, TGetQuote getQuote, QObject* parent)
    : QObject(parent),
      send_(std::move(send)),
      getQuote_(std::move(getQuote)),
      list_(std::make_shared<TScriptList>()) {
    Load(list_->Read());
}

TScriptEngine::~TScriptEngine() {
    SetOn(false);
}

void TScriptEngine::Load(TScriptList::TEntries entries) {
    const auto before = std::exchange(scripts_, {});
    list_->Set(entries);
    for (std::shared_ptr<TScriptEntry>& entry : entries) {
        entry->LastTime = ScriptNow();
        scripts_.push_back(std::make_unique<TScript>());
        scripts_.back()->Entry = entry;
        const auto same =
            std::ranges::find(before, entry->Name, [](const auto& script) { return script->Entry->Name; });
        const bool isSetUp = !entry->Codes().isEmpty();  // not if the script was deleted and added again
        if (isSetUp && same != before.end()) scripts_.back()->SetUpFrom = (*same)->SetUpFrom;
        LoadProgram(*scripts_.back());
    }
}

void TScriptEngine::LoadProgram(TScript& script) {
    script.Loaded = {};
    platform::RunInBackground(
        this,
        [path = ScriptPath(script.Entry->Name)](const platform::TCancelFlag& cancel) {
            return LoadScript(path, &cancel);
        },
        [this, entry = script.Entry](TLoadedScript loaded) {
            TScript* const script = Find(entry);
            if (!script) return;
            if (std::exchange(script->SetUpFrom, loaded.Source) != loaded.Source) {
                entry->SetCodes(loaded.Codes);
                entry->SetNote(loaded.Note);
            }
            script->Loaded = std::move(loaded);
            Q_EMIT Changed();
        });
}

void TScriptEngine::SetList(TScriptList::TEntries entries) {
    SetOn(false);
    Load(std::move(entries));
    SaveList();
    Q_EMIT Changed();
}

void TScriptEngine::SaveList() {
    platform::RunInBackground(
        this,
        [list = list_](const platform::TCancelFlag&) {
            QString error;
            list->Save(&error);
            return error;
        },
        [](const QString& error) {
            if (!error.isEmpty()) foundation::ReportUnsaved(error);
        });
}

QString TScriptEngine::GetName(const TScriptEntry& entry) const {
    const QString name = BaseName(entry);
    const bool isShared = std::ranges::any_of(scripts_, [&](const auto& script) {
        return script->Entry.get() != &entry && BaseName(*script->Entry) == name;
    });
    return isShared ? ScriptPath(entry.Name) : name;
}

QStringList TScriptEngine::GetCodes() const {
    QStringList codes;
    for (const auto& script : scripts_)
        codes += CutCodes(script->Entry->Codes());
    codes.removeDuplicates();
    return codes;
}

TScriptEngine::TScript* TScriptEngine::Find(const std::shared_ptr<TScriptEntry>& entry) const {
    const auto found = std::ranges::find(scripts_, entry, [](const auto& script) { return script->Entry; });
    return found == scripts_.end() ? nullptr : found->get();
}

void TScriptEngine::SetOn(bool on) {
    isOn_ = on;
    ++period_;
    for (const auto& script : scripts_) {
        script->Run.Cancel();
        script->Missed.clear();
        script->IsLimitTold = false;
        script->ToldError.clear();
        if (on && script->Entry->YesNo) TellLimit(*script);
    }
}

bool TScriptEngine::IsAnyReady() const {
    return isOn_ && std::ranges::any_of(scripts_, [](const auto& script) {
               return script->Loaded.Program && script->Entry->YesNo &&
                      script->Entry->Done < script->Entry->Max;
           });
}

void TScriptEngine::TellLimit(TScript& script) {
    const TScriptEntry& entry = *script.Entry;
    if (entry.Done < entry.Max || std::exchange(script.IsLimitTold, true)) return;
    Q_EMIT Told(
        QStringLiteral("脚本“%1”已达到希望运行次数 %2，不再运行。要继续，请在“程序化交易”中清除已运行次数。")
            .arg(GetName(entry))
            .arg(entry.Max.load()));
}

void TScriptEngine::RunForQuote(const TScriptHQ& quote) {
    if (isOn_ && platform::TEndSignals::HasCome()) SetOn(false);
    if (!isOn_ || !tradeCodes_.contains(quote.TradeCode)) return;
    for (const auto& script : scripts_)
        RunForQuote(*script, quote);
}

void TScriptEngine::RunForQuote(TScript& script, const TScriptHQ& quote) {
    TScriptEntry& entry = *script.Entry;
    if (!entry.YesNo || !script.Loaded.Program || !CutCodes(entry.Codes()).contains(quote.TradeCode)) return;
    if (entry.Done >= entry.Max) return;
    // One run at a time: another one would order again before this one has switched the script off.
    if (script.Run.IsRunning()) {
        if (!script.Missed.contains(quote.TradeCode)) script.Missed += quote.TradeCode;
        return;
    }
    const double now = ScriptNow();
    if (now <= entry.LastTime + entry.Time / SecondsOfDay) return;
    entry.LastTime = now;
    Start(script, quote);
}

void TScriptEngine::Start(TScript& script, const TScriptHQ& quote) {
    TScriptRunPort port;
    port.SaveCounts = [list = list_](QString& error) { return list->Save(&error); };
    port.Send = [self = QPointer(this), entry = script.Entry, period = period_](const TScriptOrder& order,
                                                                                const TAnswered& answered) {
        platform::PostToUserInterface([=] {
            if (self) self->Send(entry, period, order, answered);
        });
    };
    port.TellLimit = [self = QPointer(this), entry = script.Entry](const TScriptOrder& order) {
        platform::PostToUserInterface([=] {
            if (self)
                Q_EMIT self->Told(QStringLiteral("脚本“%1”的委托(合约%2)没有发出：已达到次数上限 %3。")
                                      .arg(self->GetName(*entry), order.Code)
                                      .arg(entry->Max.load()));
        });
    };
    struct TRun {
        bool IsOutdated = false;
        std::optional<script::TContext::TError> Error = {};
        QString Unsaved = {};
    };
    script.Run = platform::RunInBackground(
        this,
        [program = script.Loaded.Program, entry = script.Entry, quote,
         port = std::move(port)](const platform::TCancelFlag& cancel) {
            platform::LowerThreadPriority();
            // The source may have been changed in another editor since the program was loaded.
            if (IsOutdated(ScriptPath(entry->Name))) return TRun{.IsOutdated = true};
            const auto getSettings = [&entry] {
                return std::tuple(entry->YesNo.load(), entry->Max.load(), entry->Done.load(),
                                  entry->Time.load());
            };
            const auto before = getSettings();
            TRun run{.Error = RunScript(program, entry, quote, port, cancel)};
            // A script that has switched itself off, for example, must stay off after a restart.
            if (getSettings() != before) port.SaveCounts(run.Unsaved);
            return run;
        },
        [this, entry = script.Entry](const TRun& run) {
            if (!run.Unsaved.isEmpty()) foundation::ReportUnsaved(run.Unsaved);
            TScript* const script = Find(entry);
            if (script && run.IsOutdated) LoadProgram(*script);
            if (script && run.Error) Finish(*script, *run.Error);
            if (!script || !isOn_) return;
            for (const QString& code : std::exchange(script->Missed, {}))
                if (const auto quote = getQuote_(code)) RunForQuote(*script, *quote);
        });
}

void TScriptEngine::Finish(TScript& script, const script::TContext::TError& error) {
    // The message of the same error may contain another number each time, and an endless loop is stopped
    // anywhere.
    const QString key =
        error.Kind == script::EErrorKind::Limit ? error.Message : QString::number(error.Offset);
    if (std::exchange(script.ToldError, key) == key) return;
    const int line = script::LineAndColumn(script.Loaded.Source, error.Offset).first;
    Q_EMIT Told(QStringLiteral("脚本“%1”第 %2 行出错，本次运行结束：%3")
                    .arg(GetName(*script.Entry), QString::number(line), error.Message));
}

void TScriptEngine::Send(const std::shared_ptr<TScriptEntry>& entry, quint64 period,
                         const TScriptOrder& order, const TAnswered& answered) {
    if (isOn_ && platform::TEndSignals::HasCome()) SetOn(false);  // no new orders while the program ends
    if (period != period_ || !isOn_) {
        TakeAnswer(entry, false);
        answered(false);
        return Q_EMIT Told(
            QStringLiteral("脚本“%1”已经停止，它的委托(合约%2)没有发出。").arg(GetName(*entry), order.Code));
    }
    send_(order, [self = QPointer(this), entry, answered](bool wasSent) {
        if (self) self->TakeAnswer(entry, wasSent);
        answered(wasSent);
    });
}

void TScriptEngine::TakeAnswer(const std::shared_ptr<TScriptEntry>& entry, bool wasSent) {
    if (!wasSent) {
        --entry->Done;
        SaveList();
    }
    TScript* const script = Find(entry);
    if (!script) return;
    if (!wasSent) script->IsLimitTold = false;
    TellLimit(*script);
}

}  // namespace tradescripts
