#include "tradedesk/FieldBar.h"

#include <QBoxLayout>
#include <QDateEdit>
#include <QLabel>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Times.h"

namespace tradedesk {

namespace theme = controls::theme;

namespace {

class TDateEdit : public QDateEdit {
public:
    explicit TDateEdit(int daysBack) : daysBack_(daysBack), preset_(Preset()) {
        setCalendarPopup(true);
        setDisplayFormat(QStringLiteral("yyyy-MM-dd"));
        setDate(preset_);
    }

protected:
    void showEvent(QShowEvent* event) override {
        if (date() == preset_) setDate(preset_ = Preset());
        QDateEdit::showEvent(event);
    }

private:
    QDate Preset() const {
        return foundation::FromSec1900(foundation::BeijingNow()).date().addDays(-daysBack_);
    }

    const int daysBack_;
    QDate preset_;
};

}  // namespace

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

QDateEdit* MakeDateEdit(int daysBack) {
    return new TDateEdit(daysBack);
}

int DateNumber(const QDate& date) {
    return date.year() * 10000 + date.month() * 100 + date.day();
}

}  // namespace tradedesk
