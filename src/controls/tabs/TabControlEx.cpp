#include "controls/tabs/TabControlEx.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include <algorithm>

#include "controls/Clicks.h"
#include "controls/skin/Theme.h"
#include "controls/tabs/Scroller.h"
#include "controls/WheelNotches.h"

namespace controls {

// ---- TTabControlExSheet ----

TTabControlExSheet::TTabControlExSheet(const QString& caption, QWidget* parent)
    : TBasePanelEx(parent), caption_(caption) {}

TTabControlExSheet::~TTabControlExSheet() {
    closing_ = true;
    if (listedIn_) listedIn_->DetachSheet(this);
}

void TTabControlExSheet::SetCaption(const QString& caption) {
    caption_ = caption;
    if (listedIn_) listedIn_->UpdateHead();
}

void TTabControlExSheet::Activate() {
    if (auto* tabControl = qobject_cast<TTabControlEx*>(parentWidget())) {
        // `raise` changes the order of the children, in which new pages are found, so they are found before.
        tabControl->GetSheets();
        tabControl->activePage_ = this;
    }
    raise();
}

// ---- TTabControlEx ----

TTabControlEx::TTabControlEx(QWidget* parent) : QWidget(parent) {}

TTabControlEx::~TTabControlEx() {
    // Qt deletes the pages after this object's own members.
    for (TTabControlExSheet* sheet : std::as_const(sheets_))
        sheet->listedIn_ = nullptr;
}

void TTabControlEx::SetHead(TTabControlExHead* head) {
    if (head_ == head) return;
    head_ = head;
    if (head) head->SetTabControl(this);
}

void TTabControlEx::SetActivePage(TTabControlExSheet* sheet) {
    activePage_ = sheet;
    if (!sheet || sheet->IsClosing()) return;
    if (sheet->parentWidget() != this) sheet->setParent(this);
    // Hidden pages keep their old size; each is laid out once when it comes to the front.
    sheet->setGeometry(rect());
    sheet->Activate();
    sheet->show();
    UpdateSheets();
    for (TTabControlExSheet* other : std::as_const(sheets_))
        if (other != sheet) other->hide();
}

const QList<TTabControlExSheet*>& TTabControlEx::GetSheets() {
    for (QObject* child : children()) {
        auto* sheet = qobject_cast<TTabControlExSheet*>(child);
        if (!sheet || sheet->IsClosing() || sheets_.contains(sheet)) continue;
        sheets_.append(sheet);
        sheet->listedIn_ = this;
    }
    return sheets_;
}

void TTabControlEx::UpdateSheets() {
    GetSheets();
    UpdateHead();
}

void TTabControlEx::RemoveSheet(TTabControlExSheet* sheet) {
    if (!sheet) return;
    sheet->closing_ = true;
    if (Unlist(sheet)) {
        sheet->hide();
        sheet->setParent(nullptr);
        // Deleted later, as a control on the page may have caused the call.
        sheet->deleteLater();
    }
    UpdateHead();
}

void TTabControlEx::DetachSheet(TTabControlExSheet* sheet) {
    if (!Unlist(sheet)) return;
    if (!sheet->IsClosing()) sheet->setParent(nullptr);
    UpdateHead();
}

bool TTabControlEx::Unlist(TTabControlExSheet* sheet) {
    if (!sheets_.removeOne(sheet)) return false;
    sheet->listedIn_ = nullptr;
    if (activePage_ == sheet) activePage_ = nullptr;
    return true;
}

void TTabControlEx::UpdateHead() {
    if (head_) head_->Fit(false);
}

void TTabControlEx::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    if (activePage_) activePage_->setGeometry(rect());
}

// ---- TTabControlExHead ----

TTabControlExHead::TTabControlExHead(QWidget* parent) : TBasePanelEx(parent), scroller_(new TScroller(this)) {
    setMouseTracking(true);
    scroller_->SetImageStyle(true);
    scroller_->hide();
    connect(scroller_, &TScroller::Click, this, [this] {
        firstTab_ = scroller_->GetPosition();
        update();
    });
}

void TTabControlExHead::SetTabControl(TTabControlEx* tabControl) {
    if (tabControl_ == tabControl) return;
    tabControl_ = tabControl;
    if (tabControl) tabControl->SetHead(this);
    Fit(true);
}

void TTabControlExHead::SetLook(const TTitleLook& look) {
    look_ = look;
    Fit(true);
}

