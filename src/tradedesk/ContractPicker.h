#pragma once

#include <QWidget>

#include <vector>

#include "trading/CodeGroups.h"

class QComboBox;
class QPushButton;

namespace trading {
class TTradeSession;
}

namespace tradedesk {

/// Chooses a contract by its trading code: from a product group or from one list, in a box or from the panel
/// behind the button 商品合约.
class TContractPicker : public QWidget {
    Q_OBJECT
public:
    explicit TContractPicker(QWidget* parent = nullptr);

    /// The counter's groups and codes, also those of a login to come.
    void SetGroups(trading::TTradeSession& session);
    /// One list without groups. The chosen code stays when the list has it.
    void SetCodes(const QStringList& codes);

    /// Trading code; empty without a choice.
    QString Code() const;
    QString Group() const;
    /// Nothing is chosen when no list has the code.
    void Choose(const QString& code);
    /// The contract stands as it is from now on.
    void Lock();

Q_SIGNALS:
    /// Another contract, or none.
    void Changed();

private:
    void FillGroups(const trading::TTradeSession& session);
    void ChooseGroup(int group);
    void ShowPanel();
    void TellChange();

    std::vector<trading::TCodeGroup> groups_;
    QStringList tradeCodes_;
    QString told_;
    QComboBox* cbbMarket;
    QComboBox* cbbCode;
    QPushButton* btnShowLstCode;
};

}  // namespace tradedesk
