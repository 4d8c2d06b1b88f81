#include "editors/TradeModelEditor.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "editors/FormulaPicker.h"
#include "editors/FunctionLibrary.h"
#include "formula/IndicatorEntry.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "foundation/ZBManager.h"
#include "pages/CodePicker.h"

namespace editors {

namespace theme = controls::theme;

namespace {

const QString Placeholder = QStringLiteral("请编辑条件公式...");

QPushButton* MakeButton(const QString& caption) {
    auto* button = new QPushButton(caption);
    button->setAutoDefault(false);
    button->setMinimumHeight(theme::ButtonHeight);
    return button;
}

QComboBox* MakeChoice(const QString& first, const QString& second) {
    auto* box = new QComboBox;
    box->addItems({first, second});
    box->setCurrentIndex(-1);
    return box;
}

QString DigitOf(const QComboBox& box) {
    return box.currentIndex() < 0 ? QString() : QString::number(box.currentIndex());
}

void Choose(QComboBox& box, const QString& digit) {
    bool isDigit = false;
    const int item = digit.toInt(&isDigit);
    box.setCurrentIndex(isDigit && item < box.count() ? item : -1);
}

}  // namespace

TKTradeWin::TKTradeWin(datacenter::TMarketServices& services, QWidget* parent)
    : TFormVSkin(parent),
      services_(services),
      Edit1(new QLineEdit),
      Edit2(new controls::TNumberLine),
      Edit3(new controls::TNumberLine),
      Label4(new QLabel),
      Label9(new QLabel),
      ListBox1(new QListWidget),
      conditions_(new TCodeEditor),
      ComboBox1(MakeChoice(QStringLiteral("买"), QStringLiteral("卖"))),
      ComboBox2(MakeChoice(QStringLiteral("开"), QStringLiteral("平"))),
      ComboBox3(MakeChoice(QStringLiteral("投机"), QStringLiteral("套保"))) {
    setWindowTitle(QStringLiteral("交易"));
    btnMin->hide();
    auto* head = new QHBoxLayout;
    head->setSpacing(theme::Spacing);
    auto* refer = MakeButton(QStringLiteral("引用指标"));
    connect(refer, &QPushButton::clicked, this, &TKTradeWin::ReferToIndicator);
    head->addWidget(new QLabel(QStringLiteral("模型名称：")));
    head->addWidget(Edit1, 1);
    head->addWidget(refer);
    head->addWidget(Label4, 1);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addStretch();
    const auto add = [&](const char16_t* caption, auto click) {
        QPushButton* const button = MakeButton(QString::fromUtf16(caption));
        connect(button, &QPushButton::clicked, this, click);
        buttons->addWidget(button);
    };
    add(u"添加并启用模型", [this] { Accept(true); });
    add(u"添加", [this] { Accept(false); });
    add(u"取消", [this] { reject(); });

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addLayout(head);
    column->addWidget(MakeConditions(), 1);
    column->addLayout(MakeOrder());
    column->addLayout(buttons);
    resize(820, 520);
    Reset();
}

QWidget* TKTradeWin::MakeConditions() {
    SetFormulaWords(*conditions_, LoadFunctions());
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, const QWidget* now) {
        if (now && (now == conditions_ || conditions_->isAncestorOf(now))) ClearPlaceholder();
    });
    connect(ListBox1, &QListWidget::itemActivated, this,
            [this](const QListWidgetItem* item) { Append(item->text()); });

    auto* part = new QWidget;
    auto* row = new QHBoxLayout(part);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(theme::Spacing);
    auto* references = new QVBoxLayout;
    references->addWidget(new QLabel(QStringLiteral("参数列表：")));
    references->addWidget(ListBox1, 1);
    ListBox1->setFixedWidth(150);
    row->addLayout(references);

    auto* right = new QVBoxLayout;
    auto* operators = new QHBoxLayout;
    constexpr std::pair<char16_t, char16_t> signs[]{{u'+', u'+'}, {u'-', u'-'}, {u'x', u'*'}, {u'÷', u'/'},
                                                    {u'>', u'>'}, {u'<', u'<'}, {u'=', u'='}};
    for (const auto& [caption, sign] : signs) {
        auto* button = MakeButton(QString(QChar(caption)));
        button->setFixedWidth(32);
        connect(button, &QPushButton::clicked, this, [this, sign] { Append(QString(QChar(sign))); });
        operators->addWidget(button);
    }
    operators->addStretch();
    auto* hint = new QLabel(QStringLiteral(
        "每行一个条件，全部成立才算满足。用 and、or 连接时，每个比较都要加括号：(close>13) or (open>100)"));
    hint->setWordWrap(true);
    right->addLayout(operators);
    right->addWidget(conditions_, 1);
    right->addWidget(hint);
    row->addLayout(right, 1);
    return part;
}

