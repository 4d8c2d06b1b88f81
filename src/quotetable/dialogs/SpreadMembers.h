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
    /// "B 82|0199" for each contract that the code tables don't hold (any more).
    QStringList GetUnknown() const;

    /// An empty code clears the current row. False with a sentence for a code that can't be a member.
    bool SetCurrentCode(const datacenter::TQuoteCode& code, QString* error);

Q_SIGNALS:
    /// By the user.
    void Edited();

private:
    void ShowRow(int row);
    void TakeLetter(int row);

    const TDataFacade& data_;
    std::vector<spreads::TSpreadMember> rows_;
};

}  // namespace quotetable
