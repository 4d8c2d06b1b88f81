#include "tradesets/PageSetView.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>

#include "controls/DateEdit.h"
#include "controls/skin/Theme.h"
#include "dialogs/AskText.h"
#include "dialogs/Note.h"
#include "tradedesk/BillPage.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/PasswordPage.h"
#include "tradedesk/SidePages.h"
#include "tradesets/MoneyPage.h"
#include "tradesets/StopPanel.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace theme = controls::theme;
using controls::MakeDateEdit;
using tradedesk::DateNumber;

namespace {

constexpr int CodeWidth = 10;

/// A frame that needs no more height than the fields of its page, however high the list there would like to
/// be.
class TLowFrame : public QWidget {
public:
    explicit TLowFrame(QWidget* page) : page_(page) {
        page_->setParent(this);
        QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Preferred);
        policy.setHeightForWidth(true);
        setSizePolicy(policy);
    }
    QSize minimumSizeHint() const override { return page_->minimumSizeHint(); }
    int heightForWidth(int width) const override {
        const QLayout* const layout = page_->layout();
        return layout && layout->hasHeightForWidth() ? layout->totalMinimumHeightForWidth(width)
                                                     : minimumSizeHint().height();
    }

protected:
    void resizeEvent(QResizeEvent*) override { page_->setGeometry(rect()); }

private:
    QWidget* page_;
};

/// Keeps the trading codes in the box up to date with the logins.
void FollowCodes(QComboBox& box, trading::TTradeSession& session) {
    box.setInputMethodHints(Qt::ImhLatinOnly);
    box.setMinimumContentsLength(CodeWidth);
    const auto fill = [&box, &session, own = box.count()] {
        const QString text = box.currentText();
        while (box.count() > own)
            box.removeItem(own);
        box.addItems(session.TradeCodes());
        box.setCurrentIndex(box.findText(text));  // else Qt would choose the first item
        if (box.isEditable()) box.setEditText(text);
    };
    fill();
    for (const auto signal : {&trading::TTradeSession::AccountAdded, &trading::TTradeSession::CodesChanged})
        QObject::connect(&session, signal, &box, fill);
}

void Fill(TStopPanel& stop, const QStringList& position, const TPageSetView::TPositionCells& cells) {
    stop.Fill(position[cells.Code], position[cells.Side], position[cells.Price], position[cells.Amount]);
}

}  // namespace

QLabel* MakeAccountLabel(TPageSetAccount& account) {
    auto* label = new QLabel;
    label->setTextFormat(Qt::PlainText);
    QObject::connect(&account, &TPageSetAccount::StateChanged, label, [label, &account] {
        label->setText(QStringLiteral("帐户：") + account.Session().GetUser());
    });
    return label;
}

QComboBox* MakeAccountBox(TPageSetAccount& account) {
    auto* box = new QComboBox;
    box->setMinimumContentsLength(12);
    const auto fill = [box, &account] {
        const QString user = account.Session().GetUser();
        if (box->count() == 0 && !user.isEmpty()) box->addItem(user);
    };
    fill();
    QObject::connect(&account, &TPageSetAccount::StateChanged, box, fill);
    return box;
}

QComboBox* MakeCodeBox(const TPageSetAccount& account) {
    auto* box = new QComboBox;
    box->setEditable(true);
    box->setInsertPolicy(QComboBox::NoInsert);
    FollowCodes(*box, account.Desk().GetSession());
    box->setCurrentIndex(-1);
    return box;
}

void FollowByEnter(const QList<QWidget*>& fields) {
    for (qsizetype i = 0; i + 1 < fields.size(); ++i) {
        auto* line = qobject_cast<QLineEdit*>(fields[i]);
        if (!line) line = fields[i]->findChild<QLineEdit*>();
        QObject::connect(line, &QLineEdit::returnPressed, fields[i + 1],
                         [next = fields[i + 1]] { next->setFocus(); });
    }
}

QScrollArea* MakeScrolling(QWidget* page) {
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);  // else a click beside a field would take the focus from it
    area->setWidgetResizable(true);
    area->setWidget(new TLowFrame(page));
    return area;
}

TPageSetView::TPageSetView(std::unique_ptr<TPageSetAccount> account, TMakeForm makeForm)
    : ownAccount_(std::move(account)),
      account_(*ownAccount_),
      makeForm_(std::move(makeForm)),
      trade_(new QTabWidget) {
    trade_->setDocumentMode(true);
    trade_->setTabPosition(QTabWidget::South);
    auto* order = new QPushButton(QStringLiteral("普通交易"));
    order->setAutoDefault(false);
    auto* corner = new QWidget;
    auto* cornerRow = new QHBoxLayout(corner);
    cornerRow->setContentsMargins(0, 0, 0, 0);
    cornerRow->addWidget(MakePasswordButton());
    cornerRow->addWidget(MakeAccountLabel(account_));
    cornerRow->addWidget(order);
    trade_->setCornerWidget(corner, Qt::BottomRightCorner);
    dialogs::KeepFreeOfNotes(*corner);
    connect(order, &QPushButton::clicked, this, [this] {
        if (!form_) form_ = makeForm_();  // else the window keeps its input
        account_.Desk().ShowOrderWindow(form_);
    });

    auto* pages = new tradedesk::TSidePages;
    pages->Add(QStringLiteral("交易"), trade_);
    pages->Add(QStringLiteral("银行"), new TMoneyPage(account_));
    pages->Add(QStringLiteral("修改密码"), MakePasswordPage());
    pages->Add(QStringLiteral("结算帐单"), MakeBillPage());
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(pages, 1);
}

