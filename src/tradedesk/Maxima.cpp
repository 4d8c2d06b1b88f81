#include "tradedesk/Maxima.h"

#include <QLabel>
#include <QTextDocument>

namespace tradedesk {

namespace {
constexpr qsizetype ShortText = 8;
}

TAskMaximum MaximumQuestion(const trading::TCommon& account, const QString& code, const QString& price) {
    return [account, code, price](trading::EBuySell buySell, trading::EOpenClose openClose) {
        return account.QueryMaxAmount(code, price, buySell, openClose);
    };
}

platform::TBackgroundTask AskMaxima(QObject* receiver, TAskMaximum ask, const TMaximumKinds& kinds,
                                    std::function<void(const QStringList&)> done) {
    return platform::RunInBackground(
        receiver,
        [ask = std::move(ask), kinds](const platform::TCancelFlag& cancel) {
            QStringList answers(qsizetype(kinds.size()));
            for (size_t i = 0; i < kinds.size() && !cancel; ++i) {
                const trading::TTradeAnswer answer = ask(kinds[i].first, kinds[i].second);
                if (answer.Fate != trading::EFate::Answered) break;  // the others would time out as well
                answers[qsizetype(i)] =
                    answer.Ok ? answer.Text.section(u';', 0, 0).trimmed() : answer.Text.simplified();
            }
            return answers;
        },
        std::move(done));
}

QLabel* MakeLargestLabel() {
    auto* label = new QLabel(QStringLiteral("0"));
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    return label;
}

void ShowLargest(QLabel& label, const QString& answer) {
    label.setTextFormat(Qt::PlainText);
    label.setText(answer.isEmpty() ? QStringLiteral("--") : answer);
    label.setToolTip(answer.size() > ShortText ? Qt::convertFromPlainText(answer) : QString());
}

}  // namespace tradedesk
