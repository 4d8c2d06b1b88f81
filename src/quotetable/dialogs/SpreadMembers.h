#pragma once

#include <QTableWidget>

#include "quotetable/model/DataFacade.h"
#include "spreads/SpreadFile.h"

namespace quotetable {

/// The members of a spread, each in the row of its letter. The user may change the letters.
class TSpreadMembers : public QTableWidget {
    Q_OBJECT
public:
    explicit TSpreadMembers(const TDataFacade& data);

    void SetMembers(const std::vector<spreads::TSpreadMember>& members);
    /// The rows that have a contract.
    std::vector<spreads::TSpreadMember> GetMembers() const;
    /// The contracts that the code tables don't have, as texts like "B 82|0199".
    QStringList GetUnknown() const;

    /// Sets the contract of the current row; an empty code clears it. Returns false with a message if the
    /// code can't be a member.
    bool SetCurrentCode(const datacenter::TQuoteCode& code, QString* error);

Q_SIGNALS:
    /// The user has changed a letter or a contract.
    void Edited();

private:
    void ShowRow(int row);
    void TakeLetter(int row);

    const TDataFacade& data_;
    std::vector<spreads::TSpreadMember> rows_;
};

}  // namespace quotetable
