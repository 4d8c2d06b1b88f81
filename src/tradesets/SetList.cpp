#include "tradesets/SetList.h"

#include <QMenu>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"

namespace tradesets {

namespace theme = controls::theme;

namespace {

constexpr int WatchTime = 60000;  // ms; the server doesn't report expiries or deals

std::vector<tradedesk::TListPage::TQuestion> Questions(const TSetAccount& account,
                                                       const std::function<TSetAccount::TRequest()>& ask) {
    if (!account.IsLoggedIn()) return {};
    const trading::TSetSession session = account.Session();
    return {{session.GetUser(), [session, request = ask()] { return request(session); }}};
}

}  // namespace

TSetList::TSetList(TSetAccount& account, const QStringList& titles,
                   std::function<TSetAccount::TRequest()> ask)
    : TListPage(account.Desk(), [&account, ask = std::move(ask)] { return Questions(account, ask); }),
      account_(account),
      watch_(this) {
    setWindowTitle(account.Set().Caption);
    List().SetTitles(titles);
    connect(&List(), &QWidget::customContextMenuRequested, this, &TSetList::ShowMenu);
    connect(&account, &TSetAccount::StateChanged, this, [this] {
        ShowFaults();
        if (isVisible() && !isAskedByButton_) Refresh();
    });
    connect(&account, &TSetAccount::Acted, this, [this] {
        if (isVisible() && !isAskedByButton_) RefreshSoon();
    });
    connect(&watch_, &QTimer::timeout, this, &TSetList::AskNowAndThen);
    watch_.start(WatchTime);
    ShowFaults();
}

void TSetList::AskNowAndThen() {
    if (isVisible() && !isAskedByButton_) Refresh();
}

void TSetList::SetSideCell(int cell) {
    List().SetRowColor([cell](const QStringList& cells) { return theme::SideColor(cells.value(cell)); });
}

void TSetList::RefreshForUser() {
    if (!account_.IsLoggedIn()) return foundation::GetDialogs().ShowMessage(account_.GetNotice());
    Refresh();
}

void TSetList::AskBy(QPushButton& button) {
    isAskedByButton_ = true;
    connect(&button, &QPushButton::clicked, this, [this, &button] {
        if (!account_.IsLoggedIn()) return foundation::GetDialogs().ShowMessage(account_.GetNotice());
        button.setEnabled(false);
        Refresh();
    });
    connect(this, &TListPage::Answered, &button, [&button] { button.setEnabled(true); });
}

bool TSetList::Take(const QString&, const trading::TTradeAnswer& answer, qint64) {
    const qsizetype count = List().Titles().size();
    rows_.clear();
    for (const QStringList& cells : trading::ParseAnswerTable(answer.Text).Rows)
        if (cells.size() >= count) rows_.push_back(cells.first(count));
    return true;
}

void TSetList::ShowCells(const std::vector<QStringList>& cells) {
    const QColor color = IsOld(account_.Session().GetUser()) ? theme::DimText : QColor();
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : cells)
        rows.push_back({row, color});
    Show(std::move(rows));
}

void TSetList::showEvent(QShowEvent* event) {
    if (isAskedByButton_) return TListPage::showEvent(event);
    QWidget::showEvent(event);
    Refresh();
}

void TSetList::ShowMenu(const QPoint& position) {
    QMenu menu;
    // The row is read before the menu opens, as the list may change meanwhile.
    if (fillMenu_) fillMenu_(menu, List().SelectedRow());
    menu.addAction(QStringLiteral("刷新"), this, &TSetList::RefreshForUser);
    menu.exec(List().viewport()->mapToGlobal(position));
}

}  // namespace tradesets
