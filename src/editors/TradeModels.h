#pragma once

#include <QDomElement>
#include <QStringList>

#include <functional>
#include <memory>
#include <vector>

#include "datacenter/QuoteCode.h"
#include "formula/ParseScript.h"

namespace editors {

/// A trading model: conditions in the indicator language over one contract, and the order to place once they
/// all hold.
struct TTradeModel {
    bool IsEnabled = false;
    datacenter::TQuoteCode Contract;
    QString Name;
    QString Reference;  // the indicator whose lines the conditions use; may be empty
    QString ReferenceFormula;
    QStringList Params;      // of the indicator: "name=value"
    QStringList Conditions;  // by line of the editor; empty lines stay out
    QString BS, KP, HD;      // "0" or "1": buy or sell, open or close, speculation or hedge
    int Amount = 0;
    double StopPrice = 0;  // 0: none

    /// Its own formula: the indicator's, and a line "res" + number for each condition.
    QString GetFormula() const;
    /// What is missing, in a sentence for the user; empty when it is complete.
    QString GetGap() const;
};

/// Line and column in the text of the conditions.
struct TModelError {
    QString Text;
    int Line = 1, Column = 1;
};
/// Nothing when the model's formula can be used.
std::optional<TModelError> CheckFormula(const TTradeModel& model);

/// The names that a formula gives its lines, in lower case; drawings have none.
QStringList ExtractOutputNames(const QString& formula);

/// An input series of formulas by its name, with one value for each bar.
using TModelInput = std::pair<QString, script::TSeries>;

/// The user's models (User\TrList.xml). They are kept and edited; nothing runs them unless the switch is on.
class TTradeModels {
public:
    struct TItem {
        int Pid = 0;
        TTradeModel Model;

    private:
        friend TTradeModels;
        QDomElement Original;  // of an incomplete one, which is written back as it was
        std::unique_ptr<formula::TParseScript> Script;
        bool IsStopTold = false;
    };

    /// Reads the file.
    TTradeModels();

    const std::vector<std::unique_ptr<TItem>>& Items() const { return items_; }
    TItem* Find(int pid) const;
    TItem& Add(TTradeModel model);
    void Replace(TItem& item, TTradeModel model);
    void Remove(int pid);
    bool Save(QString* error = nullptr) const;

    /// Off, and nothing in the program turns it on.
    bool FormulaModelSwitch = false;
    /// Places the order of a model that has fired. Empty: none is placed.
    std::function<void(const TTradeModel& model, double price)> ModelOrderRoutine;
    /// A model that is on fires when each of its conditions is 1 at the newest bar, and is then off. `inputs`
    /// are those of charts, for the bars of the contract.
    void EvaluateModels(const datacenter::TQuoteCode& contract, const std::vector<TModelInput>& inputs);
    /// Called after a model has fired.
    std::function<void()> OnFired;

private:
    bool IsStopped(TItem& item, double price);
    bool HoldsNow(TItem& item, const std::vector<TModelInput>& inputs);

    std::vector<std::unique_ptr<TItem>> items_;
};

/// Those of the program; null before the user has opened their manager.
TTradeModels* FindTradeModels();
TTradeModels& TradeModels();

}  // namespace editors
