#include "tradedesk/ListPage.h"

#include <QBoxLayout>
#include <QHideEvent>

#include <algorithm>
#include <numeric>

#include "controls/NoteLine.h"
#include "controls/skin/Theme.h"
#include "foundation/Times.h"
#include "platform/Background.h"

namespace tradedesk {

namespace theme = controls::theme;

namespace {
constexpr int SoonWait = 1000, RetryWait = 5000, StaleHours = 1;
constexpr int LateAnswer = 300, LateRefresh = 5000;  // ms, before the user is shown that an answer is awaited

QString TimeText(const QDateTime& time) {
    return time.toString(time.date() == foundation::BeijingTime().date() ? QStringLiteral("HH:mm:ss")
                                                                         : QStringLiteral("M月d日HH:mm:ss"));
}
}  // namespace

TListPage::TListPage(ITradeDesk& desk, TQuestions questions, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      questions_(std::move(questions)),
      lblFault(new controls::TNoteLine),
      list_(new controls::TReportList) {
    list_->setContextMenuPolicy(Qt::CustomContextMenu);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(list_, 1);
    column->addWidget(lblFault);
    soon_.setSingleShot(true);
    retry_.setSingleShot(true);
    connect(&soon_, &QTimer::timeout, this, &TListPage::Refresh);
    connect(&retry_, &QTimer::timeout, this, &TListPage::AskFailedAgain);
}

void TListPage::SetBar(QLayout* bar) {
    static_cast<QVBoxLayout*>(layout())->insertLayout(0, bar);
}

void TListPage::Refresh() {
    soon_.stop();
    for (TQuestion& question : questions_()) {
        auto part = std::ranges::find(parts_, question.Account, &TPart::Account);
        if (part == parts_.end()) part = parts_.insert(part, {question.Account});
        part->Ask = std::move(question.Ask);
        part->MostRows = question.MostRows;
        // The answer to come may lack the latest changes, so the request is repeated after it.
        if (part->IsAsking)
            part->IsAskedAgain = true;
        else
            Start(size_t(part - parts_.begin()));
    }
}

void TListPage::RefreshSoon() {
    if (!soon_.isActive()) soon_.start(SoonWait);
}

void TListPage::Start(size_t part) {
    parts_[part].IsAsking = true;
    parts_[part].IsAskedAgain = false;
    platform::RunInBackground(
        this, [ask = parts_[part].Ask](const platform::TCancelFlag&) { return ask(); },
        [this, part, askedAt = trading::TCounterHub::Now()](const trading::TTradeAnswer& answer) {
            Finish(part, answer, askedAt);
        });
    const bool isUnknown = parts_[part].WasHidden || parts_[part].GoodTime.isNull();
    parts_[part].Patience.setRemainingTime(isUnknown ? LateAnswer : LateRefresh);
    QTimer::singleShot(parts_[part].Patience.remainingTime() + 1, Qt::PreciseTimer, this, [this] {
        ShowFaults();
        ShowRows();
    });
}

void TListPage::Finish(size_t place, const trading::TTradeAnswer& answer, qint64 askedAt) {
    TPart& part = parts_[place];
    part.IsAsking = false;
    // A part of a table may be empty.
    const bool isList = answer.Fate == trading::EFate::Answered &&
                        (trading::IsList(answer.Text) || (answer.Ok && answer.Text.isEmpty()));
    if (isList) {
        part.Fault.clear();
        part.WasHidden = !isVisible();
        part.Remark = answer.Text.contains(u'|') ? QString() : answer.Text.simplified();
        if (part.MostRows > 0 && trading::ParseAnswerTable(answer.Text).Rows.size() == size_t(part.MostRows))
            part.Remark = QStringLiteral("只收到%1条，已到数量上限，可能还有更多").arg(part.MostRows);
        part.GoodTime = foundation::BeijingTime();
        if (!Take(part.Account, answer, askedAt)) RefreshSoon();
    } else {
        const QString text = answer.Text.trimmed().isEmpty() ? QStringLiteral("没有收到答复") : answer.Text;
        if (part.Fault.isEmpty())
            desk_.ShowFailure(QStringLiteral("%1-%2-%3").arg(part.Account, windowTitle(), text));
        part.Fault = text;
        retry_.start(RetryWait);
    }
    ShowFaults();
    ShowRows();
    if (part.IsAskedAgain) Start(place);
    if (std::ranges::none_of(parts_, &TPart::IsAsking)) Q_EMIT Answered();
}

void TListPage::AskFailedAgain() {
    if (!isVisible()) return;
    // The requests are made anew, as the password may have changed.
    for (TQuestion& question : questions_()) {
        const auto part = std::ranges::find(parts_, question.Account, &TPart::Account);
        if (part == parts_.end() || part->Fault.isEmpty() || part->IsAsking) continue;
        part->Ask = std::move(question.Ask);
        Start(size_t(part - parts_.begin()));
    }
}

void TListPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    AskFailedAgain();
}

void TListPage::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (event->spontaneous()) return;  // a minimized window is still refreshed
    for (TPart& part : parts_)
        part.WasHidden = true;
}

