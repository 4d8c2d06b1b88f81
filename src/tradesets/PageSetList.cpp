#include "tradesets/PageSetList.h"

#include <QMenu>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"

namespace tradesets {

namespace theme = controls::theme;

namespace {

constexpr int WatchTime = 5000;  // ms; the server reports no deals, and profits change with the prices

std::vector<tradedesk::TListPage::TQuestion> Questions(
    const TPageSetAccount& account, const std::function<TPageSetAccount::TRequest()>& ask) {
    if (!account.IsLoggedIn()) return {};
    const trading::TPageSetSession session = account.Session();
    return {
        {session.GetUser(), [session, request = ask()] { return request(session); }, account.Set().MostRows}};
}

}  // namespace

TPageSetList::TPageSetList(TPageSetAccount& account, const QStringList& titles,
                           std::function<TPageSetAccount::TRequest()> ask)
    : TListPage(account.Desk(), [&account, ask = std::move(ask)] { return Questions(account, ask); }),
      account_(account),
      watch_(this) {
    setWindowTitle(account.Set().Caption);
    List().SetTitles(titles);
    connect(&List(), &QWidget::customContextMenuRequested, this, &TPageSetList::ShowMenu);
    connect(&account, &TPageSetAccount::StateChanged, this, [this] {
        ShowFaults();
        if (isVisible() && !isAskedByButton_) Refresh();
    });
    connect(&account, &TPageSetAccount::Acted, this, [this] {
        if (isVisible() && !isAskedByButton_) RefreshSoon();
    });
    connect(&watch_, &QTimer::timeout, this, &TPageSetList::AskNowAndThen);
    watch_.start(WatchTime);
    ShowFaults();
}

void TPageSetList::AskNowAndThen() {
    if (isVisible() && !isAskedByButton_) Refresh();
}

void TPageSetList::SetSideCell(int cell) {
    List().SetRowColor([cell](const QStringList& cells) { return theme::SideColor(cells.value(cell)); });
}

void TPageSetList::RefreshForUser() {
    if (!account_.IsLoggedIn()) return foundation::GetDialogs().ShowMessage(account_.GetNotice());
    Refresh();
}

void TPageSetList::AskBy(QPushButton& button, std::function<bool()> check) {
    isAskedByButton_ = true;
    connect(&button, &QPushButton::clicked, this, [this, &button, check = std::move(check)] {
        if (check && !check()) return;
        if (!account_.IsLoggedIn()) return foundation::GetDialogs().ShowMessage(account_.GetNotice());
        button.setEnabled(false);
        Refresh();
    });
    connect(this, &TListPage::Answered, &button, [&button] { button.setEnabled(true); });
}

bool TPageSetList::Take(const QString&, const trading::TTradeAnswer& answer, qint64) {
    const qsizetype count = List().Titles().size();
    rows_.clear();
    for (const QStringList& cells : trading::ParseAnswerTable(answer.Text).Rows)
        if (cells.size() >= count) rows_.push_back(cells.first(count));
    return true;
}

void TPageSetList::ShowCells(const std::vector<QStringList>& cells) {
    const QColor color = IsOld(account_.Session().GetUser()) ? theme::DimText : QColor();
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : cells)
        rows.push_back({row, color});
    Show(std::move(rows));
}

void TPageSetList::showEvent(QShowEvent* event) {
    if (isAskedByButton_) return TListPage::showEvent(event);
    QWidget::showEvent(event);
    Refresh();
}

void TPageSetList::ShowMenu(const QPoint& position) {
    QMenu menu;
    // The row is read before the menu opens, as the list may change meanwhile.
    if (fillMenu_) fillMenu_(menu, List().SelectedRow());
    menu.addAction(QStringLiteral("刷新"), this, &TPageSetList::RefreshForUser);
    menu.exec(List().viewport()->mapToGlobal(position));
}

}  // namespace tradesets
