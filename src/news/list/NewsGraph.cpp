#include "news/list/NewsGraph.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QFile>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

#include "controls/Colors.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/TextTables.h"
#include "news/convert/Big5.h"
#include "news/item/NewsReader.h"
#include "news/list/NewsCategories.h"
#include "news/list/NewsPart.h"
#include "news/list/NewsTable.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace news {
namespace {

constexpr int CategoryBarHeight = 26, PageBarHeight = 36, ButtonWidth = 73, PartWidth = 84;
const QString ColorFile = QStringLiteral("NewsColor.xml");

QString Text(const char* name, const QString& builtIn) {
    return foundation::GetLanguageText(QStringLiteral("LName_TNewsGraph_") + QString::fromLatin1(name),
                                       builtIn);
}

/// The id of a category's button. Not the category itself, as `AllNews` is -1, which `QButtonGroup` replaces.
int ButtonId(int category) {
    return category + 1;
}

QPushButton* MakeCategoryButton(const TNewsCategory& category, QButtonGroup& group, int width) {
    auto* button = new QPushButton(Text(category.Key, category.Caption));
    button->setCheckable(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setMinimumWidth(width);
    group.addButton(button, ButtonId(category.Code));
    return button;
}

/// The layout of a bar that doesn't limit how narrow the page can be. What doesn't fit is cut off at the
/// right.
QHBoxLayout* BarLayout(QWidget& bar, int height) {
    bar.setFixedHeight(height);
    bar.setMinimumWidth(0);
    auto* layout = new QHBoxLayout(&bar);
    layout->setContentsMargins(4, 1, 4, 1);
    layout->setSpacing(2);
    layout->setSizeConstraint(QLayout::SetNoConstraint);
    return layout;
}

}  // namespace

TNewsGraph_new::TNewsGraph_new(datacenter::TMarketServices& services, QWidget* parent)
    : QWidget(parent),
      source_(services),
      categories_(new QButtonGroup(this)),
      parts_(new QButtonGroup(this)),
      failure_(new QLabel) {
    table_ = new TNewsTable;
    failure_->setAlignment(Qt::AlignCenter);
    failure_->setStyleSheet(QStringLiteral("color:%1").arg(controls::theme::ErrorText.name()));
    failure_->setMinimumWidth(0);
    failure_->hide();
    auto* lower = new QHBoxLayout;
    lower->setSpacing(0);
    lower->addWidget(BuildPartColumn());
    lower->addWidget(table_, 1);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(BuildCategoryBar());
    layout->addWidget(BuildPageBar());
    layout->addWidget(failure_);
    layout->addLayout(lower, 1);
    setMinimumSize(0, 0);

    ApplyNewsColors(platform::AppPath(ColorFile), false);
    connect(table_, &TNewsTable::Opened, this, [this](const QString& key) {
        TNewsReader* reader = GetNewsReader();
        if (reader == nullptr) return;
        reader->SetColors(table_->GetInk(), table_->GetGround());
        reader->Open(key, shown_.Category);
    });
    connect(&source_, &TNewsSource::Arrived, this, &TNewsGraph_new::TakeTitles);
    connect(&source_, &TNewsSource::Failed, this, &TNewsGraph_new::TakeFailure);
}

QWidget* TNewsGraph_new::BuildCategoryBar() {
    auto* bar = new QWidget;
    QHBoxLayout* layout = BarLayout(*bar, CategoryBarHeight);
    TitleMini = new QPushButton;
    TitleMini->setFlat(true);
    TitleMini->hide();
    layout->addWidget(TitleMini);
    for (const TNewsCategory& category : NewsCategories())
        layout->addWidget(MakeCategoryButton(category, *categories_, ButtonWidth));
    layout->addStretch();
    categories_->button(ButtonId(AllNews))->setChecked(true);
    connect(categories_, &QButtonGroup::idClicked, this, [this](int id) {
        int category = id - ButtonId(0);
        // In mini mode 专用网站 is the only button. Pressed again, it leads back to the page's usual list.
        if (miniMode_ && httpMode_ && category == OwnSite && wish_.Category == OwnSite) {
            category = AllNews;
            categories_->button(ButtonId(AllNews))->setChecked(true);
        }
        ShowParts(category);
        if (QAbstractButton* all = parts_->button(id)) all->setChecked(true);
        ChooseCategory(category);
    });
    connect(TitleMini, &QPushButton::clicked, this, [this] {
        const QString title =
            QInputDialog::getText(this, QStringLiteral("修改标题"), QStringLiteral("请输入新标题:"),
                                  QLineEdit::Normal, TitleMini->text());
        if (!title.trimmed().isEmpty()) TitleMini->setText(title);
    });
    return bar;
}

QWidget* TNewsGraph_new::BuildPageBar() {
    auto* bar = new QWidget;
    QHBoxLayout* layout = BarLayout(*bar, PageBarHeight);
    const struct {
        const char* Name;
        QString Caption;
        EStep Step;
    } steps[] = {{"btnFirst", QStringLiteral("首页"), First},
                 {"btnPrev", QStringLiteral("上一页"), Previous},
                 {"btnNext", QStringLiteral("下一页"), Next},
                 {"btnLast", QStringLiteral("末页"), Last}};
    for (const auto& step : steps) {
        auto* button = new QPushButton(Text(step.Name, step.Caption));
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QPushButton::clicked, this, [this, step = step.Step] { TurnPage(step); });
        layout->addWidget(button);
    }
    lbPage = new QLabel(QStringLiteral("页面信息"));
    lbPage->setObjectName(QStringLiteral("lbPage"));
    lbPage->setMinimumWidth(60);
    lbPage->setAlignment(Qt::AlignCenter);
    auto* label = new QLabel(Text("lbKey", QStringLiteral("关键词:")));
    FedtKey = new QLineEdit;
    FedtKey->setFixedWidth(140);
    auto* query = new QPushButton(Text("btnQueryKey", QStringLiteral("确定")));
    query->setFocusPolicy(Qt::NoFocus);  // the user may go on typing keywords
    for (QWidget* widget : std::initializer_list<QWidget*>{lbPage, label, FedtKey, query})
        layout->addWidget(widget);
    layout->addStretch();
    search_ = {label, FedtKey, query};
    connect(query, &QPushButton::clicked, this, &TNewsGraph_new::QueryKeyword);
    connect(FedtKey, &QLineEdit::returnPressed, this, &TNewsGraph_new::QueryKeyword);
    return bar;
}

