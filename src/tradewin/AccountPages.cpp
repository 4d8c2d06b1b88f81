#include "tradewin/AccountPages.h"

#include "tradedesk/AccountBox.h"
#include "tradedesk/BillPage.h"
#include "tradedesk/PasswordPage.h"

namespace tradewin {

QWidget* MakePasswordPage(tradedesk::ITradeDesk& desk) {
    trading::TTradeSession& session = desk.GetSession();
    return new tradedesk::TPasswordPage(
        new tradedesk::TAccountBox(session),
        {[&session](int account, int) {
             // Only the counter knows one that was changed elsewhere.
             const trading::TTradeAccount& owner = session.Accounts()[size_t(account)];
             return owner.IsLost ? QString() : owner.Password;
         },
         [&session](int account, int, const QString& oldPassword, const QString& newPassword) {
             return session.ChangePassword(account, oldPassword, newPassword);
         }});
}

QWidget* MakeBillPage(tradedesk::ITradeDesk& desk) {
    trading::TTradeSession& session = desk.GetSession();
    return new tradedesk::TBillPage(new tradedesk::TAccountBox(session), [&session](int account) {
        // A copy: the account's password may change meanwhile.
        return [common = *session.Accounts()[size_t(account)].Common](int begin, int end,
                                                                      const platform::TCancelFlag* cancel) {
            return common.GetBill(begin, end, cancel);
        };
    });
}

}  // namespace tradewin
