#include "details/DealListPopup.h"

#include <QFileInfo>
#include <QKeyEvent>
#include <QToolButton>
#include <QWindow>

#include "details/DetailTexts.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"

namespace details {

namespace {

constexpr int PageSize = 400;
constexpr int ButtonSize = 22;
constexpr int StepInterval = 150;  // while a button is held

/// A button with a picture from the folder Image, or with `sign` if there is none.
QToolButton* MakeButton(QWidget* parent, const char* picture, const QString& sign) {
    auto* button = new QToolButton(parent);
    button->setFixedSize(ButtonSize, ButtonSize);
    button->setFocusPolicy(Qt::NoFocus);
    button->setAutoRaise(true);
    const QString file = platform::AppPath(QStringLiteral("Image/%1.png").arg(QLatin1String(picture)));
    if (QFileInfo::exists(file))
        button->setIcon(QIcon(file));
    else
        button->setText(sign);
    return button;
}

}  // namespace

TDetailAcceptListGraph::TDetailAcceptListGraph(datacenter::TMarketServices& services,
                                               const pages::TDealTexts& texts, QWidget* owner)
    : QWidget(owner, Qt::Tool | Qt::FramelessWindowHint),
      services_(services),
      feed_(services, PageSize, this),
      rows_(feed_.Deals(), texts),
      table_(new TBlockTable(this)) {
    setWindowTitle(Text("detailList"));
    feed_.SetMorningOnly(true);
    table_->SetRows(&rows_);
    table_->SetFontFamily(Text("ST"));
    table_->LoadOlder = [this] { return feed_.LoadOlder(); };
    table_->IsLoading = [this] { return !feed_.IsLoaded(); };
    table_->installEventFilter(this);
    setFocusProxy(table_);
    connect(&feed_, &feeds::TDealFeed::Loaded, table_, &TBlockTable::ShowNewest);
    connect(&feed_, &feeds::TDealFeed::OlderLoaded, table_, &TBlockTable::RowsInserted);
    connect(&feed_, &feeds::TDealFeed::Traded, table_, &TBlockTable::RowsAppended);
    connect(table_, &TBlockTable::RightClicked, this, [this] {
        if (!choosesForm_) return;
        form_ = NextForm(form_);
        ChooseColumns();
    });

    const auto add = [this](const char* picture, const QString& sign, auto&& click) {
        QToolButton* button = MakeButton(this, picture, sign);
        connect(button, &QToolButton::clicked, this, click);
        buttons_.append(button);
        return button;
    };
    for (const bool up : {true, false}) {
        QToolButton* button = add(up ? "up1" : "down1", QString(up ? u'▲' : u'▼'),
                                  [this, up] { table_->MoveBy(up ? Qt::Key_Up : Qt::Key_Down); });
        button->setAutoRepeat(true);
        button->setAutoRepeatDelay(2 * StepInterval);
        button->setAutoRepeatInterval(StepInterval);
    }
    add("close1", QStringLiteral("×"), [this] { hide(); });
}

void TDetailAcceptListGraph::SetLook(const TDealLook& look) {
    table_->SetLook(look);
}

void TDetailAcceptListGraph::ShowCode(const datacenter::TQuoteCode& code, EDealForm form, bool choosesForm,
                                      QStringList headings) {
    form_ = form;
    choosesForm_ = choosesForm;
    headings_ = std::move(headings);
    if (!isVisible()) feed_.Clear();  // trades since it was closed are missing
    feed_.Load(code);
    ChooseColumns();
    table_->SetTitle(foundation::FormatText(Text("dealmx"), {services_.Codes.GetCodeName(code), code.Code}),
                     true);
    table_->SetValid(services_.Codes.IsValidCode(code));
    table_->ShowNewest();
}

void TDetailAcceptListGraph::ChooseColumns() {
    const struct {
        int Field, Width;
        TTableColumn::EAlign Align;
    } designs[] = {
        {pages::DealTime, 60, TTableColumn::Centre},   {pages::DealPrice, 65, TTableColumn::Centre},
        {pages::DealVolume, 40, TTableColumn::Right},  {pages::DealArrow, 18, TTableColumn::Left},
        {pages::DealOpening, 40, TTableColumn::Right}, {pages::DealClosing, 40, TTableColumn::Right},
        {pages::DealNature, 80, TTableColumn::Right}};
    TTableColumns columns;
    int offset = 0;
    for (const int index : FormColumns(form_)) {
        TTableColumn column;
        column.Field = designs[index].Field;
        column.Width = designs[index].Width;
        column.Align = designs[index].Align;
        column.Offset = offset;
        column.Heading = headings_.value(index);
        offset += column.Width;
        columns.push_back(column);
    }
    table_->SetColumns(columns);
}

void TDetailAcceptListGraph::resizeEvent(QResizeEvent*) {
    table_->setGeometry(rect());
    int left = width();
    for (auto button = buttons_.rbegin(); button != buttons_.rend(); ++button) {
        left -= ButtonSize + 2;
        (*button)->move(left, 1);
        (*button)->raise();
    }
}

void TDetailAcceptListGraph::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape)
        hide();
    else
        QWidget::keyPressEvent(event);
}

bool TDetailAcceptListGraph::eventFilter(QObject* watched, QEvent* event) {
    // Dragging the title line moves the window.
    if (event->type() == QEvent::MouseButtonPress) {
        const auto* press = static_cast<QMouseEvent*>(event);
        if (press->button() == Qt::LeftButton && press->position().y() < ButtonSize && windowHandle())
            windowHandle()->startSystemMove();
    }
    return QWidget::eventFilter(watched, event);
}

}  // namespace details