QLayout* TKTradeWin::MakeOrder() {
    auto* row = new QHBoxLayout;
    row->setSpacing(theme::Spacing);
    auto* contract = MakeButton(QStringLiteral("合约..."));
    connect(contract, &QPushButton::clicked, this, &TKTradeWin::ChooseContract);
    row->addWidget(contract);
    row->addWidget(Label9, 1);
    const std::pair<const char16_t*, QWidget*> fields[]{{u"买卖：", ComboBox1},
                                                        {u"开平：", ComboBox2},
                                                        {u"方式：", ComboBox3},
                                                        {u"手数：", Edit2},
                                                        {u"止损：", Edit3}};
    for (const auto& [caption, field] : fields) {
        row->addWidget(new QLabel(QString::fromUtf16(caption)));
        row->addWidget(field);
    }
    Edit2->setFixedWidth(60);
    Edit3->setFixedWidth(80);
    return row;
}

void TKTradeWin::Reset() {
    model_ = {};
    conditions_->SetText(Placeholder);
    isPlaceholder_ = true;
    Label9->clear();
    ShowReferences();
    Edit1->setFocus();
    shown_ = Edited();
}

void TKTradeWin::LoadModel(const TTradeModel& model) {
    model_ = model;
    isPlaceholder_ = false;
    conditions_->SetText(model.Conditions.join(u'\n'));
    conditions_->MoveCaretToEnd();
    Edit1->setText(model.Name);
    Choose(*ComboBox1, model.BS);
    Choose(*ComboBox2, model.KP);
    Choose(*ComboBox3, model.HD);
    Edit2->setText(QString::number(model.Amount));
    Edit3->setText(QString::number(model.StopPrice, 'g', 15));
    Label9->setText(model.Contract.Code);
    ShowReferences();
    shown_ = Edited();
}

void TKTradeWin::ShowReferences() {
    Label4->setText(model_.Reference.isEmpty() ? QStringLiteral("无") : model_.Reference);
    ListBox1->clear();
    ListBox1->addItems(QStringLiteral("open,high,low,close").split(u','));
    ListBox1->addItems(ExtractOutputNames(model_.ReferenceFormula));
}

void TKTradeWin::ClearPlaceholder() {
    if (std::exchange(isPlaceholder_, false)) conditions_->SetText({});
}

void TKTradeWin::Append(const QString& text) {
    ClearPlaceholder();
    conditions_->InsertText(text + u' ');
}

void TKTradeWin::ReferToIndicator() {
    foundation::TZBManager& catalogue = foundation::KLineIndicators();
    QString text;
    if (!InsertFormula(catalogue.GetRoot(), text, this)) return;
    const QString name = text.section(u';', 0, 0);
    const QDomElement entry = catalogue.FindByName(name);
    const auto indicator = entry.isNull() ? formula::TIndicator() : formula::ReadIndicator(entry);
    if (!formula::SeriesParams(indicator).isEmpty())
        return foundation::GetDialogs().ShowMessage(
            QStringLiteral("指标 %1 使用其它合约的数据，交易模型不能引用它。").arg(name));
    model_.Reference = name;
    model_.ReferenceFormula = text.section(u'\n', 1);
    model_.Params = formula::NumberParams(indicator);
    ShowReferences();
}

void TKTradeWin::ChooseContract() {
    const datacenter::TQuoteCode code = pages::SelectQuoteCode(services_, this);
    if (code.IsEmpty()) return;
    model_.Contract = code;
    Label9->setText(services_.Codes.GetCodeName(code));
}

void TKTradeWin::reject() {
    if (Edited() == shown_ ||
        foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("模型已经修改，是否放弃修改？")))
        TFormVSkin::reject();
}

TTradeModel TKTradeWin::Edited() const {
    TTradeModel model = model_;
    model.Name = Edit1->text().trimmed();
    const QString conditions = isPlaceholder_ ? QString() : conditions_->GetText().remove(u'\r');
    model.Conditions = conditions.split(u'\n');
    model.BS = DigitOf(*ComboBox1);
    model.KP = DigitOf(*ComboBox2);
    model.HD = DigitOf(*ComboBox3);
    model.Amount = Edit2->text().trimmed().toInt();
    const QString stop = Edit3->text().trimmed();
    bool isNumber = true;
    model.StopPrice = stop.isEmpty() ? 0 : stop.toDouble(&isNumber);
    if (!isNumber) model.StopPrice = std::numeric_limits<double>::quiet_NaN();
    return model;
}

void TKTradeWin::Accept(bool enable) {
    const auto refuse = [](const QString& text) {
        foundation::GetDialogs().ShowMessage(text, foundation::K("StrConst840"));
    };
    TTradeModel model = Edited();
    model.IsEnabled = enable;
    if (const QString gap = model.GetMissingInput(); !gap.isEmpty()) return refuse(gap);
    if (!std::isfinite(model.StopPrice)) return refuse(QStringLiteral("止损价不是数字"));
    if (const std::optional<TModelError> error = CheckFormula(model)) {
        refuse(error->Text);
        return conditions_->ShowError(error->Line, error->Column);
    }
    model_ = std::move(model);
    accept();
}

}  // namespace editors
