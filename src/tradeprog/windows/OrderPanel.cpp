#include "tradeprog/windows/OrderPanel.h"

#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalBlocker>
#include <QTextDocument>

#include "controls/InputText.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/ReachedFields.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/Times.h"
#include "tradeprog/windows/CodeBox.h"
#include "tradeprog/windows/NumberEdit.h"

namespace tradeprog {

namespace theme = controls::theme;

namespace {

constexpr int FirstNumberRow = 3;  // first row of price and quantity, whose order the user can change
constexpr int ButtonRow = 7;       // the row above it has the additional fields of the shown page
constexpr int FreshPrice = 60;     // in seconds; a new day leaves a price that was entered so lately
const QColor BuyGround{200, 0, 0}, SellGround{0, 128, 0}, CloseGround{72, 32, 89};

void Paint(QWidget& box, const QColor& ground, const QColor& ink) {
    QPalette colors = QApplication::palette(&box);
    if (ground.isValid())
        for (const QPalette::ColorGroup group : {QPalette::Active, QPalette::Inactive}) {
            for (const QPalette::ColorRole role : {QPalette::Base, QPalette::Button})
                colors.setColor(group, role, ground);
            for (const QPalette::ColorRole role : {QPalette::Text, QPalette::ButtonText})
                colors.setColor(group, role, ink);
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

bool BeginsOrder(const QKeyEvent& press) {
    const bool isPlain = !(press.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    return isPlain && press.text().size() == 1 && press.text()[0].isLetter();
}

TOrderPanel::TOrderPanel(TOrderDesk& desk, EKind kind, QWidget* parent)
    : QWidget(parent), desk_(desk), kind_(kind) {
    BuildControls();
    ApplyInputOrder();
    FillCodes(*CodeList, desk_.OfferedCodes());
    ShowChoices();
    connect(&desk_, &TOrderDesk::OfferedCodesChanged, this, [this](bool clear) {
        if (clear) CodeList->setEditText({});
        FillCodes(*CodeList, desk_.OfferedCodes());
        TakeCode();  // the code may have been typed before the contracts arrived
    });
    connect(&desk_, &TOrderDesk::Cancelled, this, [this] { ShowAmount({}); });
    connect(&desk_, &TOrderDesk::OrdersChanged, this, [this] {
        if (!lbNum->text().isEmpty()) AskMaxAmount();  // orders change the quantity that is shown there
    });
    connect(&desk_, &TOrderDesk::DayBegun, this, &TOrderPanel::DropOldPrice);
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
    for (QComboBox* list : {CodeList, BS, HD})
        list->setInputMethodHints(Qt::ImhLatinOnly);
    const QStringList &sides = desk_.Settings().SideList, &kinds = desk_.Settings().OpenCloseList;
    for (const EBuySell side : {EBuySell::Buy, EBuySell::Sell})
        BS->addItem(sides.value(BS->count()), int(side));
    for (const EOpenClose kind : {EOpenClose::Open, EOpenClose::Close, EOpenClose::CloseToday})
        if (kind != EOpenClose::CloseToday || kind_ == EKind::Main)
            HD->addItem(kinds.value(HD->count()), int(kind));
    for (QComboBox* choice : {BS, HD})
        choice->setCurrentIndex(-1);
    Price = new TNumberEdit;
    Price->GetStep = [this] { return GetPriceStep(); };
    Amount = new TNumberEdit;
    lbNum = new QLabel;
    lbNum->setTextFormat(Qt::PlainText);
    // A long text from the server must not widen the panel.
    lbNum->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    lbHint = new QLabel;
    lbHint->setFixedWidth(16);
    ButtonNewOrder = new QPushButton;
    controls::PreventDoublePress(*ButtonNewOrder);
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
    lbOrder = new QLabel(QStringLiteral("先输入价格，再输入数量"));
    layout->addWidget(lbOrder, ButtonRow - 1, 0, 1, 3, Qt::AlignHCenter);
    layout->addWidget(ButtonNewOrder, ButtonRow, 0, 1, 3);
    layout->setColumnStretch(1, 1);
    if (kind_ != EKind::Main) layout->setRowStretch(ButtonRow + 2, 1);

    for (QWidget* box : std::initializer_list<QWidget*>{CodeList, CodeList->lineEdit(), BS, HD, Price, Amount,
                                                        ButtonNewOrder})
        box->installEventFilter(this);
    connect(&desk_, &TOrderDesk::SubmittingChanged, this, &TOrderPanel::ShowSending);
    connect(CodeList, &QComboBox::currentTextChanged, this, [this] {
        // The price of the previous code must not be sent by mistake.
        Price->setText(QStringLiteral("0"));
        ShowCrossing();
        if (use_ && use_->BeginContract) use_->BeginContract();
        follower_.Begin(desk_.Settings().AutoGetPrice);
        TakeCode();
    });
    for (QComboBox* choice : {BS, HD})
        connect(choice, &QComboBox::currentIndexChanged, this, [this, choice] {
            ShowChoices();
            ForgetAmount();
            if (choice == BS || desk_.Settings().AutoGetMaxAmount) AskMaxAmount();
        });
    connect(Price, &QLineEdit::textChanged, this, [this] { pricedAt_ = foundation::BeijingNow(); });
    connect(Price, &TNumberEdit::Entered, this, &TOrderPanel::EnterPrice);
    connect(Price, &TNumberEdit::Edited, this, [this] {
        follower_.SetByUser();
        FollowMarket();
    });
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
    for (QWidget* choice : std::initializer_list<QWidget*>{BS, HD, ButtonNewOrder})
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
    if (order.OpenClose != EOpenClose::None) HD->setCurrentIndex(HD->findData(int(order.OpenClose)));
    // Last, as a new side always asks for the largest quantity.
    if (order.Side != EBuySell::None) BS->setCurrentIndex(BS->findData(int(order.Side)));
    if (!order.Price.isEmpty()) {
        Price->setText(order.Price);
        pricedAt_ = foundation::BeijingNow();  // also if the price is the same
        follower_.SetByUser();
    }
    if (!order.Quantity.isEmpty()) Amount->setText(order.Quantity);
    if (kind_ == EKind::ClosePosition) ShowAmount(QString::number(closable_));
    FollowMarket();
}

void TOrderPanel::TakePriceOnce() {
    follower_.TakeNext();
    if (MarketPrice().isEmpty()) {
        Price->setText(QStringLiteral("0"));  // no outdated price
        desk_.QueryQuote(GetCode());
    }
    FollowMarket();
}

void TOrderPanel::SetUse(const TPanelUse* use) {
    if (use_ && use_->Inputs) use_->Inputs->hide();
    if (use_ && use_->BeginContract) inputsCode_ = takenCode_;
    use_ = use;
    if (use_ && use_->BeginContract && takenCode_ != inputsCode_) use_->BeginContract();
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
    const bool isOption = desk_.Settings().NewOrderInputFirstPrice;
    const bool priceFirst = kind_ != EKind::Main || isOption;
    lbOrder->setVisible(priceFirst && !isOption);  // only if the main window has the other order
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
    if (!isVisible() || !isEnabled()) return;  // nobody should type into a hidden panel
    dialogs::FocusAndSelect(*CodeList);
    if (typed.isEmpty()) return;
    digitsStep_ = true;
    isExpanded_ = false;
    CodeList->setEditText(ExpandCodeShortcut(typed[0]));
    CodeList->lineEdit()->end(false);
}

void TOrderPanel::FocusPrice() {
    dialogs::FocusAndSelect(*Price);
}

void TOrderPanel::FocusAmount() {
    dialogs::FocusAndSelect(*Amount);
}

bool TOrderPanel::eventFilter(QObject* watched, QEvent* event) {
    auto& field = static_cast<QWidget&>(*watched);
    if (event->type() == QEvent::FocusIn && (&field == HD || &field == BS))
        Q_EMIT Hinted((&field == BS ? desk_.Settings().SideList : desk_.Settings().OpenCloseList)
                          .join(QStringLiteral("，")));
    if (event->type() == QEvent::StyleChange && (&field == HD || &field == BS))
        ShowChoices();  // another skin has removed the colours
    return event->type() == QEvent::KeyPress && TakeKey(field, static_cast<QKeyEvent&>(*event));
}

bool TOrderPanel::TakeKey(QWidget& field, const QKeyEvent& press) {
    if (kind_ == EKind::ClosePosition && (!isVisible() || BeginsOrder(press))) {
        Q_EMIT TypedBehind(press);
        return true;
    }
    if (press.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
    if (&field == CodeList || &field == CodeList->lineEdit()) return CodeKey(press);
    if (auto* choice = qobject_cast<QComboBox*>(&field); choice && ChoiceKey(*choice, press)) return true;
    if (BeginsOrder(press)) {
        FocusCode(press.text());
        return true;
    }
    switch (press.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (&field != ButtonNewOrder) GoOn(field);
            return &field != ButtonNewOrder;
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (qobject_cast<QComboBox*>(&field)) return false;
            Step(field, press.key() == Qt::Key_Up ? -1 : 1);
            return true;
        default:
            return (&field == Price && PriceKey(press)) || (&field == Amount && AmountKey(press));
    }
}

bool TOrderPanel::CodeKey(const QKeyEvent& press) {
    if (press.key() == Qt::Key_Return || press.key() == Qt::Key_Enter) {
        isExpanded_ = ExpandCode();
        const TCodeTable& codes = desk_.Codes();
        const bool isUnknown = !GetCode().isEmpty() && !codes.Codes().empty() && !codes.Find(GetCode());
        if (isUnknown)  // not a question, which would take the keys of the whole order
            foundation::GetDialogs().Tell(QStringLiteral("代码不存在：") + GetCode(),
                                          foundation::EMessageKind::Passing);
        if (!isUnknown || !isExpanded_)
            GoOn(*CodeList);  // else the rest is typed behind the expanded shortcut
        return true;
    }
    QLineEdit& edit = *CodeList->lineEdit();
    if (std::exchange(isExpanded_, false) && BeginsOrder(press)) edit.selectAll();
    const int place = CodeList->findText(edit.text(), Qt::MatchFixedString);
    const bool isTyped = !edit.text().isEmpty() && edit.selectedText() != edit.text();
    const bool goesOn = isTyped && !press.text().isEmpty() &&
                        CodeList->findText(edit.text() + press.text(), Qt::MatchStartsWith) >= 0;
    // RB1 isn't while RB11 is being typed, nor is a code of which the user corrects a part.
    const bool isWhole = !isTyped || (place >= 0 && !goesOn && !edit.hasSelectedText());
    const bool isDown = press.key() == Qt::Key_Down, isUp = press.key() == Qt::Key_Up;
    if (!isWhole && !isDown && !isUp) return false;
    if (BeginsOrder(press)) edit.selectAll();  // a letter behind a complete code begins a new one
    // "1" and "3" move through the list like the arrow keys. In a code that is only partly typed, they are
    // ordinary digits, and the arrow keys complete it.
    if (isDown || isUp || BeginsOrder(press)) digitsStep_ = true;
    const QString digit = digitsStep_ ? press.text() : QString();
    const int step = isDown || digit == QStringLiteral("1") ? 1
                     : isUp || digit == QStringLiteral("3") ? -1
                                                            : 0;
    if (step == 0) return false;
    const int next = isWhole ? place + step : CodeList->findText(edit.text(), Qt::MatchStartsWith);
    if (!isWhole && next < 0) return true;
    if (next >= 0 && next < CodeList->count()) CodeList->setCurrentIndex(next);
    edit.selectAll();
    return true;
}

bool TOrderPanel::ChoiceKey(QComboBox& choice, const QKeyEvent& press) {
    const int now = choice.currentIndex(), count = choice.count();
    if (press.key() == Qt::Key_Left || press.key() == Qt::Key_Right) {
        // Left switches between the first two choices, Right goes through all of them. For the kind, no
        // choice counts as the first one.
        const int from = &choice == HD ? std::max(now, 0) : now;
        if (press.key() == Qt::Key_Right || from < 1)
            choice.setCurrentIndex((from + 1) % count);
        else if (from == 1)
            choice.setCurrentIndex(0);
        return true;
    }
    if (press.text().trimmed().isEmpty() || !press.text()[0].isPrint()) return false;
    // Each key makes a new choice. A combo box itself would join quick keys to one search text.
    const int item = choice.findText(press.text(), Qt::MatchStartsWith);
    if (item < 0 && BeginsOrder(press)) return false;
    choice.setCurrentIndex(item);  // an unknown key clears the choice of the previous order
    return true;
}

bool TOrderPanel::PriceKey(const QKeyEvent& press) {
    switch (press.key()) {
        case Qt::Key_Space:
            if (!press.isAutoRepeat()) ToggleFollowing();
            return true;
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            follower_.SetByUser();
            if (const TClientCode* code = desk_.Codes().Find(GetCode())) {
                const TPriceLimits limits = desk_.GetLimits(*code);
                controls::SetInputText(*Price,
                                       press.key() == Qt::Key_PageUp ? limits.UpText : limits.DownText);
            }
            FollowMarket();
            return true;
        default:
            return false;
    }
}

bool TOrderPanel::AmountKey(const QKeyEvent& press) {
    switch (press.key()) {
        case Qt::Key_Space:
            if (!press.isAutoRepeat()) AskMaxAmount();
            return true;
        case Qt::Key_Tab:  // back to the code; Enter would send the order
            if (chain_.indexOf(Amount) + 2 < chain_.size() || !CodeList->isEnabled()) return false;
            FocusCode();
            return true;
        default:
            return false;
    }
}

void TOrderPanel::ToggleFollowing() {
    if (MarketPrice().isEmpty()) {
        Q_EMIT Hinted(QStringLiteral("没有最新行情，正在查询"));
        desk_.QueryQuote(GetCode());
    }
    controls::SetInputText(*Price, follower_.Toggle(Price->text(), MarketPrice()));
    FollowMarket();
}

void TOrderPanel::GoOn(const QWidget& from) {
    qsizetype at = chain_.indexOf(const_cast<QWidget*>(&from)) + 1;
    while (!chain_[at]->isEnabled() && at + 1 < chain_.size())
        ++at;
    if (!chain_[at]->isEnabled())
        ShowProblem({QStringLiteral("请按“买入订货”等四个按钮之一下单")});
    else if (chain_[at] == ButtonNewOrder && (&from == Price || &from == Amount))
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
    ForgetAmount();
    if (code == nullptr) return Q_EMIT CodeChosen({});  // clears what is shown for the previous code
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
    if (GetCode().isEmpty()) return;
    follower_.Enter(desk_.Settings().AutoGetPrice);
    Q_EMIT Hinted(QStringLiteral("按空格键切换是否自动获取当前对应的买/卖价"));
    FollowMarket();
}

double TOrderPanel::GetPriceStep() const {
    const TClientQuote* quote = desk_.Quotes().Find(GetCode());
    const int decimals = quote ? quote->Decimals() : 0;
    const double step = quote && decimals == 0 ? 1 : ReadPriceStep(GetCode());
    return step > 0 ? step : foundation::PowerOf10(-decimals);
}

QString TOrderPanel::MarketPrice() const {
    return desk_.CounterPrice(GetCode(), SideOf(*BS));
}

void TOrderPanel::FollowMarket() {
    const QString price = follower_.Update(Price->text(), MarketPrice(), Price->hasFocus());
    if (price != Price->text()) controls::SetInputText(*Price, price);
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
        if (number == maxAmountsAsked_) ShowAmount(amount);  // otherwise the order has changed since
    });
}

void TOrderPanel::ForgetAmount() {
    ++maxAmountsAsked_;
    ShowAmount({});
}

void TOrderPanel::ShowAmount(const QString& text) {
    lbNum->setText(text.simplified());  // a second line would move the button below
    lbNum->setToolTip(text.isEmpty() ? text : Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
}

void TOrderPanel::SendAtOnce(EBuySell side, EOpenClose kind) {
    if (GetCode().isEmpty()) return ShowProblem({QStringLiteral("请选择合约代码")});
    {
        const QSignalBlocker quietSide(BS), quietKind(HD);
        BS->setCurrentIndex(BS->findData(int(side)));
        HD->setCurrentIndex(HD->findData(int(kind)));
    }
    ShowChoices();
    ForgetAmount();  // of the side that was chosen before
    follower_.SetByUser();
    Price->setText(MarketPrice());
    if (!Price->text().isEmpty() || !desk_.Codes().Find(GetCode())) return SendOrder();
    desk_.QueryQuote(GetCode());
    ShowProblem({QStringLiteral("没有最新行情")});
}

void TOrderPanel::DropOldPrice() {
    outside_.clear();
    if (foundation::BeijingNow() > pricedAt_ + FreshPrice)
        controls::SetInputText(*Price, QStringLiteral("0"));
}

void TOrderPanel::SendOrder() {
    // After a computer has slept through the night, `DayBegun` may take a minute.
    if (foundation::Sec1900DayStart(pricedAt_) != foundation::Sec1900DayStart(foundation::BeijingNow()))
        DropOldPrice();
    digitsStep_ = true;
    TOrderDraft order = GetOrder();
    order.AnyPrice = use_ && Describe(order) == outside_;
    const auto problem = use_ ? use_->Take(order) : desk_.Submit(order, {});
    if (problem) return ShowProblem(*problem);
    outside_.clear();
    if (use_) Q_EMIT desk_.Answered({});  // clears the reason why the previous order wasn't taken
    if (kind_ == EKind::ClosePosition)
        Q_EMIT Finished();
    else
        FocusCode();  // the user may type the next order before the answer
}

void TOrderPanel::TypeAnew() {
    if (focusWidget()) dialogs::FocusAndSelect(*focusWidget());
}

void TOrderPanel::ShowProblem(const TOrderProblem& problem) {
    // In a note, as the user would close a box unread when he types on.
    if (!problem.Text.isEmpty()) {
        const QString order = Describe(GetOrder());
        QString text =
            (use_ ? QStringLiteral("委托没有保存：%1\n%2") : QStringLiteral("委托没有发出：%1\n%2"))
                .arg(problem.Text, order);
        Q_EMIT desk_.Answered(text);
        if (use_ && problem.Kind == TOrderProblem::EKind::OutsideLimits) {
            outside_ = order;
            text += QStringLiteral("\n要强制下单，请再按一次“%1”").arg(use_->Caption);
        }
        foundation::GetDialogs().Tell(text);  // not urgent: a corrected mistake needn't be closed
    }
    const bool isClosing = kind_ == EKind::ClosePosition;
    switch (problem.Kind) {
        case TOrderProblem::EKind::Hopeless:
            return Q_EMIT Finished();
        case TOrderProblem::EKind::Declined:
            return isClosing ? Q_EMIT Finished() : TypeAnew();
        case TOrderProblem::EKind::Mistaken:
        case TOrderProblem::EKind::OutsideLimits:
            digitsStep_ = false;
            [[fallthrough]];
        case TOrderProblem::EKind::TooEarly:
            // The user may already be typing the next order, whose digits must not change this one.
            return isClosing ? ButtonNewOrder->setFocus() : FocusCode();
    }
}

}  // namespace tradeprog
