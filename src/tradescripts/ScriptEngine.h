#pragma once

#include <QObject>
#include <QPointer>
#include <QSet>

#include "platform/Background.h"
#include "tradescripts/ScriptFile.h"
#include "tradescripts/ScriptList.h"
#include "tradescripts/ScriptRun.h"

namespace tradescripts {

/// Decides which scripts run on a quote, and runs each one on a thread of its own. Only for the
/// user-interface thread, which never waits for a script.
class TScriptEngine : public QObject {
    Q_OBJECT
public:
    struct TScript {
        std::shared_ptr<TScriptEntry> Entry;
        TLoadedScript Loaded;

    private:
        friend TScriptEngine;
        QString SetUpFrom;  // the source whose settings the entry has; its runs may have changed them since
        platform::TBackgroundTask Run;
        QStringList Missed;  // codes whose quotes came during the run
        QString ToldError;
        bool IsLimitTold = false;
    };

    /// `send` gets each order within the limit while scripts are on, and calls `answered` on this thread when
    /// the counters have answered. An order that wasn't sent is subtracted from the count again.
    using TSend = std::function<void(const TScriptOrder& order, TAnswered answered)>;
    /// `getQuote` returns the present quote of a trading code, if it is live.
    using TGetQuote = std::function<std::optional<TScriptHQ>(const QString& code)>;
    TScriptEngine(TSend send, TGetQuote getQuote, QObject* parent = nullptr);
    ~TScriptEngine() override;

    /// The scripts in the order of the list. Their codes and notes are known after `Changed`.
    const std::vector<std::unique_ptr<TScript>>& Scripts() const { return scripts_; }
    /// Sets and saves a new list. Entries that were in the old one keep their counts.
    void SetList(TScriptList::TEntries entries);
    /// The script's name for the user; with its folder if another script's file has the same name.
    QString GetName(const TScriptEntry& entry) const;
    /// The trading codes for which the scripts want to run.
    QStringList GetCodes() const;

    /// Switches scripts on or off; they are off at first. Off ends all runs, and no more orders are sent.
    void SetOn(bool on);
    bool IsOn() const { return isOn_; }
    /// Whether a script is on and can still place orders.
    bool IsAnyReady() const;

    /// Sets the codes that the accounts can trade. Quotes of other codes start no script.
    void SetTradeCodes(const QStringList& codes) { tradeCodes_ = {codes.begin(), codes.end()}; }
    void RunForQuote(const TScriptHQ& quote);

Q_SIGNALS:
    /// Codes or notes of scripts have been loaded or have changed.
    void Changed();
    /// A message for the operation log.
    void Told(const QString& text);

private:
    void Load(TScriptList::TEntries entries);
    void LoadProgram(TScript& script);
    void RunForQuote(TScript& script, const TScriptHQ& quote);
    void Start(TScript& script, const TScriptHQ& quote);
    void Finish(TScript& script, const script::TContext::TError& error);
    void Send(const std::shared_ptr<TScriptEntry>& entry, quint64 period, const TScriptOrder& order,
              const TAnswered& answered);
    void TakeAnswer(const std::shared_ptr<TScriptEntry>& entry, bool wasSent);
    void SaveList();
    void TellLimit(TScript& script);
    TScript* Find(const std::shared_ptr<TScriptEntry>& entry) const;

    const TSend send_;
    const TGetQuote getQuote_;
    const std::shared_ptr<TScriptList> list_;
    std::vector<std::unique_ptr<TScript>> scripts_;
    QSet<QString> tradeCodes_;
    bool isOn_ = false;
    quint64 period_ = 0;  // changes with `SetOn`, so that older orders aren't sent
};

}  // namespace tradescripts
