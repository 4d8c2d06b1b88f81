#include "tradeprog/windows/OrderPanel.h"

#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QSignalBlocker>

#include "controls/PressOnce.h"
#include "controls/PutText.h"
#include "controls/skin/Theme.h"
#include "dialogs/ReachedFields.h"
#include "foundation/Dialogs.h"
#include "tradeprog/windows/CodeBox.h"
#include "tradeprog/windows/NumberEdit.h"

namespace tradeprog {

namespace theme = controls::theme;

namespace {

constexpr int FirstNumberRow = 3;  // price and quantity change places
constexpr int ButtonRow = 7;       // above it those of the page's own boxes
const QColor BuyGround{200, 0, 0}, SellGround{0, 128, 0}, CloseGround{72, 32, 89};

void Paint(QWidget& box, const QColor& ground, const QColor& ink) {
    QPalette colors = QApplication::palette(&box);
    if (ground.isValid())
        for (const QPalette::ColorRole role : {QPalette::Base, QPalette::Button}) {
            colors.setColor(role, ground);
            colors.setColor(QPalette::Text, ink);
            colors.setColor(QPalette::ButtonText, ink);
        }
    box.setPalette(colors);
}

EBuySell SideOf(const QComboBox& box) {
    return EBuySell(box.currentData().toInt());
}

EOpenClose KindOf(const QComboBox& box) {
    return EOpenClose(box.currentData().toInt());
}

}  // namespace

TOrderPanel::TOrderPanel(TOrderDesk& desk, EKind kind, QWidget* parent)
    : QWidget(parent), desk_(desk), kind_(kind) {
    BuildControls();
    ApplyInputOrder();
    FillCodes(*CodeList, desk_.OfferedCodes());
    ShowChoices();
    connect(&desk_, &TOrderDesk::OfferedCodesChanged, this, [this](bool clear) {
        if (clear) CodeList->setEditText({});
        FillCodes(*CodeList, desk_.OfferedCodes());
        TakeCode();  // typed before the contracts had come
    });
    connect(&desk_, &TOrderDesk::Cancelled, lbNum, &QLabel::clear);
    connect(&desk_, &TOrderDesk::QuotesChecked, this, &TOrderPanel::FollowMarket);
    connect(&desk_, &TOrderDesk::QuoteArrived, this, [this](const QString& code) {
        if (code.compare(GetCode(), Qt::CaseInsensitive) == 0) FollowMarket();
    });
}

void TOrderPanel::BuildControls() {
    CodeList = new QComboBox;
    CodeList->setEditable(true);
    CodeList->setInsertPolicy(QComboBox::NoInsert);
    CodeList->setCompleter(nullptr);
    CodeList->lineEdit()->setMaxLength(16);
    BS = new QComboBox;
    HD = new QComboBox;
    const QStringList &sides = desk_.Settings().SideList, &kinds = desk_.Settings().OpenCloseList;
    for (const EBuySell side : {EBuySell::Buy, EBuySell::Sell})
        BS->addItem(sides.value(BS->count()), int(side));
    for (const EOpenClose kind : {EOpenClose::Open, EOpenClose::Close, EOpenClose::CloseToday})
        if (kind != EOpenClose::CloseToday || kind_ == EKind::Main)
            HD->addItem(kinds.value(HD->count()), int(kind));
    for (QComboBox* choice : {BS, HD})
        choice->setCurrentIndex(-1);
    for (QComboBox* box : {CodeList, BS, HD})
        box->setFocusPolicy(Qt::StrongFocus);  // the wheel gives no focus, and without it changes nothing
    Price = new TNumberEdit(true);
    Amount = new TNumberEdit(false);
    lbNum = new QLabel;
    lbNum->setTextFormat(Qt::PlainText);
    lbHint = new QLabel;
    lbHint->setFixedWidth(16);
    ButtonNewOrder = new QPushButton;
    ButtonNewOrder->setAutoDefault(false);
    controls::PressOnce(*ButtonNewOrder);
    ShowSending();

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(8, 4, 8, 4);
    layout->setVerticalSpacing(3);
    for (QWidget* box : std::initializer_list<QWidget*>{CodeList, BS, HD, Price, Amount})
        box->setMaximumHeight(box->fontMetrics().height() + 6);
    auto row = [layout, line = 0](const QString& caption, QWidget* box) mutable {
        auto* label = new QLabel(caption);
        layout->addWidget(label, line, 0);
        layout->addWidget(box, line++, 1);
        return QList<QWidget*>{label, box};
    };
    row(QStringLiteral("合约"), CodeList);
    row(QStringLiteral("买卖"), BS);
    row(QStringLiteral("订转"), HD);
    priceRow_ = row(QStringLiteral("价格"), Price) << lbHint;
    amountRow_ = row(QStringLiteral("数量"), Amount);
    row(kind_ == EKind::ClosePosition ? QStringLiteral("可转") : QStringLiteral("可用"), lbNum);
    layout->addWidget(ButtonNewOrder, ButtonRow, 0, 1, 3);
    layout->setColumnStretch(1, 1);
    if (kind_ != EKind::Main) layout->setRowStretch(ButtonRow + 2, 1);

    for (QWidget* box : std::initializer_list<QWidget*>{CodeList, CodeList->lineEdit(), BS, HD, Price, Amount,
                                                        ButtonNewOrder})
        box->installEventFilter(this);
    connect(&desk_, &TOrderDesk::SubmittingChanged, this, &TOrderPanel::ShowSending);
    connect(CodeList, &QComboBox::currentTextChanged, this, [this] { TakeCode(); });
    for (QComboBox* choice : {BS, HD})
        connect(choice, &QComboBox::currentIndexChanged, this, [this, choice] {
            ShowChoices();
            lbNum->clear();
            if (choice == BS || desk_.Settings().AutoGetMaxAmount) AskMaxAmount();
        });
    connect(Price, &TNumberEdit::Entered, this, &TOrderPanel::EnterPrice);
    connect(Price, &TNumberEdit::Edited, this, [this] {
        follower_.SetByUser();
        FollowMarket();
    });
    for (const TNumberEdit* number : {Price, Amount})  // also by the mouse
        connect(number, &TNumberEdit::Edited, this, [this] { hasBegunNext_ = true; });
    connect(Amount, &TNumberEdit::Entered, this, [this] {
        Q_EMIT Hinted(QStringLiteral("按空格键获取最大可用数量"));
        AskMaxAmount();
    });
    connect(ButtonNewOrder, &QPushButton::clicked, this, &TOrderPanel::SendOrder);
    if (kind_ == EKind::ClosePosition)
        for (QComboBox* given : {CodeList, BS, HD})
            given->setEnabled(false);
}

void TOrderPanel::SetChoicesGiven(bool on) {
    for (QComboBox* choice : {BS, HD})
        choice->setEnabled(!on);
}

QString TOrderPanel::GetCode() const {
    return CodeList->currentText().trimmed();
}

TOrderDraft TOrderPanel::GetOrder() const {
    return {GetCode(), SideOf(*BS), KindOf(*HD), Price->text(), Amount->text(), positionNo_, closable_};
}

void TOrderPanel::Fill(const TOrderDraft& order) {
    positionNo_ = order.PositionNo;
    closable_ = order.Closable;
    if (!order.Code.isEmpty()) CodeList->setCurrentText(order.Code);
    if (order.Side != EBuySell::None) BS->setCurrentIndex(BS->findData(int(order.Side)));
    if (order.OpenClose != EOpenClose::None) HD->setCurrentIndex(HD->findData(int(order.OpenClose)));
    if (!order.Price.isEmpty()) {
        Price->setText(order.Price);
        follower_.SetByUser();
    }
    if (!order.Quantity.isEmpty()) Amount->setText(order.Quantity);
    if (kind_ == EKind::ClosePosition) lbNum->setText(QString::number(closable_));
    FollowMarket();
}

void TOrderPanel::TakePriceOnce() {
    follower_.TakeNext();
    if (MarketPrice().isEmpty()) {
        Price->setText(QStringLiteral("0"));  // not the one of before
        desk_.QueryQuote(GetCode());
    }
    FollowMarket();
}

void TOrderPanel::SetUse(const TPanelUse* use) {
    if (use_ && use_->Inputs) use_->Inputs->hide();
    use_ = use;
    if (use_ && use_->Inputs) {
        static_cast<QGridLayout*>(layout())->addWidget(use_->Inputs, ButtonRow - 1, 0, 1, 3);
        use_->Inputs->show();
        for (QWidget* box : use_->Boxes)
            box->installEventFilter(this);
    }
    ApplyInputOrder();
    ShowSending();
}

void TOrderPanel::ApplyInputOrder() {
    const bool priceFirst = kind_ != EKind::Main || desk_.Settings().NewOrderInputFirstPrice;
    auto* grid = static_cast<QGridLayout*>(layout());
    for (const bool isPrice : {true, false}) {
        const QList<QWidget*>& widgets = isPrice ? priceRow_ : amountRow_;
        for (int column = 0; column < widgets.size(); ++column) {
            grid->removeWidget(widgets[column]);
            grid->addWidget(widgets[column], FirstNumberRow + (isPrice != priceFirst), column);
        }
    }
    chain_ = {CodeList, BS, HD, priceFirst ? Price : Amount, priceFirst ? Amount : Price};
    if (use_) chain_ += use_->Boxes;
    chain_ += ButtonNewOrder;
    for (qsizetype at = 1; at < chain_.size(); ++at)
        setTabOrder(chain_[at - 1], chain_[at]);
}

void TOrderPanel::FocusCode(const QString& typed) {
    if (!isVisible()) return;  // nobody enters an order blindly
    dialogs::LeadTo(*CodeList);
    if (typed.isEmpty()) return;
    CodeList->setEditText(ExpandCodeShortcut(typed[0]));
    CodeList->lineEdit()->end(false);
}

void TOrderPanel::FocusPrice() {
    dialogs::LeadTo(*Price);
}

void TOrderPanel::FocusAmount() {
    dialogs::LeadTo(*Amount);
}

bool TOrderPanel::eventFilter(QObject* watched, QEvent* event) {
    const bool isCode = watched == CodeList || watched == CodeList->lineEdit();
    if (event->type() == QEvent::FocusIn && (watched == HD || watched == BS))
        Q_EMIT Hinted((watched == BS ? desk_.Settings().SideList : desk_.Settings().OpenCloseList)
                          .join(QStringLiteral("，")));
    if (event->type() == QEvent::Wheel && (isCode || qobject_cast<QComboBox*>(watched)) &&
        !static_cast<QWidget*>(watched)->hasFocus()) {
        event->ignore();  // a wheel that passes over a box changes no order
        return true;
    }
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(watched, event);
    hasBegunNext_ = true;
    const auto* press = static_cast<QKeyEvent*>(event);
    if (press->modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
    const int key = press->key() == Qt::Key_Enter ? int(Qt::Key_Return) : press->key();
    if (isCode) return CodeKey(key, press->text());
    if (key == Qt::Key_Space && press->isAutoRepeat()) return true;  // no text here: it asks the server
    if (watched == BS || watched == HD)
        return ChoiceKey(*static_cast<QComboBox*>(watched), key, press->text());
    if (watched == ButtonNewOrder) return ButtonKey(key, press->text());
    if (watched == Price) return PriceKey(key);
    if (watched == Amount) return AmountKey(key);
    if (key != Qt::Key_Return) return false;  // a box of the page's
    Step(*static_cast<QWidget*>(watched), 1);
    return true;
}

bool TOrderPanel::CodeKey(int key, const QString& text) {
    if (key == Qt::Key_Return) {
        const bool isExpanded = ExpandCode();
        const TCodeTable& codes = desk_.Codes();
        if (!GetCode().isEmpty() && !codes.Codes().empty() && codes.Find(GetCode()) == nullptr &&
            foundation::GetDialogs().AskYesNo(QStringLiteral("代码不存在，重新输入代码吗？"))) {
            if (!isExpanded) FocusCode();  // else the rest is typed behind it
        } else {
            GoOn(*CodeList);
        }
        return true;
    }
    // "1" and "3" leaf through the list; within a code that is being typed they are digits like any other.
    const QLineEdit& edit = *CodeList->lineEdit();
    const bool isWhole = edit.text().isEmpty() || edit.selectedText() == edit.text() ||
                         CodeList->findText(edit.text(), Qt::MatchFixedString) >= 0;
    if ((text != QStringLiteral("1") && text != QStringLiteral("3")) || !isWhole) return false;
    const int next =
        CodeList->findText(edit.text(), Qt::MatchFixedString) + (text == QStringLiteral("1") ? 1 : -1);
    if (next >= 0 && next < CodeList->count()) CodeList->setCurrentIndex(next);
    CodeList->lineEdit()->selectAll();
    return true;
}

bool TOrderPanel::ChoiceKey(QComboBox& choice, int key, const QString& text) {
    if (key == Qt::Key_Return) {
        GoOn(choice);
        return true;
    }
    const int now = choice.currentIndex(), count = choice.count();
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        // Left changes between the first two, Right goes round; for the kind, nothing counts as the first.
        const int from = &choice == HD ? std::max(now, 0) : now;
        if (key == Qt::Key_Right || from < 1)
            choice.setCurrentIndex((from + 1) % count);
        else if (from == 1)
            choice.setCurrentIndex(0);
        return true;
    }
    if (text.size() != 1 || !text[0].isPrint() || text[0].isSpace()) return false;
    // Each key chooses anew, however fast it follows the one before.
    for (int item = 0; item < count; ++item)
        if (choice.itemText(item).startsWith(text)) choice.setCurrentIndex(item);
    return true;
}

bool TOrderPanel::PriceKey(int key) {
    const TClientCode* code = desk_.Codes().Find(GetCode());
    switch (key) {
        case Qt::Key_Return:
            GoOn(*Price);
            return true;
        case Qt::Key_Space:
            ToggleFollowing();
            return true;
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            follower_.SetByUser();
            if (code) {
                const TPriceLimits limits = desk_.GetLimits(*code);
                controls::PutText(*Price, key == Qt::Key_PageUp ? limits.UpText : limits.DownText);
            }
            FollowMarket();
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
            Step(*Price, key == Qt::Key_Up ? -1 : 1);
            return true;
        default:
            return false;
    }
}

bool TOrderPanel::AmountKey(int key) {
    switch (key) {
        case Qt::Key_Return:
            GoOn(*Amount);
            return true;
        case Qt::Key_Space:
            AskMaxAmount();
            return true;
        case Qt::Key_Tab:  // round to the beginning; Enter sends
            if (chain_.indexOf(Amount) + 2 < chain_.size() || !CodeList->isEnabled()) return false;
            FocusCode();
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
            Step(*Amount, key == Qt::Key_Up ? -1 : 1);
            return true;
        default:
            return false;
    }
}

bool TOrderPanel::ButtonKey(int key, const QString& text) {
    if (key == Qt::Key_Up)
        Step(*ButtonNewOrder, -1);
    else if (CodeList->isEnabled() && !text.isEmpty() && text[0].isLetter())
        FocusCode(text);  // the next order; Enter behind it would send this one again
    else
        return false;
    return true;
}

void TOrderPanel::ToggleFollowing() {
    if (MarketPrice().isEmpty()) {
        Q_EMIT Hinted(QStringLiteral("没有最新行情，正在查询"));
        desk_.QueryQuote(GetCode());
    }
    controls::PutText(*Price, follower_.Toggle(Price->text(), MarketPrice()));
    FollowMarket();
}

void TOrderPanel::GoOn(const QWidget& from) {
    qsizetype at = chain_.indexOf(const_cast<QWidget*>(&from)) + 1;
    while (!chain_[at]->isEnabled() && at + 1 < chain_.size())
        ++at;
    if (chain_[at] == ButtonNewOrder)
        SendOrder();
    else
        chain_[at]->setFocus(Qt::TabFocusReason);
}

void TOrderPanel::Step(const QWidget& from, int direction) {
    const qsizetype at = chain_.indexOf(const_cast<QWidget*>(&from)) + direction;
    if (at >= 0 && at < chain_.size()) chain_[at]->setFocus(Qt::TabFocusReason);
}

bool TOrderPanel::ExpandCode() {
    const QString text = GetCode();
    if (text.size() == 1) CodeList->setEditText(ExpandCodeShortcut(text[0]));
    return GetCode() != text;
}

void TOrderPanel::TakeCode() {
    const TClientCode* code = desk_.Codes().Find(GetCode());
    const QString taken = code ? code->Code : QString();
    if (taken == takenCode_) return;
    takenCode_ = taken;
    follower_.Begin(desk_.Settings().AutoGetPrice);
    if (code == nullptr) {
        lbNum->clear();
        Q_EMIT CodeChosen({});  // what still stood there belongs to another code
        return;
    }
    // The price of another code must not be sent by mistake.
    Price->setText(QStringLiteral("0"));
    Price->SetStep(1);
    desk_.QueryQuote(code->Code);
    AskMaxAmount();
    Q_EMIT CodeChosen(code->Code);
}

void TOrderPanel::ShowChoices() {
    const EBuySell side = SideOf(*BS);
    const EOpenClose kind = KindOf(*HD);
    Paint(*BS, side == EBuySell::None ? QColor() : side == EBuySell::Buy ? BuyGround : SellGround, Qt::white);
    Paint(*HD, kind == EOpenClose::None || kind == EOpenClose::Open ? QColor() : CloseGround, Qt::white);
    FollowMarket();
}

void TOrderPanel::EnterPrice() {
    const QString code = GetCode();
    if (code.isEmpty()) return;
    // Codes that are quoted in whole numbers move by whole numbers.
    const TClientCode* known = desk_.Codes().Find(code);
    const TClientQuote* quote = desk_.Quotes().Find(known ? known->Code : code);
    const bool whole = quote && !quote->Text(TClientQuote::LimitUp).contains(u'.') &&
                       !quote->Text(TClientQuote::Bid1).contains(u'.') &&
                       !quote->Text(TClientQuote::Bid2).contains(u'.');
    Price->SetStep(whole ? 1 : ReadPriceStep(known ? known->Code : code).toDouble());
    follower_.Enter(desk_.Settings().AutoGetPrice);
    Q_EMIT Hinted(QStringLiteral("按空格键切换是否自动获取当前对应的买/卖价"));
    FollowMarket();
}

QString TOrderPanel::MarketPrice() const {
    return desk_.CounterPrice(GetCode(), SideOf(*BS));
}

void TOrderPanel::FollowMarket() {
    const QString price = follower_.Update(Price->text(), MarketPrice(), Price->hasFocus());
    if (price != Price->text()) controls::PutText(*Price, price);
    QFont font = Price->font();
    font.setBold(follower_.IsFollowing());
    Price->setFont(font);
    ShowCrossing();
}

void TOrderPanel::ShowCrossing() {
    const EBuySell side = SideOf(*BS);
    const double price = Price->text().toDouble(), other = MarketPrice().toDouble();
    const bool crosses = price > 0 && other > 0 && (side == EBuySell::Buy ? price >= other : price <= other);
    lbHint->setText(!crosses ? QString() : side == EBuySell::Buy ? QStringLiteral("▲") : QStringLiteral("▼"));
    lbHint->setStyleSheet(
        QStringLiteral("color:%1").arg((side == EBuySell::Buy ? theme::Buy : theme::Sell).name()));
}

void TOrderPanel::ShowSending() {
    ButtonNewOrder->setText(use_                            ? use_->Caption
                            : desk_.IsSubmitting()          ? QStringLiteral("正在委托...")
                            : kind_ == EKind::ClosePosition ? QStringLiteral("指定平仓")
                                                            : QStringLiteral("委托下单"));
}

void TOrderPanel::AskMaxAmount() {
    if (kind_ == EKind::ClosePosition) return;
    desk_.QueryMaxAmount(this, GetOrder(), [this, number = ++maxAmountsAsked_](const QString& amount) {
        if (number == maxAmountsAsked_) lbNum->setText(amount);  // else the order has changed since
    });
}

void TOrderPanel::SendAtOnce(EBuySell side, EOpenClose kind) {
    if (GetCode().isEmpty()) {
        foundation::GetDialogs().ShowMessage(QStringLiteral("请选择合约代码"));
        return;
    }
    {
        const QSignalBlocker quietSide(BS), quietKind(HD);
        BS->setCurrentIndex(BS->findData(int(side)));
        HD->setCurrentIndex(HD->findData(int(kind)));
    }
    ShowChoices();
    // Without a living quote there is no price, and no order.
    follower_.SetByUser();
    Price->setText(MarketPrice());
    if (Price->text().isEmpty()) desk_.QueryQuote(GetCode());
    SendOrder();
}

void TOrderPanel::SendOrder() {
    if (use_) {
        if (const auto problem = use_->Take(GetOrder()))
            ShowProblem(*problem);
        else
            FocusCode();
        return;
    }
    if (!desk_.IsSubmitting()) hasBegunNext_ = false;
    const TOrderDraft order = GetOrder();
    const auto problem =
        desk_.Submit(order, [this, panel = QPointer(this), order](const TOrderResult& result) {
            if (!panel) return;
            if (kind_ == EKind::ClosePosition && result.Accepted) {
                closable_ -= order.Quantity.toInt();
                lbNum->setText(QString::number(closable_));
            }
            if (!hasBegunNext_) Q_EMIT Finished(result.Accepted);
        });
    if (problem) return ShowProblem(*problem);
    if (!desk_.IsSubmitting()) return TypeAnew();  // the user has said no
    // The next one may be typed before the answer.
    if (kind_ == EKind::ClosePosition)
        FocusPrice();
    else
        FocusCode();
}

void TOrderPanel::TypeAnew() {
    if (focusWidget()) dialogs::LeadTo(*focusWidget());
}

void TOrderPanel::ShowProblem(const TOrderProblem& problem) {
    if (!problem.Text.isEmpty()) foundation::GetDialogs().ShowMessage(problem.Text);
    if (problem.Field == EOrderField::Price)
        FocusPrice();
    else if (problem.Field == EOrderField::Quantity)
        FocusAmount();
    else if (problem.Field == EOrderField::Code && CodeList->isEnabled())
        FocusCode();
    else if (problem.Field == EOrderField::None)
        TypeAnew();
    if (problem.Hopeless) Q_EMIT Finished(false);
}

}  // namespace tradeprog
