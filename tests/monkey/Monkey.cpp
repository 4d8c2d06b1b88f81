#include "Monkey.h"

#include <QTest>

namespace {

constexpr int Remembered = 40;
char actions[Remembered][200];
int actionCount = 0;

void Note(const QString& action) {
    std::snprintf(actions[actionCount++ % Remembered], sizeof actions[0], "%s", qUtf8Printable(action));
}

QString ClassOf(const QWidget& widget) {
    return QString::fromLatin1(widget.metaObject()->className());
}

/// The beginning of the text, without times and other numbers, which change.
QString Plain(QString text) {
    static const QRegularExpression numbers(QStringLiteral("[-+0-9.:,]+"));
    return text.remove(numbers).simplified().left(20);
}

bool TakesInput(const QWidget& widget) {
    return widget.focusPolicy() != Qt::NoFocus || qobject_cast<const QAbstractButton*>(&widget) ||
           qobject_cast<const QAbstractScrollArea*>(widget.parentWidget());
}

int Now() {
    return int(QDateTime::currentMSecsSinceEpoch() & 0x3FFFFFFF);
}

void SendMouse(const QPointer<QWidget>& window, QEvent::Type type, const QPoint& place,
               Qt::MouseButton button = Qt::NoButton) {
    static Qt::MouseButtons held;
    held.setFlag(button, type == QEvent::MouseButtonPress);
    if (window && window->windowHandle())
        qt_handleMouseEvent(window->windowHandle(), place, window->mapToGlobal(place), held, button, type, {},
                            Now());
}

}  // namespace

TMonkey::TMonkey(unsigned seed, const QString& file) : random_(seed), file_(file) {
    QFile lines(file_);
    if (!lines.open(QIODevice::ReadOnly)) return;
    while (!lines.atEnd())
        if (const QString line = QString::fromUtf8(lines.readLine().trimmed()); !line.isEmpty())
            used_[line.section(u'\t', 1)] = line.section(u'\t', 0, 0).toInt();
}

TMonkey::~TMonkey() {
    QFile lines(file_);
    if (!lines.open(QIODevice::WriteOnly)) return;
    for (const auto& [name, count] : used_.asKeyValueRange())
        lines.write(QStringLiteral("%1\t%2\n").arg(count).arg(name).toUtf8());
}

void TMonkey::PrintLast() {
    for (int i = std::max(0, actionCount - Remembered); i < actionCount; ++i)
        std::printf("%d %s\n", i, actions[i % Remembered]);
    std::fflush(stdout);
}

QWidget* TMonkey::PickWindow() {
    for (QWidget* front :
         {QApplication::activePopupWidget(), QApplication::activeModalWidget(), QApplication::activeWindow()})
        if (front && front->isVisible() && Random(8) > 0) return front;
    QList<QWidget*> windows = QApplication::topLevelWidgets();
    windows.removeIf([](QWidget* window) { return !window->isVisible() || !window->windowHandle(); });
    return windows.isEmpty() ? nullptr : OneOf(windows);
}

TMonkey::TAim TMonkey::AimAt(QWidget& widget) {
    QRect place = widget.rect();
    QString part;
    const auto pickAction = [&](const auto& menu) {
        const QList<QAction*> actions = menu.actions();
        if (actions.isEmpty()) return;
        QAction* const action = OneOf(actions);
        place = menu.actionGeometry(action);
        part = action->text();
    };
    const auto* view = qobject_cast<QAbstractItemView*>(widget.parentWidget());
    if (const auto* menu = qobject_cast<QMenu*>(&widget)) {
        pickAction(*menu);
    } else if (const auto* bar = qobject_cast<QMenuBar*>(&widget)) {
        pickAction(*bar);
    } else if (const auto* tabs = qobject_cast<QTabBar*>(&widget); tabs && tabs->count() > 0) {
        const int tab = Random(tabs->count());
        place = tabs->tabRect(tab);
        part = tabs->tabText(tab);
    } else if (const auto* button = qobject_cast<QAbstractButton*>(&widget)) {
        part = button->text() + button->toolTip();
    } else if (view && view->model()) {
        const int row = Random(view->model()->rowCount()), column = Random(view->model()->columnCount());
        if (const QRect cell = view->visualRect(view->model()->index(row, column)) & place; !cell.isEmpty())
            place = cell;
        part = view->model()->headerData(column, Qt::Horizontal).toString();
    } else if (!ClassOf(widget).startsWith(u'Q')) {  // paints itself, and may do something else in each part
        const int column = Random(4), row = Random(4);
        place = {column * place.width() / 4, row * place.height() / 4, place.width() / 4, place.height() / 4};
        part = QChar(u'a' + 4 * column + row);
    }
    const QWidget* owner = &widget;  // of the project's classes, or the window
    while (ClassOf(*owner).startsWith(u'Q') && !owner->isWindow())
        owner = owner->parentWidget();
    const bool isRight = Random(5) == 0;
    const QStringList name{ClassOf(*widget.window()),
                           Plain(widget.window()->windowTitle()),
                           ClassOf(*owner),
                           ClassOf(widget),
                           Plain(part),
                           isRight ? QStringLiteral("right") : QString()};
    return {&widget, place, isRight ? Qt::RightButton : Qt::LeftButton, name.join(u'|')};
}

