#include "Screen.h"

#include <QtTest/qtestmouse.h>
#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QCursor>
#include <QListView>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QTreeView>
#include <QWindow>

#include <algorithm>

namespace {

/// Whether two places count as the same. The mouse moves a little during a click.
bool IsSame(const QPoint& place, const QPoint& other) {
    return (place - other).manhattanLength() <= 4;
}

bool IsTip(const QWidget* window) {
    return window && window->inherits("QTipLabel");
}

/// Returns the window at this place. Tool tips are ignored, as the user knows what is below them.
QWidget* FindWindow(const QPoint& place) {
    const QWindowList windows = QGuiApplication::topLevelWindows();
    for (auto window = windows.crbegin(); window != windows.crend(); ++window) {
        if (!(*window)->isVisible() || !(*window)->geometry().contains(place)) continue;
        if (QWidget* const widget = QWidget::find((*window)->winId()); widget && !IsTip(widget))
            return widget;
    }
    return nullptr;
}

QRect PlaceOf(const QWidget& widget, const QRect& part) {
    return {widget.mapToGlobal(part.topLeft()), part.size()};
}

bool SendsOrder(const QAbstractButton& button) {
    static const QRegularExpression captions(
        QStringLiteral("^(委托下单|指定平仓|[买卖] [入出]|(买入|卖出)(开仓|平仓|订货|转让))$"));
    return button.text().trimmed().contains(captions);
}

std::optional<QPoint> FindNearest(const QList<QPoint>& places, const QPoint& aim) {
    const auto distance = [&aim](const QPoint& place) { return (place - aim).manhattanLength(); };
    return places.isEmpty() ? std::nullopt : std::optional(*std::ranges::min_element(places, {}, distance));
}

/// The buttons of a message or question, starting with the one for yes.
QList<QPushButton*> GetAnswers(const QWidget& window) {
    QList<QPushButton*> answers;
    for (auto* button : window.findChildren<QPushButton*>())
        if (!button->isHidden() && !button->text().isEmpty()) answers += button;
    return answers;
}

TThing FindRow(QTreeView& list, const QPoint& place) {
    const QAbstractItemModel& model = *list.model();
    const QModelIndex index = list.indexAt(place);
    if (!index.isValid()) return {&list, QStringLiteral("no row"), true};
    QStringList name;
    bool isOpen = false, isPosition = false;
    for (int column = 0; column < model.columnCount(); ++column) {
        const QString title = model.headerData(column, Qt::Horizontal).toString();
        const QString cell = model.index(index.row(), column).data().toString();
        static const QRegularExpression names(QStringLiteral("委托号|成交序号|合约|买"));
        if (title.contains(names)) name += cell;
        isOpen |= title == QStringLiteral("状态") && cell.contains(QStringLiteral("已报"));
        isPosition |= title == QStringLiteral("成交序号") || title == QStringLiteral("客户号");
    }
    return {&list, name.join(u' '), true, isOpen || isPosition,
            PlaceOf(*list.viewport(), list.visualRect(index) & list.viewport()->rect())};
}

}  // namespace

TScreen::TScreen(const TProgram& program, unsigned seed) : program_(program), random_(seed) {
    clock_.start();
    qApp->installEventFilter(this);
    connect(&watch_, &QTimer::timeout, this, &TScreen::Watch);
    watch_.start(10);
}

TThing TScreen::Find(const QPoint& place) const {
    QWidget* const window = FindWindow(place);
    QWidget* const widget = window ? window->childAt(window->mapFromGlobal(place)) : nullptr;
    if (!widget) return {};
    const QWidget* const question = QApplication::activeModalWidget();
    const bool isReached = !question || question == window;
    if (auto* const button = qobject_cast<QAbstractButton*>(widget))
        return {button, button->text().trimmed(), false,
                isReached && button->isEnabled() && SendsOrder(*button), PlaceOf(*button, button->rect())};
    auto* const list = qobject_cast<QTreeView*>(widget->parentWidget());
    if (!list || widget != list->viewport()) return {widget};
    TThing row = FindRow(*list, widget->mapFromGlobal(place));
    row.IsMeans &= isReached;
    return row;
}

