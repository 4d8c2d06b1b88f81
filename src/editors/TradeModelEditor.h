#pragma once

#include "datacenter/DataCenter.h"
#include "dialogs/FormVSkin.h"
#include "editors/CodeEditor.h"
#include "editors/TradeModels.h"

class QComboBox;
class QLabel;
class QLineEdit;
class QListWidget;

namespace editors {

/// The editor of one trading model. It works on a copy: `Model` has the changes once the window was accepted.
class TKTradeWin : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TKTradeWin(datacenter::TMarketServices& services, QWidget* parent);

    /// Begins a new model. Name, order and stop price keep the values that were last shown.
    void Reset();
    void LoadModel(const TTradeModel& model);
    const TTradeModel& Model() const { return model_; }

    void reject() override;

private:
    QWidget* MakeConditions();
    QLayout* MakeOrder();
    void ShowReferences();
    void ClearPlaceholder();
    /// Adds the text and a blank at the end of the conditions.
    void Append(const QString& text);
    void ReferToIndicator();
    void ChooseContract();
    /// The model with the user's changes. The stop price is a NaN if its field has no number.
    TTradeModel Edited() const;
    void Accept(bool enable);

    datacenter::TMarketServices& services_;
    TTradeModel model_;
    TTradeModel shown_;  // `Edited` before the first change
    bool isPlaceholder_ = false;

    QLineEdit *Edit1, *Edit2, *Edit3;  // name, lots, stop price
    QLabel *Label4, *Label9;           // indicator, contract
    QListWidget* ListBox1;
    TCodeEditor* conditions_;
    QComboBox *ComboBox1, *ComboBox2, *ComboBox3;
};

}  // namespace editors
