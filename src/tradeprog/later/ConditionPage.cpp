#include "tradeprog/later/ConditionPage.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>

#include <algorithm>

#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "foundation/Dialogs.h"
#include "platform/Clock.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/LineRequest.h"
#include "trading/OrderTexts.h"

namespace tradeprog::later {
namespace {

using L = TConditionList;

constexpr int TimeForPrices = 3000;  // in ms, for the prices to arrive before the user is asked
constexpr int BlindPatience = 2000;  // in ms, without quotes before the user is told
constexpr int LongestDelay = 3000;   // in ms, to wait for the latest price before an order is sent
constexpr int AnswerLife = 1000;     // in ms: a requested price counts as the latest one that long
const QString& Waiting = L::WaitingText;

}  // namespace

TConditionPage::TConditionPage(TOrderDesk& desk)
    : TQueryPage(desk), conditions_(desk.Logon().User, desk.GetServerId(), false) {
    list_ = AddList(QStringLiteral("ListView5"), L::Titles(), OrderColor(L::Titles()));
    AllowCancel(*list_, QStringLiteral("此单不能撤。等待价格的自动单请用“选择删除”。"));
    auto* deleteSome = new QPushButton(QStringLiteral("选择删除"));
    auto* deleteAll = new QPushButton(QStringLiteral("全部删除"));
    buttons_ = {deleteSome, deleteAll};
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(8, 4, 8, 4);
    buttons->setSpacing(controls::theme::Spacing);
    for (QPushButton* button : buttons_) {
        button->setEnabled(false);
        controls::PreventDoublePress(*button);
        dialogs::KeepFreeOfNotes(*button);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(list_, 1);
    layout->addLayout(buttons);
    BuildInputs();

    connect(deleteSome, &QPushButton::clicked, this, [this] {
        if (const QStringList row = list_->SelectedRow(); !row.isEmpty()) Delete({row[L::Id].toInt()});
    });
    connect(deleteAll, &QPushButton::clicked, this, [this] {
        QList<int> ids;
        for (const QStringList& row : conditions_.Rows())
            ids.append(row[L::Id].toInt());
        if (!ids.isEmpty()) Delete(ids);
    });
    connect(&desk, &TOrderDesk::QuoteArrived, this, &TConditionPage::TakeQuote);
    connect(&desk, &TOrderDesk::QuoteAnswered, this, &TConditionPage::TakeAnswer);
    connect(&desk, &TOrderDesk::OrdersChanged, this, &TConditionPage::FollowOrders);
    connect(&desk, &TOrderDesk::DayBegun, this, [this] {
        conditions_.DropOld();
        ShowRows();
    });
    connect(&desk, &TOrderDesk::LoggedOut, this, [this] { conditions_.Stop(); });
    connect(&desk, &TOrderDesk::PasswordAccepted, this, [this] { isPasswordRefused_ = false; });
    for (const auto signal : {&TOrderDesk::Stalled, &TOrderDesk::QuotesLost})
        connect(&desk, signal, this, [this] {
            if (!blind_.isActive()) blind_.start(BlindPatience);  // repeated interruptions don't delay it
        });
    for (const auto signal : {&TOrderDesk::Stalled, &TOrderDesk::WentOn})
        connect(&desk, signal, this, [this] {
            for (const QString& code : GetCodes(conditions_.GetWaiting()))
                desk_.QueryQuote(code);
        });
    blind_.setSingleShot(true);
    connect(&blind_, &QTimer::timeout, this, &TConditionPage::TellBlind);
    askLater_.setSingleShot(true);
    connect(&askLater_, &QTimer::timeout, this, &TConditionPage::AskNow);
    ShowRows();
}

void TConditionPage::Begin(bool isStart) {
    conditions_.Keep(isStart);
    for (QPushButton* button : buttons_)
        button->setEnabled(true);
    ShowRows();
    Q_EMIT NoticeChanged();
}

QSet<QString> TConditionPage::GetCodes(const QList<int>& ids) const {
    QSet<QString> codes;
    for (const int id : ids)
        codes.insert(conditions_.Cell(id, L::Code));
    return codes;
}

const TClientQuote* TConditionPage::FindQuote(const QString& code) const {
    const TClientQuote* quote = desk_.Quotes().Find(code);
    return quote && quote->IsLive() ? quote : nullptr;
}

void TConditionPage::AskAboutPaused() {
    const QSet<QString> codes = GetCodes(conditions_.GetPaused());
    if (codes.isEmpty()) return;
    for (const QString& code : codes)
        desk_.QueryQuote(code);
    askLater_.start(TimeForPrices);
}

void TConditionPage::AskNow() {
    const QList<int> paused = conditions_.GetPaused();
    if (paused.isEmpty() || !conditions_.IsKept()) return;
    QStringList names;
    for (const int id : paused) {
        const TClientQuote* quote = FindQuote(conditions_.Cell(id, L::Code));
        const L::TLook now = quote ? conditions_.LookAt(id, *quote) : L::TLook();
        names.append(
            QStringLiteral("%1，%2起在“%3”等待，%4")
                .arg(Describe(id),
                     QDate::fromString(conditions_.Cell(id, L::Since), QStringLiteral("yyyyMMdd"))
                         .toString(QStringLiteral("M月d日")),
                     ServerText(conditions_.Cell(id, L::Server)),
                     now.Price.isEmpty()
                         ? QStringLiteral("现价未知")
                         : QStringLiteral("现在%1 %2").arg(conditions_.Cell(id, L::Reference), now.Price)) +
            (now.IsDue    ? QStringLiteral("，会立即发出")
             : now.IsPast ? QStringLiteral("，已经满足条件，离开后再次达到才触发")
                          : QString()));
    }
    const QString question = QStringLiteral(
                                 "以下自动单现在没有监视。要在这次登录的“%1”监视吗？\n"
                                 "选“是”，其中价格已经穿过触发价的会立即发出。\n"
                                 "不选“是”，它们留在“自动单”页，下次启动再问；不要的请在那里删除。\n\n%2")
                                 .arg(ServerText(desk_.GetServerId()), names.join(u'\n'));
    bool isOld = false;
    const auto getChange = [&isOld, getNewDay = foundation::MakeDayCheck()] {
        const QString change = getNewDay();
        isOld = !change.isEmpty();
        return change;
    };
    if (!desk_.AskAndRecheck(question, getChange, foundation::EAnswers::NoByDefault)) {
        if (isOld) AskAboutPaused();  // with today's prices
        return;
    }
    const QSet<QString> codes = GetCodes(conditions_.GetPaused());
    conditions_.Resume(paused);
    ShowRows();
    for (const QString& code : codes)
        ShowPrice(code);
}

void TConditionPage::Query() {
    conditions_.ReadAgain();
    ShowRows();
}

QString TConditionPage::GetNotice() const {
    return conditions_.IsKept() ? QString() : OnlyShownText;
}

TConditionPage::~TConditionPage() {
    conditions_.Save();
}

void TConditionPage::BuildInputs() {
    ComboBox5 = new QComboBox;
    ComboBox5->addItems({QStringLiteral("买卖价"), trading::LastPriceText});
    ComboBox4 = new QComboBox;
    ComboBox4->addItems({trading::AtLeastText, trading::AtMostText});
    Edit1 = new controls::TNumberLine;
    Edit1->setObjectName(QStringLiteral("Edit1"));
    Edit2 = new controls::TNumberLine(QStringLiteral("1"));
    auto* inputs = new QWidget(this);
    auto* form = new QFormLayout(inputs);
    form->setContentsMargins(0, 0, 0, 0);
    form->setVerticalSpacing(3);
    form->addRow(QStringLiteral("价格标志"), ComboBox5);
    form->addRow(QStringLiteral("触发方式"), ComboBox4);
    form->addRow(QStringLiteral("触发价格"), Edit1);
    form->addRow(QStringLiteral("触发次数"), Edit2);
    inputs->hide();
    use_ = {QStringLiteral("加入自动单"),
            [this](const TOrderDraft& order) { return Take(order); },
            inputs,
            {ComboBox5, ComboBox4, Edit1, Edit2},
            [this] { Edit1->clear(); }};
}

std::optional<TOrderProblem> TConditionPage::Take(TOrderDraft order) {
    if (!conditions_.IsKept()) return TOrderProblem{OnlyShownText};
    auto problem = desk_.Check(order);
    const bool isPrice =
        problem && (problem->Text == NoPriceText() || problem->Kind == TOrderProblem::EKind::OutsideLimits);
    if (isPrice) problem->Text.prepend(QStringLiteral("委托"));  // not the trigger
    if (problem) return problem;
    if (ComboBox5->currentIndex() < 0) return TOrderProblem{QStringLiteral("价格标志没有指定")};
    if (ComboBox4->currentIndex() < 0) return TOrderProblem{QStringLiteral("触发方式没有指定")};
    bool isWhole = false;
    const int times = Edit2->text().trimmed().toInt(&isWhole);
    if (!(Edit1->text().toDouble() > 0)) return TOrderProblem{QStringLiteral("触发价格没有指定")};
    if (!isWhole || times < 1) return TOrderProblem{QStringLiteral("触发次数没有指定")};
    const bool isSaved = conditions_.Add(order, {ComboBox5->currentIndex() == 1, ComboBox4->currentText(),
                                                 Edit1->text().trimmed(), QString::number(times)});
    if (!isSaved)
        foundation::GetDialogs().Tell(QStringLiteral("%1 正在监视，但文件不能写入：退出程序后它会丢失。")
                                          .arg(Describe(conditions_.Rows().front()[L::Id].toInt())));
    new_.insert(conditions_.Rows().front()[L::Id].toInt());
    ShowRows();
    ShowPrice(order.Code);
    return {};
}

void TConditionPage::ShowPrice(const QString& code) {
    // The price may cross the trigger before the server has answered.
    if (FindQuote(code)) TakeQuote(code);
    desk_.QueryQuote(code);
}

void TConditionPage::TakeQuote(const QString& code) {
    const TClientQuote* const found = FindQuote(code);
    if (!conditions_.IsKept() || !found) return;
    const TClientQuote quote = *found;  // a copy, as a message box may let new quotes arrive
    for (const int id : conditions_.TakeQuote(quote)) {
        if (!CanSend() || queued_.contains(id)) continue;
        TRefusal& refusal = refused_[id];
        // An order that was refused before the opening may be accepted in the new session.
        if (std::exchange(refusal.Session, quote.Session()) != quote.Session()) {
            refusal.Pause = 0;
            refusal.Rest = QDeadlineTimer(0);
        }
        if (refusal.Rest.hasExpired()) Send(id);
    }
    if (conditions_.GetChange() != shownChange_) ShowRows();
    for (const int id : QSet(new_)) {
        if (conditions_.Cell(id, L::Code).compare(code, Qt::CaseInsensitive) != 0) continue;
        new_.remove(id);
        const L::TLook now = conditions_.LookAt(id, quote);
        if (!now.IsPast) continue;
        refused_[id].Told.insert({});  // `TakeResult` withdraws the note
        foundation::GetDialogs().Tell(
            QStringLiteral("%1 没有发出：现在%2 %3 已经满足条件，价格离开后再次达到才触发。")
                .arg(Describe(id), conditions_.Cell(id, L::Reference), now.Price));
    }
    if (isBlindTold_) TellBlind();
    if (askLater_.isActive() &&
        std::ranges::all_of(GetCodes(conditions_.GetPaused()),
                            [this](const QString& paused) { return FindQuote(paused) != nullptr; }))
        askLater_.start(0);
}

void TConditionPage::TakeAnswer(const QString& code, const TClientQuote& quote) {
    answers_[code.toUpper()] = {quote, platform::ClockNow()};
    TakeQuote(code);
}

void TConditionPage::TellBlind() {
    // A single price that was requested doesn't end the break.
    const bool isCut = !desk_.HasQuotes();
    if (!conditions_.IsKept() || (isBlindTold_ && isCut)) return;
    const auto blind = std::ranges::count_if(conditions_.GetWaiting(), [&](int id) {
        return isCut || FindQuote(conditions_.Cell(id, L::Code)) == nullptr;
    });
    if (std::exchange(isBlindTold_, blind > 0) == (blind > 0)) return;
    foundation::GetDialogs().Tell(
        blind > 0 ? QStringLiteral("行情中断，%1笔自动单现在没有人看着，恢复时会再通知。").arg(blind)
                  : QStringLiteral("行情已经恢复，所有自动单重新监视。"),
        foundation::EMessageKind::Urgent);
}

void TConditionPage::Send(int id) {
    const std::optional<TOrderDraft> order = conditions_.GetOrder(id);
    if (!order) return TryLater(id, QStringLiteral("委托内容不完整"));
    queued_.insert(id);
    desk_.Enqueue(
        *order, [this, id] { return MarkSent(id); },
        [this, id, name = Describe(id)](const TOrderResult& result) { TakeResult(id, name, result); });
}

bool TConditionPage::IsStillDue(int id) {
    const QString code = conditions_.Cell(id, L::Code);
    const TClientQuote* const quote = FindQuote(code);
    if (!quote || !conditions_.LookAt(id, *quote).IsDue) return false;
    if (!desk_.HasStalled()) return true;
    const qint64 now = platform::ClockNow();
    TAnswer& answer = answers_[code.toUpper()];
    const bool isSilent = answer.Quote.Text(TClientQuote::Code).isEmpty();
    if (now < answer.Time + AnswerLife && (isSilent || conditions_.LookAt(id, answer.Quote).IsDue))
        return true;
    if (now < answer.AskedAt + LongestDelay) return false;
    answer.AskedAt = now;
    desk_.QueryQuote(code);
    QTimer::singleShot(LongestDelay, this, [this, code, now] {
        if (answers_.value(code.toUpper()).AskedAt == now) TakeAnswer(code, {});
    });
    return false;
}

bool TConditionPage::MarkSent(int id) {
    const bool isDue = CanSend() && IsStillDue(id);
    sentPassword_ = desk_.Logon().Password;
    if (isDue && conditions_.MarkSent(id)) return true;
    queued_.remove(id);
    if (isDue && conditions_.Cell(id, L::State) == Waiting)
        TryLater(id, QStringLiteral("自动单文件不能写入"));
    return false;
}

void TConditionPage::TakeResult(int id, const QString& name, const TOrderResult& result) {
    queued_.remove(id);
    if (result.Accepted) {
        conditions_.Change(
            id, {{L::State, QStringLiteral("已报")}, {L::Reason, {}}, {L::OrderNo, result.OrderNo}});
        if (!refused_.take(id).Told.isEmpty())  // the user was told that it wasn't sent
            foundation::GetDialogs().Tell(QStringLiteral("%1 已经发出，前面的提醒不用再处理。").arg(name),
                                          foundation::EMessageKind::Urgent);
    } else if (result.Fate == trading::EFate::Unknown) {
        // The server may have the order, so it is never sent again automatically.
        conditions_.Change(id, {{L::Reason, QStringLiteral("结果未知，请核对委托。") + result.Text}});
        foundation::GetDialogs().Tell(
            QStringLiteral("%1 已经发出，但结果未知，请核对委托。\n\n%2").arg(name, result.Text),
            foundation::EMessageKind::Urgent);
    } else if (conditions_.IsKept()) {
        TryLater(id, result.Text);
    }
    FollowOrders();
}

void TConditionPage::TryLater(int id, const QString& reason) {
    conditions_.Change(id, {{L::State, Waiting}, {L::Reason, reason}});
    const bool isPassword = trading::IsPasswordRefused(reason) && desk_.IsInUse(sentPassword_);
    if (isPassword) isPasswordRefused_ = true;
    TRefusal& refusal = refused_[id];
    refusal.Pause = refusal.Pause == 0 ? FirstPause : std::min(2 * refusal.Pause, LongestPause);
    refusal.Rest.setRemainingTime(refusal.Pause);
    // A reason stays the same if only its figures change, such as the free funds.
    static const QRegularExpression figures(QStringLiteral("[\\d.,]+"));
    const QString kind = QString(reason).remove(figures);
    if (refusal.Told.contains(kind) && !isPassword) return;
    refusal.Told.insert(kind);
    foundation::GetDialogs().Tell(
        QStringLiteral("%1 没有发出：%2\n%3")
            .arg(Describe(id), reason,
                 isPassword ? QStringLiteral("用现在的密码重新登录以前，所有自动单都不会发出。")
                            : QStringLiteral("价格满足条件时会再试；不要的请在“自动单”页删除。")),
        foundation::EMessageKind::Urgent);
}

void TConditionPage::FollowOrders() {
    for (const QStringList& row : std::vector(conditions_.Rows())) {
        QString state = desk_.Orders().StateOf(ReadIdentity(L::Titles(), row));
        if (state.isEmpty()) continue;
        // In the server's list, these states mean that the order is on its way to the exchange; here, 未报
        // means that the row waits for its price.
        const trading::EOrderState read = trading::ReadOrderState(state);
        if (read == trading::EOrderState::Waiting || read == trading::EOrderState::Reported)
            state = QStringLiteral("已报");
        if (state != row[L::State]) conditions_.Change(row[L::Id].toInt(), {{L::State, state}});
    }
    ShowRows();
}

void TConditionPage::Delete(const QList<int>& ids) {
    const auto name = [this](int id) { return conditions_.Cell(id, L::State) + u' ' + Describe(id); };
    QStringList asked;
    for (const int id : ids)
        asked.append(name(id));
    const QString question =
        QStringLiteral("确定删除 %1 笔自动单？\n%2").arg(ids.size()).arg(asked.join(u'\n'));
    if (!desk_.AskAndRecheck(
            question, [] { return QString(); }, foundation::EAnswers::NoByDefault))
        return;
    QSet<int> deleted;
    QStringList kept;  // rows that stay, as their orders would go on without being seen
    for (qsizetype at = 0; at < ids.size(); ++at) {
        const int id = ids[at];
        const QString state = conditions_.Cell(id, L::State);
        if (queued_.contains(id) && state != Waiting)
            kept.append(QStringLiteral("%1：正在发出，有了结果才能删除").arg(Describe(id)));
        else if (state != Waiting && name(id) != asked[at])
            kept.append(QStringLiteral("%1：状态已经变了").arg(name(id)));
        else
            deleted.insert(id);
    }
    for (const int id : deleted)
        refused_.remove(id);
    if (!deleted.isEmpty() && !conditions_.Remove(deleted))
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("自动单文件不能写入：删除的自动单下次启动后会重新出现，请再删除一次。"));
    ShowRows();
    if (!kept.isEmpty())
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("没有删除以下自动单：\n%1").arg(kept.join(u'\n')));
}