QList<TThing> TScreen::GetMeans() const {
    QList<TThing> means;
    const auto add = [&](const QPoint& place) {
        const TThing thing = Find(place);
        if (thing.IsMeans && !means.contains(thing)) means += thing;
    };
    for (QWidget* widget : QApplication::allWidgets()) {
        if (!widget->isVisible()) continue;
        if (qobject_cast<QAbstractButton*>(widget)) add(widget->mapToGlobal(widget->rect().center()));
        if (auto* const list = qobject_cast<QTreeView*>(widget))
            for (int row = 0; row < list->model()->rowCount(); ++row)
                add(list->viewport()->mapToGlobal(list->visualRect(list->model()->index(row, 0)).center()));
    }
    return means;
}

std::optional<TThing> TScreen::GetAnswer() const {
    const QWidget* const box = QApplication::activeModalWidget();
    const QList<QPushButton*> answers = box ? GetAnswers(*box) : QList<QPushButton*>();
    if (answers.isEmpty() || SendsOrder(*answers[0])) return {};
    const bool isQuestion = answers.size() > 1;
    return TThing{answers[0], answers[0]->text(), false, isQuestion,
                  PlaceOf(*answers[0], answers[0]->rect())};
}

std::optional<QPoint> TScreen::GetPlaceOfTip(const QPoint& aim) {
    constexpr int Near = 60, Below = 16;  // a tip opens below the mouse
    const QPoint wanted = aim - QPoint(5 + int(random_() % 30), Below + 2 + int(random_() % 16));
    QList<QPoint> places;
    for (const QWidget* widget : QApplication::allWidgets()) {
        if (!widget->isVisible() || widget->toolTip().isEmpty()) continue;
        const QRect area = PlaceOf(*widget, widget->rect());
        const QPoint place(std::clamp(wanted.x(), area.left(), area.right()),
                           std::clamp(wanted.y(), area.top(), area.bottom()));
        if (place.y() + Below <= aim.y() && (place - wanted).manhattanLength() < Near) places += place;
    }
    return FindNearest(places, wanted);
}

std::optional<QPoint> TScreen::GetList(const QPoint& aim) const {
    constexpr int FromRight = 8;
    QList<QPoint> places;
    for (const QWidget* widget : QApplication::allWidgets()) {
        const auto* const box = qobject_cast<const QComboBox*>(widget);
        if (!box || !box->isVisible() || !box->isEnabled() || box->count() == 0) continue;
        const QPoint place = box->mapToGlobal(QPoint(box->width() - FromRight, box->height() / 2));
        if (place.y() < aim.y()) places += place;
    }
    return FindNearest(places, aim);
}

std::optional<QPoint> TScreen::GetItem(const QPoint& aim) const {
    const QWidget* const list = QApplication::activePopupWidget();
    const auto* const items = list ? list->findChild<QListView*>() : nullptr;
    QList<QPoint> places;
    for (int row = 0; items && row < items->model()->rowCount(); ++row) {
        const QPoint place = items->visualRect(items->model()->index(row, 0)).center();
        if (items->viewport()->rect().contains(place)) places += items->viewport()->mapToGlobal(place);
    }
    return FindNearest(places, aim);
}

bool TScreen::IsTipAt(const QPoint& place) const {
    return IsTip(QApplication::topLevelAt(place));
}

void TScreen::LookAt(const QPoint& place) {
    if (IsSame(place, place_)) return;
    place_ = place;
    thing_ = Find(place_);
    cameAt_ = clock_.elapsed();
}