void TListPage::ShowFaults() {
    QStringList lines;
    if (const QString notice = GetNotice(); !notice.isEmpty()) lines += notice;
    for (const TPart& part : parts_)
        if (!part.Fault.isEmpty())
            lines += part.GoodTime.isNull()
                         ? QStringLiteral("帐户%1没有查到数据：%2").arg(part.Account, part.Fault.simplified())
                         : QStringLiteral("帐户%1的数据停在%2，没有刷新成功：%3")
                               .arg(part.Account, TimeText(part.GoodTime), part.Fault.simplified());
        else if (part.IsAsking && (part.GoodTime.isNull() || part.Patience.hasExpired()))
            lines += QStringLiteral("帐户%1：正在查询，还没有收到答复").arg(part.Account);
        else if (!part.Remark.isEmpty())
            lines += QStringLiteral("帐户%1：%2").arg(part.Account, part.Remark);
    const bool hasFault =
        std::ranges::any_of(parts_, [](const TPart& part) { return !part.Fault.isEmpty(); });
    lblFault->Show(lines, hasFault ? theme::ErrorText : theme::Text);
}

bool TListPage::IsOld(const QString& account) const {
    const auto part = std::ranges::find(parts_, account, &TPart::Account);
    return part != parts_.end() &&
           (!part->Fault.isEmpty() || (part->WasHidden && part->IsAsking && !isFollowed_));
}

QString TListPage::GetStaleText(const QString& account) {
    const auto part = std::ranges::find(parts_, account, &TPart::Account);
    if (part == parts_.end() || part->GoodTime.isNull() ||
        part->GoodTime.addSecs(StaleHours * 3600) > foundation::BeijingTime())
        return {};
    RefreshSoon();
    return QStringLiteral("列表还停在%1，请等刷新以后再操作").arg(TimeText(part->GoodTime));
}

bool TListPage::Take(const QString& account, const trading::TTradeAnswer& answer, qint64) {
    trading::TAnswerTable table = trading::ParseAnswerTable(answer.Text);
    if (!list_->HasTitles() && !table.Titles.isEmpty())
        list_->SetTitles(QStringList(QStringLiteral("帐户")) + table.Titles);
    if (answer.Text.contains(QStringLiteral("没有成交"))) table.Rows.clear();
    for (QStringList& cells : table.Rows)
        cells.prepend(account);
    std::ranges::find(parts_, account, &TPart::Account)->Rows = std::move(table.Rows);
    return true;
}

void TListPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const TPart& part : parts_)
        for (const QStringList& cells : part.Rows)
            rows.push_back({cells, IsOld(part.Account) ? theme::DimText : QColor()});
    Show(std::move(rows));
}

void TListPage::Show(std::vector<controls::TReportRow> rows) {
    QList<int> places = keyCells_;
    if (places.isEmpty()) {
        places.resize(list_->Titles().size());
        std::iota(places.begin(), places.end(), 0);
    }
    list_->SetRows(std::move(rows), places);
}

void TListPage::PointTo(const QStringList& row) {
    if (list_->hasFocus()) return;
    const std::vector<controls::TReportRow>& rows = list_->Rows();
    const auto shown = std::ranges::find_if(rows, [&](const controls::TReportRow& other) {
        return std::ranges::all_of(keyCells_,
                                   [&](int cell) { return other.Cells.value(cell) == row.value(cell); });
    });
    if (shown == rows.end()) return;
    list_->Select(int(shown - rows.begin()));
    list_->scrollTo(list_->model()->index(int(shown - rows.begin()), 0));
}

}  // namespace tradedesk
