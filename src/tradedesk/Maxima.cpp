#include "tradedesk/Maxima.h"

namespace tradedesk {

platform::TBackgroundTask AskMaxima(QObject* receiver, const trading::TCommon& account, const QString& code,
                                    const QString& price, const TMaximumKinds& kinds,
                                    std::function<void(const QStringList&)> done) {
    // A copy of the account, as its password may change meanwhile.
    return platform::RunInBackground(
        receiver,
        [account = std::make_shared<trading::TCommon>(account), code, price,
         kinds](const platform::TCancelFlag& cancel) {
            QStringList answers(qsizetype(kinds.size()));
            for (size_t i = 0; i < kinds.size() && !cancel; ++i) {
                const trading::TTradeAnswer answer =
                    account->QueryMaxAmount(code, price, kinds[i].first, kinds[i].second);
                if (answer.Fate != trading::EFate::Answered) break;  // the others would wait as long
                if (answer.Ok) answers[qsizetype(i)] = answer.Text.section(u';', 0, 0).trimmed();
            }
            return answers;
        },
        std::move(done));
}

}  // namespace tradedesk
