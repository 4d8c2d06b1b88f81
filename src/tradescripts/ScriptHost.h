#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "script/Context.h"

namespace tradescripts {

/// The quote that started a run. Scripts read it as `Script_HQ`. Prices are real ones, not scaled to
/// integers.
struct TScriptHQ {
    QString TradeCode;
    quint16 Code = 0, MarketNo = 0;  // always 0
    double Open_Price = 0, High_Price = 0, Low_Price = 0, Close_Price = 0, Last_Price = 0;
    qint32 Accept_Vol = 0;
    double Accept_Money = 0;
    qint32 Hold_Vol = 0;
    double Account_Price = 0, Fore_Close_Price = 0;
    double Buy_Price = 0;
    qint32 Buy_Vol = 0;
    double Buy_Price2 = 0;
    qint32 Buy_Vol2 = 0;
    double Buy_Price3 = 0;
    qint32 Buy_Vol3 = 0;
    double Sell_Price = 0;
    qint32 Sell_Vol = 0;
    double Sell_Price2 = 0;
    qint32 Sell_Vol2 = 0;
    double Sell_Price3 = 0;
    qint32 Sell_Vol3 = 0;
    qint32 Buy_Num = 0, Sell_Num = 0;
    quint16 Current_Accept_Vol = 0;
    qint16 Current_Hold_Vol = 0;
    qint32 LastCloseHold = 0;
};

/// One script of the list. It is shared by the list and all runs of the script, which see it as
/// `Script_record`. Can be used from any thread.
class TScriptEntry {
public:
    /// `name` is the compiled file, as ScriptConfig.ini names it.
    explicit TScriptEntry(QString name, bool needSetup = false)
        : Name(std::move(name)), NeedSetup(needSetup) {}

    const QString Name;
    const bool NeedSetup;                // for a run that only declares the script's settings
    std::atomic<bool> YesNo = false;     // whether the script is on
    std::atomic<int> Max = 0, Done = 0;  // limit and count of its orders
    std::atomic<int> Time = 0;           // least number of seconds between two runs
    std::atomic<double> LastTime = 0;    // start of the last run, as `ScriptNow`
    /// Locked while an order is counted, as a run that was ended may still be counting when the next one
    /// begins.
    std::mutex Counting;

    QString Codes() const { return Get(codes_); }
    QString Note() const { return Get(note_); }
    void SetCodes(const QString& codes) { Set(codes_, codes); }
    void SetNote(const QString& note) { Set(note_, note); }

private:
    QString Get(const QString& text) const {
        const std::lock_guard lock(texts_);
        return text;
    }
    void Set(QString& text, const QString& value) {
        const std::lock_guard lock(texts_);
        text = value;
    }

    mutable std::mutex texts_;
    QString codes_, note_;
};

struct TScriptOrder {
    QString Code;
    int Amount = 0;
    double Price = 0, StopPrice = 0;
    QChar BS, KP, HD;  // digits for 买卖, 开平 and 投机套保
};

/// Receives the orders of a run, on the script's thread.
class IScriptTrader {
public:
    virtual ~IScriptTrader() = default;
    virtual void Trade(script::TContext& context, const TScriptOrder& order) = 0;
};

/// The types, variables and functions that trading scripts have besides those of the language.
std::shared_ptr<const script::TLibrary> ScriptLibrary();
/// Sets the variables and the receiver of the orders for a run. `trader` must outlive the context.
void BindScript(script::TContext& context, std::shared_ptr<TScriptHQ> quote,
                std::shared_ptr<TScriptEntry> entry, IScriptTrader& trader);

struct TFieldHint {
    QString Name, Type, Comment;
};
/// Describes the fields of `TScriptHQ` for the user.
QList<TFieldHint> QuoteFieldHints();
/// The declaration of `SafeScriptTrade`, with which scripts place orders.
extern const QString TradeDeclaration;

/// The trading codes in a script's `sCode`, where they are separated by "," or "，".
QStringList CutCodes(const QString& codes);
/// The time for scripts: Beijing time, in days since 1899-12-30.
double ScriptNow();

}  // namespace tradescripts
