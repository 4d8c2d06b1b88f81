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
             // After a lost login, only the counter knows the password: it may have been changed elsewhere.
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
        // A copy, as the account's password may change while the request runs.
        return [common = *session.Accounts()[size_t(account)].Common](int begin, int end,
                                                                      const platform::TCancelFlag* cancel) {
            return common.GetBill(begin, end, cancel);
        };
    });
}

}  // namespace tradewin
