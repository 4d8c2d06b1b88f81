#include "tradeprog/papers/ServerDate.h"

#include "foundation/Times.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/papers/LunarDate.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog::papers {

namespace {

constexpr int LookInterval = 60000;

int Today() {
    return foundation::Sec1900ToYmd(foundation::BeijingNow());
}

QString DateText(int served) {
    const int today = Today();
    if (served != today)
        return QStringLiteral("提醒: 服务器日期[%1]和本地日期[%2]不同").arg(served).arg(today);
    const QDate date(served / 10000, served / 100 % 100, served % 100);
    const std::optional<TLunarDate> lunar = ToLunarDate(date);
    return date.toString(QStringLiteral("公历yyyy年MM月dd日")) +
           (lunar ? QStringLiteral("    ") + LunarDateText(*lunar) : QString());
}

}  // namespace

TServerDate::TServerDate(TMainForm& form) : QObject(&form), form_(form), today_(Today()) {
    connect(&look_, &QTimer::timeout, this, &TServerDate::Look);
    connect(&form.GetDesk(), &TOrderDesk::Renewed, this, &TServerDate::Ask);
    look_.start(LookInterval);
    Ask();
}

void TServerDate::Look() {
    const int before = std::exchange(today_, Today());
    if (before != today_)
        form_.GetDesk().BeginDay();
    else if (served_ != today_)
        Ask();  // the server's day may begin later than the clock's
}

void TServerDate::Ask() {
    form_.GetDesk().Query(this, OpServerDate, {QString()}, [this](const TServerAnswer& answer) {
        bool isNumber = false;
        const int date = answer.Text.trimmed().toInt(&isNumber);
        if (answer.IsAnswered() && isNumber && date > 0) Take(date);
    });
}

void TServerDate::Take(int served) {
    form_.SetDateText(DateText(served));
    const int before = std::exchange(served_, served);
    if (before != 0 && before != served) form_.GetDesk().BeginDay();
}

}  // namespace tradeprog::papers
