#include "tradedesk/FieldBar.h"

#include <QBoxLayout>
#include <QDateEdit>
#include <QLabel>
#include <QPushButton>

#include "controls/skin/Theme.h"

namespace tradedesk {

namespace theme = controls::theme;

QHBoxLayout* MakeFieldBar(const QList<std::pair<QString, QWidget*>>& fields,
                          const QList<QPushButton*>& buttons) {
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(theme::Spacing, 4, theme::Spacing, 4);
    bar->setSpacing(4);
    for (const auto& [caption, field] : fields) {
        bar->addWidget(new QLabel(caption));
        bar->addWidget(field);
        bar->addSpacing(theme::Margin);
    }
    for (QPushButton* button : buttons) {
        button->setMinimumSize(76, theme::ButtonHeight);
        button->setAutoDefault(false);  // the main window is a dialog, too
        bar->addWidget(button);
    }
    bar->addStretch();
    return bar;
}

QDateEdit* MakeDateEdit(const QDate& date) {
    auto* edit = new QDateEdit(date);
    edit->setCalendarPopup(true);
    edit->setDisplayFormat(QStringLiteral("yyyy-MM-dd"));
    return edit;
}

int DateNumber(const QDate& date) {
    return date.year() * 10000 + date.month() * 100 + date.day();
}

}  // namespace tradedesk
