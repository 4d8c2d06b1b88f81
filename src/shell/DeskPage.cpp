#include "shell/DeskPage.h"

#include <QHBoxLayout>
#include <QPainter>
#include <QSplitter>
#include <QStackedLayout>
#include <QStackedWidget>

#include <algorithm>
#include <numeric>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "shell/Guard.h"

namespace shell {
namespace {

constexpr int TitleHeight = 26;
constexpr int SizeUnits = 100;  // splitter size that stands for one percent

QVBoxLayout* FillingLayout(QWidget* parent) {
    auto* layout = new QVBoxLayout(parent);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    return layout;
}

/// A cell of a page, with its components.
class TDeskCell : public QWidget {
public:
    explicit TDeskCell(QWidget* parent) : QWidget(parent) { FillingLayout(this); }

    std::vector<TPageSlot*> Slots;

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), controls::theme::Window);
        if (!Slots.empty()) return;
        painter.setPen(controls::theme::DimText);
        painter.drawText(rect(), Qt::AlignCenter, QStringLiteral("空白单元"));
    }
};

}  // namespace

TDeskPage::TDeskPage(const QString& name, TPageLoader& loader)
    : TTabControlExSheet(foundation::GetLanguageText(QStringLiteral("LPageName_") + name, name)),
      name_(name),
      loader_(loader),
      toolStrip_(new QStackedWidget(this)),
      area_(new QStackedLayout),
      fullSize_(new QWidget(this)) {
    setFocusPolicy(Qt::NoFocus);
    toolStrip_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    toolStrip_->addWidget(noTools_ = new QWidget);
    toolStrip_->hide();
    FillingLayout(fullSize_);
    area_->addWidget(fullSize_);

    QVBoxLayout* layout = FillingLayout(this);
    layout->addWidget(toolStrip_);
    layout->addLayout(area_, 1);
}

void TDeskPage::Open(const TPagePlace& place, QSet<QString>& filesInUse) {
    open_ = true;
    QString error;
    damaged_ = !LoadPageLayout(TDeskFolders::PagePath(place.Desk, name_), layout_, &error);
    if (damaged_) foundation::GetDialogs().ShowMessage(error);
    panels_ = BuildPanel(layout_, place, filesInUse);
    area_->addWidget(panels_);
    area_->setCurrentWidget(panels_);
    const auto first =
        std::find_if(slots_.begin(), slots_.end(), [](const auto& slot) { return slot->Component; });
    if (first != slots_.end()) active_ = first->get();
}

QWidget* TDeskPage::BuildPanel(const TPanelLayout& panel, const TPagePlace& place,
                               QSet<QString>& filesInUse) {
    if (panel.Split == ESplit::None) return BuildCell(panel, place, filesInUse);

    auto* splitter = new QSplitter(panel.Split == ESplit::Stacked ? Qt::Vertical : Qt::Horizontal, this);
    splitter->setHandleWidth(3);
    splitter->setChildrenCollapsible(false);
    QList<int> sizes;
    for (const double share : PanelShares(panel))
        sizes.append(qRound(share * SizeUnits));
    for (const TPanelLayout& child : panel.Panels)
        splitter->addWidget(BuildPanel(child, place, filesInUse));
    splitter->setSizes(sizes);
    // Sizes are saved only after the user has moved the splitter. Read back each time, they would drift, as
    // splitters round them to whole pixels.
    connect(splitter, &QSplitter::splitterMoved, splitter,
            [splitter] { splitter->setProperty("moved", true); });
    return splitter;
}

QWidget* TDeskPage::BuildCell(const TPanelLayout& panel, const TPagePlace& place, QSet<QString>& filesInUse) {
    auto* cell = new TDeskCell(this);
    auto* layout = static_cast<QVBoxLayout*>(cell->layout());
    const auto add = [&](const TPlacedClass& placed, QWidget* parent) {
        slots_.push_back(loader_.Create(placed, parent, place, filesInUse));
        cell->Slots.push_back(slots_.back().get());
        return slots_.back()->Widget.data();
    };
    if (panel.Classes.size() == 1) layout->addWidget(add(panel.Classes.front(), cell));
    if (panel.Classes.size() < 2) return cell;

    auto* tabs = new controls::TTabControlEx(cell);
    auto* titles = new controls::TTabControlExHead(cell);
    titles->setFixedHeight(TitleHeight);
    titles->SetTabControl(tabs);
    controls::UseThemeTitles(*titles, false);
    layout->addWidget(titles);
    layout->addWidget(tabs, 1);
    controls::TTabControlExSheet* first = nullptr;
    for (const TPlacedClass& placed : panel.Classes) {
        auto* sheet = new controls::TTabControlExSheet({}, tabs);
        QWidget* component = add(placed, sheet);
        FillingLayout(sheet)->addWidget(component);
        auto* notification = dynamic_cast<pages::INotification*>(component);
        const QString caption = notification != nullptr ? notification->GetCaption() : QString();
        sheet->SetCaption(caption.isEmpty() ? TPageLoader::ClassCaption(placed.Name) : caption);
        sheet->hide();
        if (first == nullptr) first = sheet;
    }
    tabs->SetActivePage(first);
    connect(titles, &controls::TTabControlExHead::AfterActivePageChange, this, [this, tabs] {
        for (const auto& slot : slots_)
            if (tabs->GetActivePage()->isAncestorOf(slot->Widget)) SetActiveSlot(slot.get());
    });
    return cell;
}