TMonkey::TAim TMonkey::PickAim(QWidget& window) {
    QList<QWidget*> widgets = window.findChildren<QWidget*>();
    widgets.removeIf([&](QWidget* widget) { return !widget->isVisible() || widget->window() != &window; });
    QList<QWidget*> buttons = widgets;
    buttons.removeIf([](QWidget* widget) { return !qobject_cast<QAbstractButton*>(widget); });
    // Any button, as the few that lead on or close the window are soon used more than the rest.
    if (!buttons.isEmpty() && Random(4) == 0) widgets = {OneOf(buttons)};
    if (Random(10) > 0) widgets.removeIf([](QWidget* widget) { return !TakesInput(*widget); });
    if (widgets.isEmpty()) widgets = {&window};
    TAim best = AimAt(*OneOf(widgets));
    for (int i = 0; i < 5; ++i)
        if (const TAim aim = AimAt(*OneOf(widgets)); used_[aim.Name] < used_[best.Name]) best = aim;
    ++used_[best.Name];
    return best;
}

void TMonkey::Click(const TAim& aim, const TAim* target) {
    const QPointer<QWidget> window = aim.Widget->window();
    const auto pickPoint = [&](const TAim& in) {
        const QPoint inside(Random(in.Place.width()), Random(in.Place.height()));
        return in.Widget->mapTo(window, Random(2) > 0 ? in.Place.center() : in.Place.topLeft() + inside);
    };
    const QPoint from = pickPoint(aim), to = target ? pickPoint(*target) : from;
    for (int times = Random(4) > 0 ? 1 : 2; times > 0; --times) {
        SendMouse(window, QEvent::MouseMove, from);
        SendMouse(window, QEvent::MouseButtonPress, from, aim.Button);
        for (int step = 1; target && step <= 4; ++step)
            SendMouse(window, QEvent::MouseMove, from + (to - from) * step / 4);
        SendMouse(window, QEvent::MouseButtonRelease, to, aim.Button);
    }
}

void TMonkey::Turn(const TAim& aim) {
    constexpr int Angles[]{120, -120, 15, -1200, 12000};
    const QPoint place = aim.Place.center();
    QWheelEvent event(place, aim.Widget->mapToGlobal(place), {}, {0, OneOf(Angles)}, {},
                      Random(5) > 0 ? Qt::NoModifier : Qt::ControlModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(aim.Widget, &event);
}

void TMonkey::Press(int key, Qt::KeyboardModifiers modifiers, const QString& text) {
    const QPointer<QWindow> window = QGuiApplication::focusWindow();
    if (window && !qt_sendShortcutOverrideEvent(window, ulong(Now()), key, modifiers, text) && window)
        qt_handleKeyEvent(window, QEvent::KeyPress, key, modifiers, text);
    if (window) qt_handleKeyEvent(window, QEvent::KeyRelease, key, modifiers, text);
}

void TMonkey::PressAny() {
    constexpr Qt::KeyboardModifiers Modifiers[]{
        {}, {}, {}, Qt::ControlModifier, Qt::ShiftModifier, Qt::AltModifier};
    constexpr std::pair<int, int> Ranges[]{
        {Qt::Key_Escape, Qt::Key_PageDown}, {Qt::Key_F1, Qt::Key_F12}, {Qt::Key_Space, Qt::Key_AsciiTilde}};
    const Qt::KeyboardModifiers modifiers = OneOf(Modifiers);
    const auto [first, last] = OneOf(Ranges);
    const int key = first + Random(last - first + 1);
    Note(QKeySequence(QKeyCombination(modifiers, Qt::Key(key))).toString());
    Press(key, modifiers,
          key < 0x80 && !(modifiers & ~Qt::ShiftModifier) ? QString(QChar(key)).toLower() : QString());
}

void TMonkey::ChangeWindow(QWidget& window) {
    const std::function<void()> changes[]{
        [&] { window.resize(1 + Random(1600), 1 + Random(1000)); },
        [&] { window.showMaximized(); },
        [&] { window.showMinimized(); },
        [&] { window.showNormal(); },
        [&] { window.close(); },
    };
    OneOf(changes)();
}

void TMonkey::Act() {
    static const QStringList texts =
        QStringLiteral(
            "0101\r 03\r cu03\r1\r1\r500\r1\r 1\r 2 demo\r 123456\r -1 1e309 99999999999 MA(C,5); <&\"%1 铜")
            .split(u' ');
    QWidget* const window = PickWindow();
    if (!window) return;
    const QWidget* const modal = QApplication::activeModalWidget();
    const bool isBlocked = modal && modal != window;  // gets no keys, and can't be closed
    if (!isBlocked && Random(4) > 0) window->activateWindow();
    const TAim aim = PickAim(*window);
    const int action = Random(100);
    Note(QStringLiteral("%1 %2").arg(action).arg(aim.Name));
    if (action < 2 && !isBlocked) return ChangeWindow(*window);
    if (action < 4) return Turn(aim);
    if (action < 20) return PressAny();
    if (action < 25) {
        const TAim target = PickAim(*window);
        return Click(aim, &target);
    }
    Click(aim);
    if (action < 40)
        for (const QChar sign : OneOf(texts))
            Press(sign == u'\r' ? int(Qt::Key_Return) : sign.toUpper().unicode(), {}, sign);
}