void TTabControlExHead::Fit(bool showActive) {
    update();
    if (!look_.Scrolls || !tabControl_) return;
    const auto& sheets = tabControl_->GetSheets();
    const int count = int(sheets.size());
    const bool allFit = look_.TitleStartLeft + count * look_.PageTitleWidth <= width();
    room_ = allFit ? width() : std::max(0, width() - scroller_->width() - 4);
    const int shown = std::max(1, (room_ - look_.TitleStartLeft) / look_.PageTitleWidth);
    const int last = allFit ? 0 : std::max(0, count - shown);
    TTabControlExSheet* const active = tabControl_->GetActivePage();
    if (const int at = int(sheets.indexOf(active)); at >= 0 && (showActive || active != shownPage_))
        firstTab_ = std::clamp(firstTab_, std::max(0, at - shown + 1), at);
    shownPage_ = active;
    firstTab_ = std::clamp(firstTab_, 0, last);

    const QSignalBlocker blocker(scroller_);
    scroller_->SetMax(last);
    scroller_->SetPosition(firstTab_);
    scroller_->move(room_ + 2, (height() - scroller_->height()) / 2);
    scroller_->setVisible(!allFit);
}

void TTabControlExHead::resizeEvent(QResizeEvent* event) {
    TBasePanelEx::resizeEvent(event);
    Fit(true);
}

void TTabControlExHead::wheelEvent(QWheelEvent* event) {
    if (!scroller_->isVisible()) return event->ignore();
    if (const int notches = TakeNotches(*this, *event, true); notches != 0)
        scroller_->SetPosition(firstTab_ - notches);
}

void TTabControlExHead::SetFirstTab(int index) {
    if (tabControl_ && index >= 0 && index < tabControl_->GetSheets().size()) firstTab_ = index;
}

std::optional<QRect> TTabControlExHead::GetFreeRect() const {
    if (!tabControl_) return std::nullopt;
    const auto& sheets = tabControl_->GetSheets();
    const auto shown = std::count_if(sheets.begin() + std::min<qsizetype>(firstTab_, sheets.size()),
                                     sheets.end(), [](const auto* sheet) { return !sheet->IsClosing(); });
    const int left = look_.TitleStartLeft + look_.PageTitleWidth * int(shown);
    return QRect(left, 0, width() - left, height() - 2);
}

std::optional<QRect> TTabControlExHead::GetPageRect(const TTabControlExSheet* sheet) const {
    if (!tabControl_ || !sheet || sheet->IsClosing()) return std::nullopt;
    int left = look_.TitleStartLeft;
    const auto& sheets = tabControl_->GetSheets();
    for (qsizetype i = firstTab_; i < sheets.size(); ++i) {
        if (sheets[i]->IsClosing()) continue;
        if (sheets[i] == sheet) {
            QRect title(left, 0, look_.PageTitleWidth - 1, height() - 2);
            if (look_.Scrolls && title.right() >= room_) {
                if (i > firstTab_) return std::nullopt;
                title.setRight(room_ - 1);
            }
            return title;
        }
        left += look_.PageTitleWidth;
    }
    return std::nullopt;
}

std::optional<QRect> TTabControlExHead::GetCloseButtonRect(const TTabControlExSheet* sheet) const {
    const auto page = GetPageRect(sheet);
    if (!page) return std::nullopt;
    return look_.CloseButtonRect.translated(page->topLeft());
}

TTabControlExHead::THit TTabControlExHead::PageAtPoint(const QPoint& point) const {
    if (!tabControl_) return {};
    for (TTabControlExSheet* sheet : tabControl_->GetSheets()) {
        const auto page = GetPageRect(sheet);
        if (!page) continue;
        if (GetCloseButtonRect(sheet)->contains(point)) return {sheet, true};
        if (page->contains(point)) return {sheet, false};
    }
    return {};
}

void TTabControlExHead::PanelClick(const QPoint& position) {
    const THit hit = PageAtPoint(position);
    if (!hit.Sheet) return;
    if (hit.OnClose) {
        if (!TClicks::Get().IsAimed()) return;
        TClicks::Get().NoteNew(this, QRect(mapToGlobal(QPoint()), size()));  // the next title may move there
        Q_EMIT CloseButtonClick(hit.Sheet);
        return;
    }
    // A slot may delete the page.
    const QPointer<TTabControlExSheet> sheet = hit.Sheet;
    Q_EMIT ActivePageChange(sheet);
    if (!sheet || !tabControl_) return;
    tabControl_->SetActivePage(sheet);
    Q_EMIT AfterActivePageChange(sheet);
}

void TTabControlExHead::SetHotPoint(const QPoint& point) {
    const THit before = GetHotPage();
    hotPoint_ = point;
    const THit now = GetHotPage();
    if (before.Sheet != now.Sheet || before.OnClose != now.OnClose) update();
}

void TTabControlExHead::mousePressEvent(QMouseEvent* event) {
    // A press beside the titles goes to the parent, so that a title bar can move its window.
    event->setAccepted(PageAtPoint(event->position().toPoint()).Sheet != nullptr);
}

void TTabControlExHead::mouseMoveEvent(QMouseEvent* event) {
    TBasePanelEx::mouseMoveEvent(event);
    SetHotPoint(event->position().toPoint());
}