TPanelLayout TDeskPage::ReadPanel(const QWidget* widget, const TPanelLayout& built) const {
    TPanelLayout panel = built;
    if (const auto* splitter = qobject_cast<const QSplitter*>(widget)) {
        const QList<int> sizes = splitter->sizes();
        const int sum = std::accumulate(sizes.begin(), sizes.end(), 0);
        for (int i = 0; i < splitter->count(); ++i) {
            TPanelLayout& child = panel.Panels[i];
            child = ReadPanel(splitter->widget(i), child);
            if (splitter->property("moved").toBool() && sum > 0) child.Size = 100.0 * sizes[i] / sum;
        }
        return panel;
    }
    const auto& cell = static_cast<const TDeskCell&>(*widget);
    for (size_t i = 0; i < cell.Slots.size(); ++i)
        panel.Classes[i] = cell.Slots[i]->Placed;
    return panel;
}

TPanelLayout TDeskPage::GetLayout(const QString& desk) const {
    if (open_) return ReadPanel(panels_, layout_);
    TPanelLayout layout;
    LoadPageLayout(TDeskFolders::PagePath(desk, name_), layout, nullptr);
    return layout;
}

void TDeskPage::Save(const TPagePlace& place) {
    if (!open_) return;
    for (const auto& slot : slots_)
        RunGuarded("SaveSettings", [&] { loader_.Save(*slot, place); });
    if (damaged_) return;
    QString error;
    if (!SavePageLayout(TDeskFolders::PagePath(place.Desk, name_), GetLayout(place.Desk), &error))
        foundation::ReportUnsaved(error);
}

std::vector<TPageSlot*> TDeskPage::GetSlots() const {
    std::vector<TPageSlot*> found;
    for (const auto& slot : slots_)
        found.push_back(slot.get());
    return found;
}

TPageSlot* TDeskPage::FindSlot(const QObject* object) const {
    for (; object != nullptr && object != this; object = object->parent())
        for (const auto& slot : slots_)
            if (slot->Widget == object) return slot.get();
    return nullptr;
}

TPageSlot* TDeskPage::GetActiveSlot() const {
    return active_;
}

void TDeskPage::SetActiveSlot(TPageSlot* slot) {
    if (slot == nullptr || slot->Component == nullptr) return;
    if (slot != active_) {
        TellActive(false);
        active_ = slot;
        TellActive(true);
    }
    toolStrip_->setCurrentWidget(tools_.value(active_, noTools_));
}

void TDeskPage::SetInUse(bool inUse) {
    if (!inUse) TellActive(false);
    inUse_ = inUse;
    if (inUse) TellActive(true);
}

void TDeskPage::TellActive(bool active) {
    if (inUse_ && active_ != nullptr) RunGuarded("SetActive", [&] { active_->Component->SetActive(active); });
}

void TDeskPage::Maximize(TPageSlot& slot, bool on) {
    const bool isOn = maximizedFrom_ != nullptr && slot.Widget->parentWidget() == fullSize_;
    if (isOn == on) return;
    if (on) {
        if (maximizedFrom_ != nullptr) return;  // one at a time
        maximizedFrom_ = slot.Widget->parentWidget();
        fullSize_->layout()->addWidget(slot.Widget);
        area_->setCurrentWidget(fullSize_);
    } else {
        maximizedFrom_->layout()->addWidget(slot.Widget);
        maximizedFrom_ = nullptr;
        area_->setCurrentWidget(panels_);
    }
    slot.Widget->show();
}

void TDeskPage::TakeTools(const TPageSlot& slot, const QList<QWidget*>& tools) {
    for (QWidget* tool : tools) {
        if (tool == nullptr || tool->parentWidget() != nullptr) continue;
        QWidget*& strip = tools_[&slot];
        if (strip == nullptr) {
            toolStrip_->addWidget(strip = new QWidget);
            auto* row = new QHBoxLayout(strip);
            row->setContentsMargins(4, 2, 4, 2);
            row->setSpacing(2);
            row->addStretch();
        }
        auto* row = static_cast<QHBoxLayout*>(strip->layout());
        row->insertWidget(row->count() - 1, tool);
        tool->show();
    }
    toolStrip_->setVisible(!tools_.isEmpty());
    SetActiveSlot(active_);
}

}  // namespace shell
