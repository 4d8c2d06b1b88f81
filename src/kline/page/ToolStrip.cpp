#include "kline/page/ToolStrip.h"

#include <QMenu>

#include "controls/chart/XBitbtn.h"
#include "foundation/TextTables.h"
#include "kline/page/ChartCommands.h"
#include "kline/page/ChartMenus.h"
#include "kline/page/ChartPanel.h"
#include "pages/ChartPeriods.h"

namespace kline {

using foundation::K;

TToolStrip::TToolStrip(TChartPanel& page) : page_(page) {
    AddGap();
    QToolButton* compare = AddButton(K("StrConst66"), 76);
    connect(compare, &QToolButton::clicked, &page, [&page] { RunCommand(page, CompareCommand); });
    layouts_ = AddButton(K("StrConst65"), 80);
    auto* menu = new QMenu(layouts_);
    connect(menu, &QMenu::aboutToShow, &page, [&page, menu] {
        menu->clear();
        FillLayoutMenu(*menu, page);
    });
    layouts_->setMenu(menu);
    layouts_->setPopupMode(QToolButton::InstantPopup);
    AddGap();

    const std::pair<int, QString> periods[] = {
        {3, K("StrConst437")},        {2, K("StrConst436")},       {1, K("StrConst432")},
        {124, QStringLiteral("120")}, {112, QStringLiteral("60")}, {106, QStringLiteral("30")},
        {103, QStringLiteral("15")},  {102, QStringLiteral("10")}, {101, QStringLiteral("5")},
        {303, QStringLiteral("3")},   {301, QStringLiteral("1")}};
    for (const auto& [tag, caption] : periods) {
        QToolButton* button = AddButton(caption, caption.size() > 2 ? 30 : 24);
        button->setCheckable(true);
        connect(button, &QToolButton::clicked, &page, [&page, period = pages::FindPeriodByMenuTag(tag)] {
            page.SetPeriod(period->Kind, period->Multiplier);
            page.Load();
        });
        periods_.push_back({button, tag});
    }
    Update();
}

TToolStrip::~TToolStrip() {
    for (const QPointer<QWidget>& control : controls_)
        delete control;
}

QList<QWidget*> TToolStrip::Controls() const {
    return {controls_.begin(), controls_.end()};
}

void TToolStrip::AddGap() {
    auto* gap = new QWidget;
    gap->setFixedWidth(3);
    controls_.append(gap);
}

QToolButton* TToolStrip::AddButton(const QString& caption, int width) {
    auto* button = new controls::TXBitbtn;
    button->setText(caption);
    button->setFixedSize(width, 21);
    button->setFocusPolicy(Qt::NoFocus);
    controls_.append(button);
    return button;
}

void TToolStrip::Update() {
    const pages::TPeriod* period = pages::FindPeriod(page_.State().Kind, page_.State().Multiplier);
    for (const TPeriodButton& entry : periods_)
        if (entry.Button) entry.Button->setChecked(period && period->MenuTag == entry.MenuTag);
    if (layouts_ && !page_.State().LayoutName.isEmpty()) layouts_->setText(page_.State().LayoutName);
}

}  // namespace kline