void TTabControlExHead::leaveEvent(QEvent* event) {
    TBasePanelEx::leaveEvent(event);
    SetHotPoint({-1, -1});
}

bool TTabControlExHead::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return TBasePanelEx::event(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    if (const THit hit = PageAtPoint(help->pos()); hit.Sheet)
        QToolTip::showText(help->globalPos(), hit.Sheet->GetCaption(), this);
    else
        QToolTip::hideText();
    return true;
}

void TTabControlExHead::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (!look_.Transparent) painter.fillRect(rect(), palette().window());
    if (!tabControl_) return;
    if (!look_.FillImage.isNull()) painter.drawPixmap(rect(), look_.FillImage);
    for (TTabControlExSheet* sheet : tabControl_->GetSheets())
        if (const auto page = GetPageRect(sheet)) DrawTitle(painter, *sheet, *page);
}

void TTabControlExHead::DrawTitle(QPainter& painter, TTabControlExSheet& sheet, const QRect& rect) {
    const bool active = tabControl_->GetActivePage() == &sheet;
    TDrawPage title{sheet, painter, rect, *GetCloseButtonRect(&sheet), active, true, sheet.GetCaption()};
    painter.save();
    painter.setPen(palette().color(QPalette::WindowText));
    if (OnDrawPage) OnDrawPage(title);
    if (title.DefaultDraw) {
        const QPixmap& picture = active ? look_.ActiveBkImage : look_.BkImage;
        const auto drawCaption = [&](const QString& caption, int left, int top) {
            painter.setClipRect(rect);
            painter.drawText(QRect(rect.topLeft() + QPoint(left, top), rect.size()), Qt::TextSingleLine,
                             caption);
        };
        if (!picture.isNull()) {
            painter.drawPixmap(rect.left(), look_.BkImageTop, picture);
            if (OnDrawPageCaption) OnDrawPageCaption(title.Caption);
            drawCaption(title.Caption, look_.CaptionLeft, look_.CaptionTop);
        } else if (!look_.Transparent) {
            painter.fillRect(rect, active ? look_.ActiveBkColor : look_.BkColor);
            drawCaption(sheet.GetCaption(), 4, active ? 5 : 4);
            // Cuts off the upper left corner.
            painter.fillRect(rect.left(), 0, 2, 1, palette().window());
            painter.fillRect(rect.left(), 1, 1, 1, palette().window());
        }
    }
    painter.restore();
}

// ---- The common look ----

void UseThemeTitles(TTabControlExHead& head, bool closable) {
    constexpr int CrossSize = 16;
    TTitleLook look = head.GetLook();
    look.PageTitleWidth = closable ? 124 : 104;
    look.Transparent = true;
    look.Scrolls = true;
    look.CloseButtonRect = {};
    if (closable)
        look.CloseButtonRect =
            QRect(look.PageTitleWidth - CrossSize - 7, (head.height() - CrossSize) / 2, CrossSize, CrossSize);
    head.SetLook(look);
    head.OnDrawPage = [&head](TDrawPage& title) {
        title.DefaultDraw = false;
        const TTabControlExHead::THit hot = head.GetHotPage();
        const bool isHot = hot.Sheet == &title.Page;
        QPainter& painter = title.Canvas;
        if (title.Active)
            painter.fillRect(title.Rect.adjusted(0, 0, 0, 2), theme::Button);
        else if (isHot)
            painter.fillRect(title.Rect.adjusted(0, 0, 0, 2), theme::Line);
        if (title.Active) painter.fillRect(title.Rect.left(), 0, title.Rect.width(), 2, theme::Accent);

        const bool withCross = !title.CloseRect.isEmpty();
        const QRect text = title.Rect.adjusted(10, 0, withCross ? -CrossSize - 10 : -10, 2);
        painter.setPen(title.Active ? theme::BrightText : theme::Text);
        painter.drawText(
            text, (withCross ? Qt::AlignLeft : Qt::AlignHCenter) | Qt::AlignVCenter | Qt::TextSingleLine,
            painter.fontMetrics().elidedText(title.Caption, Qt::ElideRight, text.width()));

        if (!withCross || !(title.Active || isHot)) return;
        const bool onCross = isHot && hot.OnClose;
        painter.setRenderHint(QPainter::Antialiasing);
        if (onCross) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(theme::Danger);
            painter.drawRoundedRect(title.CloseRect, 2, 2);
        }
        painter.setPen(QPen(onCross ? theme::BrightText : theme::Text, 1.2));
        const QRectF cross = QRectF(title.CloseRect).adjusted(4.5, 4.5, -4.5, -4.5);
        painter.drawLine(cross.topLeft(), cross.bottomRight());
        painter.drawLine(cross.topRight(), cross.bottomLeft());
    };
}

}  // namespace controls