TPageSetView::~TPageSetView() {
    // The order window and the pages use the account, so they are deleted before it.
    delete form_;
    qDeleteAll(findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly));
}

void TPageSetView::AddPage(const QString& caption, QWidget* page) {
    trade_->addTab(MakeScrolling(page), caption);
}

QPushButton* TPageSetView::MakePasswordButton() {
    auto* button = new QPushButton(QStringLiteral("输入密码"));
    button->setAutoDefault(false);
    QSizePolicy room = button->sizePolicy();
    room.setRetainSizeWhenHidden(true);
    button->setSizePolicy(room);
    const auto show = [this, button] { button->setVisible(account_.WantsPassword()); };
    show();
    connect(&account_, &TPageSetAccount::StateChanged, button, show);
    connect(button, &QPushButton::clicked, this, [this] {
        dialogs::AskText(
            this, account_.Set().Caption,
            QStringLiteral("帐户%1在这个服务器的密码：").arg(account_.Session().GetUser()),
            [this](const QString& password) {
                return password.isEmpty() ? QStringLiteral("密码不能为空！") : account_.TryPassword(password);
            },
            dialogs::ETextKind::Password);
    });
    return button;
}

QWidget* TPageSetView::MakePasswordPage() {
    tradedesk::TPasswordPage::TServer server;
    server.Kinds = {QStringLiteral("交易密码（指令人）"), QStringLiteral("转帐密码（调拨人）")};
    server.GetPassword = [this](int, int kind) {
        // If the password was changed elsewhere, only the server knows it.
        return kind == 0 && !account_.WantsPassword() ? account_.Session().GetPassword() : QString();
    };
    server.Change = [this](int, int kind, const QString& oldPassword, const QString& newPassword) {
        return account_.ChangePassword(trading::EPasswordKind(kind + 1), oldPassword, newPassword);
    };
    return new tradedesk::TPasswordPage(MakeAccountBox(account_), std::move(server));
}

QWidget* TPageSetView::MakeBillPage() {
    return new tradedesk::TBillPage(MakeAccountBox(account_), [this](int) {
        return [session = account_.Session(), query = account_.Set().QueryBill](
                   int begin, int end, const platform::TCancelFlag* cancel) {
            return query(session, QString::number(begin), QString::number(end), cancel);
        };
    });
}

void TPageSetView::AddHistory(const QStringList& titles, int sideCell,
                              std::function<TPageSetAccount::TRequest(
                                  const QString& code, const QString& beginDate, const QString& endDate)>
                                  ask) {
    auto* code = new QComboBox;
    code->addItem(QStringLiteral("全部"));
    FollowCodes(*code, account_.Desk().GetSession());
    QDateEdit* const begin = MakeDateEdit(10);
    QDateEdit* const end = MakeDateEdit(0);
    auto* button = new QPushButton(QStringLiteral("查 询"));
    auto* list = new TPageSetList(account_, titles, [=, ask = std::move(ask)] {
        return ask(code->currentIndex() > 0 ? code->currentText() : QString(),
                   QString::number(DateNumber(begin->date())), QString::number(DateNumber(end->date())));
    });
    list->SetSideCell(sideCell);
    list->SetBar(tradedesk::MakeFieldBar({{QStringLiteral("合约："), code},
                                          {QStringLiteral("开始："), begin},
                                          {QStringLiteral("结束："), end}},
                                         {button}));
    list->AskBy(*button, [begin, end] { return tradedesk::CheckDays(*begin, *end); });
    AddPage(QStringLiteral("历史成交"), list);
}

void TPageSetView::FillByClick(TStopPanel& stop, controls::TReportList& positions,
                               const TPositionCells& cells) {
    for (const auto signal : {&controls::TReportList::RowPressed, &controls::TReportList::RowReached})
        connect(&positions, signal, &stop, [&stop, &positions, cells] {
            if (const QStringList row = positions.SelectedRow(); !row.isEmpty()) Fill(stop, row, cells);
        });
}

void TPageSetView::OfferToClose(TPageSetList& positions, const TPositionCells& cells, TStopPanel& stop) {
    positions.SetSideCell(cells.Side);
    positions.SetKeyCells({cells.Code, cells.Side});
    positions.List().setToolTip(QStringLiteral("单击持仓填写止盈止损，双击持仓可以平仓"));
    FillByClick(stop, positions.List(), cells);
    connect(&stop, &TStopPanel::CodeTyped, &positions, [&positions, &stop, cells](const QString& code) {
        std::vector<controls::TReportRow> held = positions.List().Rows();
        std::erase_if(held, [&](const controls::TReportRow& row) {
            return row.Cells[cells.Code].compare(code, Qt::CaseInsensitive) != 0;
        });
        // If there are two, on both sides, the user has to click one.
        if (held.size() == 1)
            Fill(stop, held[0].Cells, cells);
        else
            stop.Fill(code, {}, {}, {});
    });
    connect(&positions.List(), &controls::TReportList::RowDoubleClicked, this,
            [this, &positions, cells] { OpenToClose(positions, cells); });
}

void TPageSetView::OpenToClose(TPageSetList& positions, const TPositionCells& cells) {
    const QStringList row = positions.List().SelectedRow();
    if (row.isEmpty()) return;
    tradedesk::TOrderForm* const form = makeForm_();
    form->PresetClose(account_.Session().GetUser(), row[cells.Code], trading::ParseBuySell(row[cells.Side]),
                      row[cells.Amount]);
    account_.Desk().ShowOrderWindow(form);
}

}  // namespace tradesets