QWidget* TNewsGraph_new::BuildPartColumn() {
    partColumn_ = new QStackedWidget;
    partColumn_->setFixedWidth(PartWidth);
    for (const TNewsCategory& category : NewsCategories()) {
        auto* panel = new QWidget;
        auto* layout = new QVBoxLayout(panel);
        layout->setContentsMargins(4, 4, 4, 4);
        layout->setSpacing(2);
        layout->setSizeConstraint(QLayout::SetNoConstraint);
        for (const TNewsCategory& part : category.Parts)
            layout->addWidget(MakeCategoryButton(part, *parts_, 0));
        layout->addStretch();
        partColumn_->addWidget(panel);
    }
    partColumn_->hide();
    connect(parts_, &QButtonGroup::idClicked, this, [this](int id) { ChooseCategory(id - ButtonId(0)); });
    return partColumn_;
}

void TNewsGraph_new::ChooseCategory(int category) {
    FedtKey->clear();  // the list is no longer a search result
    Request({.Category = category});
}

void TNewsGraph_new::ShowParts(int category) {
    for (int at = 0; at < NewsCategories().size(); ++at)
        if (NewsCategories()[at].Code == category) partColumn_->setCurrentIndex(at);
    partColumn_->setVisible(!miniMode_ && partColumn_->currentWidget()->layout()->count() > 1);
}

void TNewsGraph_new::SetCode(const datacenter::TQuoteCode& code) {
    isForCode_ = code != std::exchange(code_, code);
}

void TNewsGraph_new::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    wasAway_ = true;
}

void TNewsGraph_new::Reload() {
    const bool isForCode = std::exchange(isForCode_, false) && !std::exchange(wasAway_, false);
    if (source_.IsBusy() || (isForCode && !table_->GetRows().empty())) return;
    if (!httpMode_) wish_.Category = OwnSite;
    Request({.Category = wish_.Category, .Keyword = wish_.Keyword});
    ShowForMode();
}

void TNewsGraph_new::TurnPage(EStep step) {
    if (total_ < 0) return;
    const int last = PageCount() - 1, page = wish_.Page;
    const int target = step == First ? 0 : step == Last ? last : page + (step == Next ? 1 : -1);
    if (target < 0 || target > last) return;
    TNewsWish wish = wish_;
    wish.Page = target;
    wish.Total = total_;
    Request(wish);
}

bool TNewsGraph_new::IsTraditional() {
    return GetMainForm() && GetMainForm()->GetNewsBig5();
}

void TNewsGraph_new::QueryKeyword() {
    QString keyword = FedtKey->text().trimmed();
    FedtKey->selectAll();
    if (keyword.isEmpty()) {
        foundation::GetDialogs().ShowMessage(QStringLiteral("关键字不能为空"));
        return;
    }
    if (IsTraditional()) keyword = ToSimplified(keyword);  // as the servers have the titles
    // Servers search all categories, except that the user's own server only has its own news.
    const int category = wish_.Category == OwnSite ? OwnSite : AllNews;
    categories_->button(ButtonId(category))->setChecked(true);
    ShowParts(category);
    Request({.Category = category, .Keyword = keyword});
}

