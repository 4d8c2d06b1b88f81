#include "dialogs/Note.h"

#include <QApplication>
#include <QBoxLayout>
#include <QHash>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>
#include <QTextBlock>
#include <QWindow>

#include <algorithm>
#include <numeric>
#include <utility>

#include "controls/skin/Theme.h"
#include "foundation/Times.h"

namespace dialogs {

namespace theme = controls::theme;

namespace {

constexpr int NoteWidth = 420, TextMargin = 14, GatheredLines = 10;
constexpr int FromTop = 90, FromBottom = 40;  // so that buttons and tabs stay visible
constexpr int FromSide = 4;  // leaves room for an order window in the middle of a screen with 1280 pixels
constexpr int FollowTime = 100;

constexpr int FormWeight = 1000000;  // of a pixel in a form: more than all lists below a note

QHash<const QWidget*, int>& Weights() {
    static QHash<const QWidget*, int> weights;
    return weights;
}

void Mark(QWidget& widget, int weight) {
    Weights()[&widget] = weight;
    QObject::connect(&widget, &QObject::destroyed, [place = &widget] { Weights().remove(place); });
}

/// Places that a note shouldn't cover, and the weights of their pixels.
QList<std::pair<QRect, int>> PlacesToKeepClear() {
    QList<std::pair<QRect, int>> places;
    for (const auto& [widget, weight] : Weights().asKeyValueRange())
        if (widget->isVisible() && !widget->window()->isMinimized())
            places.append({QRect(widget->mapToGlobal(QPoint()), widget->size()), weight});
    for (const QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && window->isModal()) places.append({window->geometry(), FormWeight});
    return places;
}

/// Places for a note of this size in the corners of the area, the top right one first.
QList<QRect> Corners(const QRect& area, const QSize& size) {
    const int left = area.left() + FromSide, right = area.right() + 1 - FromSide - size.width();
    const int top = area.top() + FromTop, bottom = area.bottom() + 1 - FromBottom - size.height();
    QList<QRect> corners;
    for (const QPoint corner :
         {QPoint(right, top), QPoint(left, top), QPoint(right, bottom), QPoint(left, bottom)})
        corners += QRect(corner, size);
    return corners;
}

}  // namespace

void KeepFreeOfNotes(QWidget& form) {
    Mark(form, FormWeight);
}

bool IsKeptFreeOfNotes(const QWidget& form) {
    return Weights().value(&form) == FormWeight;
}

void PreferFreeOfNotes(QWidget& lists) {
    Mark(lists, 1);
}

// The note is a tool tip, because window managers never give these the keyboard focus.
TNote::TNote(const QString& title, QWidget& owner)
    : TFormVSkin(&owner), text_(new QPlainTextEdit), close_(new QPushButton(QStringLiteral("知道了"))) {
    setWindowFlags(Qt::ToolTip | Qt::FramelessWindowHint);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowTitle(title);
    btnMin->hide();
    btnNormal->hide();
    text_->setReadOnly(true);
    text_->setFocusPolicy(Qt::NoFocus);
    close_->setAutoDefault(false);
    close_->setFocusPolicy(Qt::NoFocus);
    connect(close_, &QPushButton::clicked, this, &QWidget::hide);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->addWidget(text_, 1);
    column->addWidget(close_, 0, Qt::AlignRight);
    for (QTimer* timer : {&unread_, &passing_})
        timer->setSingleShot(true);
    connect(&unread_, &QTimer::timeout, this, [this] { EnableClosing(true); });
    connect(&passing_, &QTimer::timeout, this, &TNote::DropPassing);
    connect(&follow_, &QTimer::timeout, this, &TNote::Follow);
}

void TNote::Follow() {
    if (!isVisible()) return follow_.stop();
    // While a question is open, only windows that belong to it can be clicked.
    QWindow* const question = QGuiApplication::modalWindow();
    windowHandle()->setTransientParent(question ? question : parentWidget()->windowHandle());
    FindPlace();
}

void TNote::EnableClosing(bool on) {
    close_->setEnabled(on);
    btnClose->setEnabled(on);
}

void TNote::Add(const QString& text, foundation::EMessageKind kind) {
    const bool isNew = !isVisible();
    if (isNew) {
        text_->clear();
        passers_.clear();
        passing_.stop();
        urgentEnd_ = urgent_ = newest_ = gathered_ = tallest_ = missing_ = 0;
        resize(NoteWidth, 0);
    }
    // With the date, as nobody may have looked at the program for days.
    const QString time = foundation::BeijingTime().toString(QStringLiteral("MM-dd HH:mm:ss"));
    static const QRegularExpression LineEnds(QStringLiteral("[\\r\\n]+"));
    // Blank lines separate the messages, so there are none within a message.
    const QString entry = QStringLiteral("%1  %2").arg(time, text).replace(LineEnds, QStringLiteral("\n"));
    const bool isUrgent = kind == foundation::EMessageKind::Urgent;
    QScrollBar& lines = *text_->verticalScrollBar();
    const bool isReadOn = lines.value() > 0 && underMouse() && !isUrgent;
    const QTextCursor read = text_->cursorForPosition({});
    const int line = lines.value() - read.block().firstLineNumber();
    const QTextCursor inserted = Insert(entry, kind);
    if (isNew || isUrgent) MarkUrgent(isUrgent);
    const int height = HeightOf(entry);
    gathered_ += height;
    tallest_ = std::max(tallest_, height);
    if (kind == foundation::EMessageKind::Passing) {
        passers_.append({inserted, height, QDeadlineTimer(PassingFor)});
        if (!passing_.isActive()) passing_.start(PassingFor);
    } else {
        newest_ = isUrgent ? 0 : height;
        if (isUrgent) urgent_ += height;
    }
    missing_ = std::max(missing_, MissingHeight());
    FindPlace();
    lines.setValue(isReadOn ? read.block().firstLineNumber() + line : 0);
    if (isNew) {
        show();
        follow_.start(FollowTime);
    }
    raise();
    QApplication::alert(parentWidget());  // the program may be minimised
}

void TNote::DropPassing() {
    if (underMouse()) return passing_.start(PassingFor);  // the user is reading
    while (!passers_.isEmpty() && passers_.first().End.hasExpired()) {
        TPasser passer = passers_.takeFirst();
        QTextCursor& text = passer.Text;
        if (text.selectionEnd() <= urgentEnd_) urgentEnd_ -= text.selectionEnd() - text.selectionStart();
        text.removeSelectedText();
        gathered_ -= passer.Height;
    }
    if (!passers_.isEmpty()) passing_.start(int(passers_.first().End.remainingTime()));
    if (text_->document()->isEmpty()) return hide();
    QTextCursor end(text_->document());
    end.movePosition(QTextCursor::End);
    while (end.block().text().isEmpty() && !end.atStart())  // the gap above a message that was last
        end.deletePreviousChar();
    urgentEnd_ = std::min(urgentEnd_, end.position());
    missing_ = MissingHeight();
    FindPlace();
}

QTextCursor TNote::Insert(const QString& entry, foundation::EMessageKind kind) {
    // Inserting is faster than setting the whole text, as thousands of messages may arrive in a market crash.
    const QString gap = QStringLiteral("\n\n");
    const bool isUrgent = kind == foundation::EMessageKind::Urgent,
               isOnTop = isUrgent || kind == foundation::EMessageKind::Passing;
    QTextCharFormat look;
    look.setForeground(isUrgent ? theme::ErrorText : theme::Text);
    QTextCursor place(text_->document());
    place.setPosition(isOnTop ? 0 : urgentEnd_);
    if (place.atEnd() && !place.atStart()) {  // all earlier messages are urgent
        place.insertText(gap);
        urgentEnd_ = place.position();
    }
    const int begin = place.position();
    place.insertText(place.atEnd() ? entry : entry + gap, look);
    if (isUrgent || (isOnTop && urgentEnd_ > 0)) urgentEnd_ += place.position();
    place.setPosition(begin, QTextCursor::KeepAnchor);
    return place;
}

void TNote::MarkUrgent(bool isUrgent) {
    QPalette colors;
    if (isUrgent) colors.setColor(QPalette::Window, theme::Danger);
    pnlCaptionCenter->setPalette(colors);
    pnlCaptionCenter->setAutoFillBackground(isUrgent);
}

int TNote::HeightOf(const QString& entry) const {
    const QRect line(0, 0, NoteWidth - 2 * theme::Margin - 3 * TextMargin, 0);  // with room for a scroll bar
    const QFontMetrics font = text_->fontMetrics();
    return font.boundingRect(line, Qt::TextWordWrap, entry).height() + font.leading() + font.lineSpacing();
}

int TNote::NeededHeight() const {
    // Without an urgent message, the newest one is on top, and the passing ones below it need no room.
    const auto first = urgent_ > 0 || passers_.isEmpty() ? passers_.begin() : passers_.end() - 1;
    return std::accumulate(first, passers_.end(), urgent_ + newest_,
                           [](int sum, const TPasser& passer) { return sum + passer.Height; });
}

int TNote::MissingHeight() const {
    const int usual = std::min(gathered_, GatheredLines * text_->fontMetrics().lineSpacing());
    return HeightFor(std::max(NeededHeight(), usual)) - height();
}

int TNote::HeightFor(int messages) const {
    const int around = sizeHint().height() - text_->sizeHint().height() + TextMargin;
    const int text = messages - text_->fontMetrics().lineSpacing();  // without the gap below the last one
    return std::max(std::min(text + around, LargestHeight()), minimumSizeHint().height());
}

int TNote::LargestHeight() const {
    return parentWidget()->screen()->availableSize().height() / 2;
}

QRect TNote::GetUsualPlace() const {
    return Corners(parentWidget()->geometry(), {NoteWidth, LargestHeight()}).first();
}

void TNote::FindPlace() {
    if (isVisible() && QApplication::mouseButtons() != Qt::NoButton) return;  // the user may be moving it
    const QScreen& monitor = *parentWidget()->screen();
    const QRect screen = monitor.availableGeometry();
    QList<std::pair<QRect, int>> taken = PlacesToKeepClear();
    const auto covered = [&taken](const QRect& place) {
        qint64 area = 0;
        for (const auto& [one, weight] : taken) {
            const QRect common = one.intersected(place);
            if (!common.isEmpty()) area += qint64(common.width()) * common.height() * weight;
        }
        return area;
    };
    const bool hasOwner = parentWidget()->isVisible() && !parentWidget()->isMinimized();
    const QRect owner = hasOwner ? parentWidget()->geometry() : screen;
    if (hasOwner)
        taken.append({QRect(owner.topLeft(), QSize(owner.width(), theme::CaptionHeight)), FormWeight});
    const bool isOwnerSame = std::exchange(owner_, owner) == owner;  // the note follows its owner
    const auto placeFor = [&](int height) {
        const QSize size(width(), height);
        QList<QRect> places = Corners(owner, size);
        places.removeIf([&screen](const QRect& place) { return !screen.contains(place); });
        places += Corners(screen, size);
        const QRect here(pos(), size);
        if (isVisible() && isOwnerSame && monitor.availableVirtualGeometry().contains(here))
            places.prepend(here);
        return *std::ranges::min_element(places, {}, covered);
    };
    const int wanted = height() + missing_, line = text_->fontMetrics().lineSpacing();
    const int least = HeightFor(tallest_), needed = std::max(HeightFor(NeededHeight()), least);
    QRect best = placeFor(wanted);
    // A note that would take clicks meant for a form is made lower, and its text can be scrolled. So is one
    // that would cover a list, but only if the list is free then, and if no message is hidden that should be
    // in view.
    for (int lower = wanted; lower > least && covered(best) > 0;) {
        lower = std::max(lower - line, lower > needed ? needed : least);
        const QRect place = placeFor(lower);
        const bool takesFewerClicks = covered(best) >= FormWeight && covered(place) < covered(best);
        if (takesFewerClicks || (covered(place) == 0 && lower >= needed)) best = place;
    }
    const bool isMoved = !isVisible() || best.topLeft() != pos();
    setGeometry(best);
    missing_ = wanted - height();
    if (!isMoved) return;
    // A click that was meant for something below the note must not close it.
    EnableClosing(false);
    unread_.start(UnreadFor);
}

}  // namespace dialogs
