#pragma once

#include <QDomElement>
#include <QStringList>

#include <functional>
#include <memory>
#include <vector>

#include "datacenter/QuoteCode.h"
#include "formula/ParseScript.h"

namespace editors {

/// A trading model: conditions for one contract, written in the formula language, and the order to place when
/// all of them are met.
struct TTradeModel {
    bool IsEnabled = false;
    datacenter::TQuoteCode Contract;
    QString Name;
    QString Reference;  // the indicator whose lines the conditions use; may be empty
    QString ReferenceFormula;
    QStringList Params;      // of the indicator: "name=value"
    QStringList Conditions;  // one for each line of the editor; empty lines aren't part of the formula
    QString BS, KP, HD;      // "0" or "1": buy or sell, open or close, speculation or hedge
    int Amount = 0;
    double StopPrice = 0;  // 0: none

    /// The whole formula: that of the indicator, and a line "res" + number for each condition.
    QString GetFormula() const;
    /// What is missing, in a sentence for the user; empty if the model is complete.
    QString GetMissingInput() const;

    bool operator==(const TTradeModel&) const = default;
};

/// An error in a formula. Line and column are those in the text of the conditions.
struct TModelError {
    QString Text;
    int Line = 1, Column = 1;
};
/// Checks the model's formula. Nothing if it can be used.
std::optional<TModelError> CheckFormula(const TTradeModel& model);

/// The names of a formula's lines, in lower case; drawings have none.
QStringList ExtractOutputNames(const QString& formula);

/// An input series of formulas: its name, and one value for each bar.
using TModelInput = std::pair<QString, script::TSeries>;

/// The user's trading models, from User\TrList.xml. They can be edited, but only run if `FormulaModelSwitch`
/// is on.
class TTradeModels {
public:
    struct TItem {
        int Pid = 0;
        TTradeModel Model;

    private:
        friend TTradeModels;
        QDomElement Original;  // set for an incomplete model, which is saved unchanged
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

    /// Lets the models run. Nothing in the program turns this on.
    bool FormulaModelSwitch = false;
    /// Places the order of a model that has fired. If it is empty, no order is placed.
    std::function<void(const TTradeModel& model, double price)> ModelOrderRoutine;
    /// Checks the enabled models of the contract. One fires if each of its conditions is 1 at the newest bar,
    /// and is disabled then. `inputs` are the series of a chart with that contract.
    void EvaluateModels(const datacenter::TQuoteCode& contract, const std::vector<TModelInput>& inputs);
    /// Called after a model has fired.
    std::function<void()> OnFired;

private:
    bool IsStopped(TItem& item, double price);
    bool HoldsNow(TItem& item, const std::vector<TModelInput>& inputs);

    std::vector<std::unique_ptr<TItem>> items_;
};

/// The program's models; nullptr until the user has opened the manager.
TTradeModels* FindTradeModels();
TTradeModels& TradeModels();

}  // namespace editors
