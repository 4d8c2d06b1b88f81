#include "controls/tabs/TabSet.h"

#include <QKeySequence>
#include <QMouseEvent>
#include <QPainter>
#include <QSet>

#include <algorithm>
#include <stdexcept>

#include "controls/skin/Theme.h"
#include "controls/tabs/Scroller.h"
#include "controls/TextFont.h"

namespace controls {

namespace {
constexpr int StartMargin = 5;
constexpr int TextMargin = 6;    // between a classic caption and the edges of its tab
constexpr int PictureEdge = 14;  // width of the slanted side of a picture tab
constexpr int AddTabWidth = 30;  // of the part that can be clicked
constexpr int SmallestTab = 20;
}  // namespace

// ---- TTabList ----

QStringList TTabList::ToStringList() const {
    QStringList captions;
    for (const TItem& item : items_)
        captions.append(item.Caption);
    return captions;
}

void TTabList::InsertObject(int index, const QString& caption, int object) {
    items_.insert(items_.begin() + index, {caption, object});
    owner_.TabInserted(index);
}

void TTabList::Put(int index, const QString& caption) {
    items_[size_t(index)].Caption = caption;
    owner_.TabsChanged();
}

void TTabList::Delete(int index) {
    items_.erase(items_.begin() + index);
    owner_.TabDeleted(index);
}

void TTabList::Clear() {
    items_.clear();
    owner_.TabsCleared();
}

// ---- TTabSet ----

TTabSet::TTabSet(QWidget* parent) : QWidget(parent), tabs_(*this), scroller_(new TScroller(this)) {
    look_.Font.Font = UiFont();
    setAttribute(Qt::WA_OpaquePaintEvent);
    resize(185, 30);
    scroller_->hide();
    connect(scroller_, &TScroller::Click, this, [this] { SetFirstVisibleTab(scroller_->GetPosition()); });
}

void TTabSet::TabInserted(int index) {
    if (index <= tabIndex_) ++tabIndex_;
    TabsChanged();
}

void TTabSet::TabDeleted(int index) {
    const bool wasSelected = index == tabIndex_;
    if (index < tabIndex_) --tabIndex_;
    tabIndex_ = qMin(tabIndex_, tabs_.Count() - 1);
    firstVisibleTab_ = qBound(0, firstVisibleTab_, qMax(0, tabs_.Count() - 1));
    TabsChanged();
    if (wasSelected) Q_EMIT Click();
}

void TTabSet::TabsCleared() {
    tabIndex_ = -1;
    firstVisibleTab_ = 0;
    TabsChanged();
}

void TTabSet::SetTabs(const QStringList& captions) {
    tabs_.Clear();
    for (const QString& caption : captions)
        tabs_.Add(caption);
    if (tabs_.Count() > 0) SetTabIndex(0);
}

void TTabSet::SetTabIndex(int index) {
    if (index == tabIndex_) return;
    if (index < -1 || index >= tabs_.Count()) throw std::out_of_range("Tab index out of bounds");
    bool allowChange = true;
    if (OnChange) OnChange(index, allowChange);
    // The handler may have replaced the tabs.
    if (!allowChange || index >= tabs_.Count()) return;
    tabIndex_ = index;
    Changed();
    if (index >= 0 && index < firstVisibleTab_) SetFirstVisibleTab(index);
    if (index >= firstVisibleTab_ + GetVisibleTabs()) SetFirstVisibleTab(FirstTabShowing(index));
    Q_EMIT Click();
}

void TTabSet::SetFirstVisibleTab(int index) {
    if (index < 0 || index >= tabs_.Count() || index == firstVisibleTab_) return;
    firstVisibleTab_ = index;
    Changed();
}

int TTabSet::GetVisibleTabs() const {
    return int(VisibleFaces().size());
}

int TTabSet::TabAtPoint(const QPoint& point) const {
    if (point.y() < 0 || point.y() > height()) return -1;
    const auto& faces = VisibleFaces();
    for (size_t i = 0; i < faces.size(); ++i)
        if (point.x() >= faces[i].Left && point.x() <= faces[i].Left + faces[i].Width) return int(i);
    return -1;
}

QRect TTabSet::GetTabRect(int index) const {
    for (const TTabFace& face : VisibleFaces())
        if (face.Index == index) return {face.Left, 1, face.Width, TabAreaHeight()};
    return {};
}

void TTabSet::SetImageStyle(bool on) {
    if (imageStyle_ == on) return;
    imageStyle_ = on;
    scroller_->SetImageStyle(on);
    Changed();
}

void TTabSet::SetStyle(TTabStyle style) {
    style_ = style;
    Changed();
}

int TTabSet::TabAreaHeight() const {
    const int height =
        style_ == TTabStyle::tsOwnerDraw ? OwnerDrawHeight : TTextFont::Get(look_.Font.Font)->Height() + 4;
    return height + (imageStyle_ ? 1 : 0);
}

void TTabSet::SetAutoScroll(bool on) {
    autoScroll_ = on;
    Changed();
}

void TTabSet::SetFont(const TColorFont& font) {
    look_.Font = font;
    Changed();
    // Queued, so that the owner gets the signal after the present work.
    if (testAttribute(Qt::WA_WState_Created))
        QMetaObject::invokeMethod(this, &TTabSet::FontChanged, Qt::QueuedConnection);
}

void TTabSet::SetBackgroundColor(const QColor& color) {
    look_.BackgroundColor = color;
    update();
}

void TTabSet::SetSelectedColor(const QColor& color) {
    look_.SelectedColor = color;
    update();
}

void TTabSet::SetUnselectedColor(const QColor& color) {
    look_.UnselectedColor = color;
    update();
}

void TTabSet::SetSelectedFontColor(const QColor& color) {
    look_.SelectedFontColor = color;
    update();
}

void TTabSet::SetDitherBackground(bool on) {
    look_.DitherBackground = on;
    update();
}

// ---- Layout ----

int TTabSet::MeasureTab(int index) const {
    int width = TTextFont::Get(look_.Font.Font)->Width(tabs_[index]);
    if (imageStyle_) return PictureTabWidth(width);
    if (style_ != TTabStyle::tsOwnerDraw) return width + 2 * TextMargin;
    if (OnMeasureTab) OnMeasureTab(index, width);
    return width;
}

std::vector<TTabFace> TTabSet::LayoutTabs(int first, int limit) const {
    std::vector<TTabFace> faces;
    int left = imageStyle_ ? 0 : StartMargin + TabEdgeWidth;
    for (int i = first; i < tabs_.Count(); ++i) {
        const int wanted = MeasureTab(i);
        // If even the first tab is too wide, a part of it is shown, so that there is something to click.
        const int width = faces.empty() ? std::min(wanted, std::max(limit - left, SmallestTab)) : wanted;
        if (left + width > limit) break;
        TTabFace& face = faces.emplace_back(TTabFace{i, left, width, tabs_[i], i == tabIndex_});
        if (width < wanted && !face.IsAddTab()) {
            const int room = width - 2 * (imageStyle_ ? PictureEdge : TextMargin);
            face.Caption =
                QFontMetrics(look_.Font.Font).elidedText(face.Caption, Qt::ElideRight, std::max(room, 0));
        }
        left += width + (imageStyle_ ? -PictureTabOverlap : TabEdgeWidth);
    }
    return faces;
}

int TTabSet::TabLimit(bool withScroller) const {
    // The last classic tab has another slanted edge at its end.
    const int edge = imageStyle_ ? 0 : TabEdgeWidth;
    return width() - (withScroller ? scroller_->width() + 4 + edge : EndMargin);
}

bool TTabSet::AllTabsFit() const {
    return int(LayoutTabs(0, TabLimit(false)).size()) == tabs_.Count();
}

const std::vector<TTabFace>& TTabSet::VisibleFaces() const {
    if (!faces_) {
        faces_ = LayoutTabs(firstVisibleTab_, TabLimit(false));
        if (autoScroll_ && int(faces_->size()) < tabs_.Count())
            faces_ = LayoutTabs(firstVisibleTab_, TabLimit(true));
    }
    return *faces_;
}

int TTabSet::FirstTabShowing(int index) const {
    const int limit = TabLimit(autoScroll_);
    int first = index;
    while (first > 0 && int(LayoutTabs(first - 1, limit).size()) > index - (first - 1))
        --first;
    return first;
}

void TTabSet::RefitFirstVisibleTab() {
    if (tabs_.Count() == 0) return;
    SetFirstVisibleTab(AllTabsFit() ? 0 : tabIndex_ >= 0 ? FirstTabShowing(tabIndex_) : firstVisibleTab_);
}

void TTabSet::TabsChanged() {
    for (auto shortcut = accelerators_.cbegin(); shortcut != accelerators_.cend(); ++shortcut)
        releaseShortcut(shortcut.key());
    accelerators_.clear();
    QSet<QKeySequence> taken;
    for (int tab = 0; tab < tabs_.Count(); ++tab) {
        const QKeySequence keys = QKeySequence::mnemonic(tabs_[tab]);
        if (keys.isEmpty() || taken.contains(keys)) continue;
        taken.insert(keys);
        accelerators_.insert(grabShortcut(keys), tab);
    }
    Changed();
}

bool TTabSet::event(QEvent* event) {
    if (event->type() != QEvent::Shortcut) return QWidget::event(event);
    const int tab = accelerators_.value(static_cast<QShortcutEvent*>(event)->shortcutId(), -1);
    if (tab >= 0 && tab != tabIndex_) SetTabIndex(tab);
    return true;
}

void TTabSet::Changed() {
    faces_.reset();
    update();
    if (scrollerDue_) return;
    scrollerDue_ = true;
    QMetaObject::invokeMethod(this, &TTabSet::PlaceScroller, Qt::QueuedConnection);
}

void TTabSet::PlaceScroller() {
    scrollerDue_ = false;
    const int visible = GetVisibleTabs();
    scroller_->move(width() - scroller_->width() - 2, 2);
    scroller_->setVisible(autoScroll_ && visible < tabs_.Count());
    const QSignalBlocker blocker(scroller_);
    scroller_->SetMax(tabs_.Count() - visible);
    scroller_->SetPosition(firstVisibleTab_);
}

void TTabSet::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    Changed();
    RefitFirstVisibleTab();
}

// ---- Mouse and painting ----

void TTabSet::mousePressEvent(QMouseEvent* event) {
    const QPoint point = event->position().toPoint();
    if (event->button() != Qt::LeftButton || point.y() > TabAreaHeight()) return;
    // The slanted edges belong to the tab as well.
    const int tolerance = point.y() < TabAreaHeight() / 2 ? 3 : 4;
    for (const TTabFace& face : VisibleFaces()) {
        int width = face.Width;
        if (face.IsAddTab()) width = imageStyle_ ? PictureAddTabRect().right() + 1 : AddTabWidth;
        if (point.x() < face.Left - tolerance || point.x() > face.Left + width + tolerance) continue;
        SetTabIndex(face.Index);
        return;
    }
}

void TTabSet::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (imageStyle_)
        PaintPictureTabs(painter, size(), TabAreaHeight(), look_.Font.Font, VisibleFaces());
    else
        PaintClassicTabs(painter, size(), TabAreaHeight(), look_, VisibleFaces(),
                         style_ == TTabStyle::tsOwnerDraw ? OnDrawTab : nullptr);
}

}  // namespace controls
