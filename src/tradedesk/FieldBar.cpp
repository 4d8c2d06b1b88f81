#include "tradedesk/FieldBar.h"

#include <QBoxLayout>
#include <QDateEdit>
#include <QLabel>
#include <QPushButton>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"

namespace tradedesk {

namespace theme = controls::theme;

namespace {

/// Sets its items side by side, in several lines if necessary.
class TWrappingLayout : public QLayout {
public:
    TWrappingLayout() { setContentsMargins(theme::Spacing, 4, theme::Spacing, 4); }

    void addItem(QLayoutItem* item) override { items_.emplace_back(item); }
    int count() const override { return int(items_.size()); }
    QLayoutItem* itemAt(int place) const override {
        return place >= 0 && place < count() ? items_[size_t(place)].get() : nullptr;
    }
    QLayoutItem* takeAt(int place) override {
        if (!itemAt(place)) return nullptr;
        QLayoutItem* const item = items_[size_t(place)].release();
        items_.erase(items_.begin() + place);
        return item;
    }

    Qt::Orientations expandingDirections() const override { return {}; }
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override { return Place({0, 0, width, 0}, false); }
    QSize minimumSize() const override {
        QSize size;
        for (const auto& item : items_)
            size = size.expandedTo({item->minimumSize().width(), item->sizeHint().height()});
        return size.grownBy(contentsMargins());
    }
    QSize sizeHint() const override {
        int width = 0;
        for (const auto& item : items_)
            width += item->sizeHint().width() + Gap;
        return {width + contentsMargins().left() + contentsMargins().right(), minimumSize().height()};
    }
    void setGeometry(const QRect& area) override {
        QLayout::setGeometry(area);
        Place(area, true);
    }

private:
    static constexpr int Gap = 10, LineGap = 4;

    /// Returns the height that the items need, and moves them if `isFinal`.
    int Place(const QRect& area, bool isFinal) const {
        const QRect inner = area.marginsRemoved(contentsMargins());
        const int height = minimumSize().height() - contentsMargins().top() - contentsMargins().bottom();
        QPoint at = inner.topLeft();
        for (const auto& item : items_) {
            if (item->isEmpty()) continue;  // hidden
            const int width = item->sizeHint().width();
            if (at.x() > inner.left() && at.x() + width > inner.left() + inner.width())
                at = {inner.left(), at.y() + height + LineGap};
            if (isFinal) item->setGeometry({at.x(), at.y(), width, height});
            at.rx() += width + Gap;
        }
        return at.y() + height - area.top() + contentsMargins().bottom();
    }

    std::vector<std::unique_ptr<QLayoutItem>> items_;
};

}  // namespace

QLayout* MakeFieldBar(const QList<std::pair<QString, QWidget*>>& fields, const QList<QPushButton*>& buttons) {
    auto* bar = new TWrappingLayout;
    for (const auto& [caption, field] : fields) {
        if (caption.isEmpty()) {
            bar->addWidget(field);
            continue;
        }
        auto* pair = new QWidget;
        auto* row = new QHBoxLayout(pair);
        row->setContentsMargins(0, 0, 0, 0);
        row->setSpacing(4);
        row->addWidget(new QLabel(caption));
        row->addWidget(field);
        bar->addWidget(pair);
    }
    for (QPushButton* button : buttons) {
        button->setMinimumSize(76, theme::ButtonHeight);
        controls::PressByEnter(*button);
        bar->addWidget(button);
    }
    return bar;
}

bool CheckDays(QDateEdit& first, const QDateEdit& last) {
    if (first.date() <= last.date()) return true;
    dialogs::Warn(QStringLiteral("起止日期输入错误"), &first);
    return false;
}

int DateNumber(const QDate& date) {
    return date.year() * 10000 + date.month() * 100 + date.day();
}

}  // namespace tradedesk
