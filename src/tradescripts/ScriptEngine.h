#pragma once

#include <QObject>
#include <QPointer>
#include <QSet>

#include "platform/Background.h"
#include "tradescripts/ScriptFile.h"
#include "tradescripts/ScriptList.h"
#include "tradescripts/ScriptRun.h"

namespace tradescripts {

/// Decides which scripts run on a quote, and runs each on a thread of its own. User-interface thread, which
/// never waits for a script.
class TScriptEngine : public QObject {
    Q_OBJECT
public:
    struct TScript {
        std::shared_ptr<TScriptEntry> Entry;
        TLoadedScript Loaded;

    private:
        friend TScriptEngine;
        std::vector<platform::TBackgroundTask> Runs;
        QString ToldError;
        bool IsLimitTold = false;
    };

    /// `send` gets each order that counts, while scripts are on, and calls `answered` on this thread when the
    /// counters have answered it. One that was not sent is taken off the count again.
    using TSend = std::function<void(const TScriptOrder& order, TAnswered answered)>;
    explicit TScriptEngine(TSend send, QObject* parent = nullptr);
    ~TScriptEngine() override;

    /// In the order of the list. Codes and notes are there after Changed.
    const std::vector<std::unique_ptr<TScript>>& Scripts() const { return scripts_; }
    /// A new list, to be saved: entries go on counting where they were.
    void SetList(TScriptList::TEntries entries);
    /// The script's name for the user: with its folder when another one's file is called the same.
    QString GetName(const TScriptEntry& entry) const;
    /// The trading codes that the scripts ask for.
    QStringList GetCodes() const;

    /// Off at first. Off ends every run, and nothing is sent any more.
    void SetOn(bool on);
    bool IsOn() const { return isOn_; }
    /// A script is on and may still order.
    bool IsAnyReady() const;

    /// The codes that accounts can trade: others start nothing.
    void SetTradeCodes(const QStringList& codes) { tradeCodes_ = {codes.begin(), codes.end()}; }
    void RunForQuote(const TScriptHQ& quote);

Q_SIGNALS:
    /// Codes or notes are there or have changed.
    void Changed();
    /// For the operation log.
    void Told(const QString& text);

private:
    void Load(TScriptList::TEntries entries);
    void LoadProgram(TScript& script);
    void Start(TScript& script, const TScriptHQ& quote);
    void Finish(TScript& script, const script::TContext::TError& error);
    void Send(const std::shared_ptr<TScriptEntry>& entry, quint64 period, const TScriptOrder& order,
              const TAnswered& answered);
    void TakeAnswer(const std::shared_ptr<TScriptEntry>& entry, bool wasSent);
    void SaveList();
    void TellLimit(TScript& script);
    TScript* Find(const std::shared_ptr<TScriptEntry>& entry) const;

    const TSend send_;
    const std::shared_ptr<TScriptList> list_;
    std::vector<std::unique_ptr<TScript>> scripts_;
    QSet<QString> tradeCodes_;
    bool isOn_ = false;
    quint64 period_ = 0;  // of being on: an order of an earlier one comes too late
};

}  // namespace tradescripts