void TNewsGraph_new::Request(const TNewsWish& wish, ELoad load) {
    wish_ = wish;
    if (miniMode_) wish_.ServiceType = miniType_;
    failure_->hide();
    if (!IsShownList()) ClearTitles();
    if (load == ELoad::Told) table_->ShowLine(QStringLiteral("正在载入资讯..."));
    source_.Request(wish_);
}

bool TNewsGraph_new::IsShownList() const {
    return wish_.Category == shown_.Category && wish_.Keyword == shown_.Keyword;
}

void TNewsGraph_new::ClearTitles() {
    total_ = -1;
    table_->SetRows({});
}

void TNewsGraph_new::TakeFailure(const QString& reason) {
    if (IsShownList() && !table_->GetRows().empty()) {
        wish_ = shown_;  // back to the page on the screen, so that 下一页 requests the missing one again
        table_->ShowLine({});
        failure_->setText(reason);
        failure_->show();
        return;
    }
    ClearTitles();
    table_->ShowLine(reason);
}

void TNewsGraph_new::TakeTitles(const TNewsWish& wish, const TNewsTitles& titles) {
    const bool isSameList =
        wish.Category == shown_.Category && wish.Keyword == shown_.Keyword && wish.Page == shown_.Page;
    wish_ = shown_ = wish;
    failure_->hide();
    total_ = titles.Total;
    lbPage->setText(QStringLiteral("%1/%2").arg(wish.Page + 1).arg(PageCount()));
    std::vector<TNewsRow> rows = titles.Rows;
    if (IsTraditional())
        for (TNewsRow& row : rows)
            row.Title = ToTraditional(row.Title);
    table_->SetRows(rows, isSameList ? TNewsTable::EStart::Same : TNewsTable::EStart::Top);
    table_->ShowLine(rows.empty() ? QStringLiteral("没有资讯。") : QString());
}

qintptr TNewsGraph_new::Notify(QObject*, int code, quintptr data, quintptr param) {
    if (code == pages::NC_HISDATA && pages::NC_HISDATA.Data(data) == datacenter::EPeriodKind::News)
        source_.TakeNewsChannel(*pages::NC_HISDATA.Param(param));
    // Only the first page is updated, as the user may be reading an older one.
    if (code == NC_NEW_TITLES && isVisible() && wish_.Page == 0 && !source_.IsBusy())
        Request(wish_, ELoad::Quiet);
    return 0;
}

void TNewsGraph_new::ApplyNewsColors(const QString& path, bool keep) {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    const QDomElement colors = file.Document.documentElement().firstChildElement(QStringLiteral("NewsColor"));
    if (colors.isNull()) return;  // keeps the present colours
    const auto color = [&colors](const char* name, const QColor& present) {
        return controls::ColorFromText(colors.attribute(QString::fromLatin1(name)), present);
    };
    table_->SetColors(color("GridFontColor", table_->GetInk()), color("BkColor", table_->GetGround()));
    QString error;
    if (keep && !platform::SaveXmlFile(platform::AppPath(ColorFile), file.Document, &error))
        foundation::ReportUnsaved(error);
}

void TNewsGraph_new::SetStyle(const QString& style) {
    QString path = foundation::GetPageCssPath(style, ColorFile);
    if (!QFile::exists(path)) path = foundation::GetPageCssPath(QStringLiteral("default"), ColorFile);
    const bool found = QFile::exists(path);
    ApplyNewsColors(found ? path : platform::AppPath(ColorFile), found);
}

void TNewsGraph_new::ShowForMode() {
    const bool all = !miniMode_ && httpMode_;
    for (QAbstractButton* button : categories_->buttons())
        button->setVisible(categories_->id(button) == ButtonId(OwnSite) ? !httpMode_ || source_.IsOwnSiteOn()
                                                                        : all);
    for (QWidget* widget : search_)
        widget->setVisible(all);
    TitleMini->setVisible(miniMode_);
    if (!all) partColumn_->hide();
}

void TNewsGraph_new::LoadSettings(QDomElement node) {
    if (node.isNull()) return;
    miniMode_ = platform::XmlBool(node, QStringLiteral("IsMiniMode"));
    miniType_ = node.attribute(QStringLiteral("MiniMode_NewsType"), miniType_);
    httpMode_ = platform::XmlBool(node, QStringLiteral("HttpMode_News"), httpMode_);
    TitleMini->setText(node.attribute(QStringLiteral("Title"), TitleMini->text()));
    ShowForMode();
}

void TNewsGraph_new::SaveSettings(QDomElement node) {
    if (node.isNull() || !miniMode_) return;
    node.setAttribute(QStringLiteral("IsMiniMode"), platform::XmlBoolText(true));
    node.setAttribute(QStringLiteral("Title"), TitleMini->text());
    node.setAttribute(QStringLiteral("MiniMode_NewsType"), miniType_);
}

}  // namespace news