bool TConditionPage::IsWatchedHere() const {
    return std::ranges::any_of(conditions_.Rows(), [this](const QStringList& row) {
        return row[L::State] != L::PausedText && row[L::Server] == desk_.GetServerId();
    });
}

QString TConditionPage::Describe(int id) const {
    const auto cell = [&](L::EColumn column) { return conditions_.Cell(id, column); };
    return QStringLiteral("自动单 %1 %2 %3 %4 × %5（%6 %7 %8）")
        .arg(cell(L::Code), cell(L::Side), cell(L::Kind), cell(L::Price), cell(L::Quantity),
             cell(L::Reference), cell(L::Way), cell(L::Trigger));
}

void TConditionPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (QStringList row : conditions_.Rows()) {
        // `Counted` is one ahead until the last crossing, which either sends the order or gives a reason.
        const bool isAhead = row[L::State] == Waiting || row[L::State] == L::PausedText;
        if (isAhead && row[L::Reason].isEmpty())
            row[L::Counted] = QString::number(std::max(row[L::Counted].toInt() - 1, 0));
        rows.push_back({row});
    }
    list_->SetRows(std::move(rows), {L::Id});
    shownChange_ = conditions_.GetChange();
    Q_EMIT RowsChanged();
}

QString TConditionPage::GetEndWarning() {
    if (!conditions_.IsKept()) return {};
    conditions_.Save();  // the disk may have space again
    QStringList warnings;
    if (const QStringList waiting = Describe(conditions_.GetWaiting()); !waiting.isEmpty())
        warnings.append(QStringLiteral("以下自动单还在等待，下线后不再监视，今天再登录时继续：\n%1")
                            .arg(waiting.join(u'\n')));
    if (const int unsaved = conditions_.CountUnsaved(); unsaved > 0)
        warnings.append(QStringLiteral("有 %1 笔自动单因为文件不能写入，退出后丢失。").arg(unsaved));
    return warnings.join(u'\n');
}

QStringList TConditionPage::Describe(const QList<int>& ids) const {
    QStringList names;
    for (const int id : ids)
        names.append(Describe(id));
    return names;
}

QStringList TConditionPage::GetUnknown() const {
    return Describe(conditions_.GetUnknown());
}

}  // namespace tradeprog::later
