#include "quotetable/dialogs/VerticalTabs.h"

#include <QPainter>

#include "controls/skin/Theme.h"

namespace quotetable {

namespace theme = controls::theme;

namespace {

constexpr int Room = 6;  // above and below a caption

QString OneBelowTheOther(const QString& caption) {
    QStringList characters;
    for (const QChar character : caption)
        characters += character;
    return characters.join(u'\n');
}

}  // namespace

TVerticalTabs::TVerticalTabs(Shape shape, QWidget* parent) : QTabBar(parent) {
    setShape(shape);
    setDrawBase(false);
    setExpanding(false);
    setUsesScrollButtons(true);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);  // on a small screen, lower than its tabs
    setElideMode(Qt::ElideNone);
}

QSize TVerticalTabs::tabSizeHint(int index) const {
    const int lines = std::max(int(tabText(index).size()), 1);
    return {fontMetrics().height() + 2 * Room, lines * fontMetrics().height() + 2 * Room};
}

void TVerticalTabs::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    for (int tab = 0; tab < count(); ++tab) {
        const bool isCurrent = tab == currentIndex();
        const QRect face = tabRect(tab).adjusted(0, 0, 0, -1);
        painter.fillRect(face, isCurrent ? theme::Accent : theme::Button);
        painter.setPen(isCurrent ? theme::BrightText : theme::Text);
        painter.drawText(face, Qt::AlignCenter, OneBelowTheOther(tabText(tab)));
    }
}

}  // namespace quotetable