void TScreen::Watch() {
    constexpr int LongestWait = 3000;  // until the previous request is answered
    constexpr int Late = 50;
    const qint64 now = clock_.elapsed();
    if (now > std::exchange(watchedAt_, now) + Late) busyAt_ = now;
    const TThing thing = Find(place_);
    if (!(thing == thing_)) cameAt_ = now;
    thing_ = thing;
    if (busyAt_ < now - LongestWait)
        meant_.removeIf([now](const TMeant& one) { return one.At < now - LongestWait; });
    const QList<QStringList> requests = program_.GetRequests(QStringLiteral("1|2"));
    for (; requests_ < requests.size(); ++requests_) {
        ++happened_;
        const QStringList& request = requests[requests_];
        const auto cause = std::ranges::find_if(meant_, [&request](const TMeant& one) {
            return one.Order.isEmpty() || request.contains(one.Order);
        });
        if (cause != meant_.end()) {
            meant_.erase(cause);
            continue;
        }
        Wrong += QStringLiteral("clicked: %1, there for %2 ms; went out: %3")
                     .arg(latest_.Thing.Name)
                     .arg(latest_.SeenFor)
                     .arg(request.join(u'|').trimmed());
    }
}

void TScreen::Send(QEvent::Type type, Qt::MouseButtons buttons, Qt::MouseButton button) {
    qt_handleMouseEvent(nullptr, mouse_, mouse_, buttons, button, type, {}, int(clock_.elapsed()));
}

void TScreen::Move(const QPoint& place) {
    mouse_ = place;
    if (!IsSame(mouse_, place_)) arrivedAt_ = clock_.elapsed();
    QCursor::setPos(place);
    Send(QEvent::MouseMove, QGuiApplication::mouseButtons(), Qt::NoButton);
}

bool TScreen::IsSudden() const {
    return clock_.elapsed() - cameAt_ < Unseen && cameAt_ > arrivedAt_;
}

void TScreen::Press() {
    constexpr int DoubleClick = 300, Series = 900;
    Watch();
    const qint64 now = clock_.elapsed();
    const TPress press{thing_, int(now - cameAt_), busyAt_ > cameAt_,
                       int(now - std::exchange(pressedAt_, now)), CountHappened()};
    // Quick clicks belong together, and count for what the first one hit. After a second of clicking, they
    // count for what is there now.
    const bool hasSettled = press_.SeenFor < Unseen && press.SeenFor > Series;
    const bool isSecond = press.AfterLast <= DoubleClick && !hasSettled;
    if (!isSecond) press_ = press;
    if (!isSecond || !(thing_ == latest_.Thing)) {
        const auto yes = GetAnswer();
        const bool decides = thing_.IsMeans || (yes && yes->IsMeans && *yes == thing_);
        if (decides && !IsSudden())
            meant_.push_back({now, thing_.IsRow ? thing_.Name.section(u' ', 0, 0) : QString()});
        latest_ = press;
    }
    Send(QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton);
}

void TScreen::Release() {
    Send(QEvent::MouseButtonRelease, Qt::NoButton, Qt::LeftButton);
}

/// Handles a window that opens. Many are moved so that their button is under the mouse.
void TScreen::Open(QWidget& window) {
    constexpr int Settled = 20;
    const QList<QPushButton*> answers = GetAnswers(window);
    if (answers.isEmpty()) return;
    ++happened_;
    const bool decides = answers.size() > 1 || SendsOrder(*answers[0]);
    if (decides && !meant_.isEmpty()) meant_.removeLast();  // the click has only opened this question
    if (!window.isModal() || random_() % 3 == 0) return;
    QTimer::singleShot(Settled, answers[0], [this, &window, button = answers[0]] {
        const QPoint way = mouse_ - button->mapToGlobal(button->rect().center());
        if (window.screen()->geometry().contains(window.geometry().translated(way)))
            window.move(window.pos() + way);
    });
}

bool TScreen::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Show && watched->isWidgetType()) {
        auto& window = static_cast<QWidget&>(*watched);
        if (window.isWindow() && (window.windowType() == Qt::Window || window.windowType() == Qt::Dialog))
            Open(window);
    }
    // Passes mouse events only to the window under the mouse. On the offscreen platform they would go to the
    // lowest one.
    if (!watched->isWindowType() || QGuiApplication::mouseButtons() != Qt::NoButton) return false;
    const bool isUnderMouse = watched == QGuiApplication::topLevelAt(mouse_);
    return type == QEvent::Leave ? isUnderMouse
                                 : (type == QEvent::MouseMove || type == QEvent::Enter) && !isUnderMouse;
}
