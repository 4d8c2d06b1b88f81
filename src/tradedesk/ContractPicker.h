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

/// Lets the user choose a contract by its trading code, from a product group or from a single list. The
/// button 商品合约 opens the same codes in a panel.
class TContractPicker : public QWidget {
    Q_OBJECT
public:
    explicit TContractPicker(QWidget* parent = nullptr);

    /// Offers the counter's product groups and codes, also those of later logins. Codes whose product is in
    /// no group are offered in a further one, 其他.
    void SetGroups(trading::TTradeSession& session);
    /// Offers a single list without groups. The chosen code stays chosen if it is in the list.
    void SetCodes(const QStringList& codes);

    /// Trading code; empty without a choice.
    QString Code() const;
    QString Group() const;
    /// Chooses this code, or nothing if no list has it.
    void Choose(const QString& code);
    /// Shows this contract, even if no list has it, and keeps it: neither the user nor new lists change it.
    void Lock(const QString& code);

Q_SIGNALS:
    /// Another contract is chosen now, or none.
    void Changed();

private:
    void FillGroups(const trading::TTradeSession& session);
    void ChooseGroup(int group);
    void ShowPanel();
    void TellChange();

    std::vector<trading::TCodeGroup> groups_;
    QStringList tradeCodes_;
    bool isLocked_ = false;
    QString told_;
    QComboBox* cbbMarket;
    QComboBox* cbbCode;
    QPushButton* btnShowLstCode;
};

}  // namespace tradedesk
