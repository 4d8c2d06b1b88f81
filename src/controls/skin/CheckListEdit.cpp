#include "controls/skin/CheckListEdit.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QListWidget>
#include <QMenu>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScreen>
#include <QScrollBar>
#include <QStyleOption>

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "controls/skin/Pictures.h"
#include "controls/skin/SkinControl2013.h"

namespace controls {

namespace {
constexpr int ButtonWidth = 17;
constexpr int FrameWidth = 2;
}  // namespace

class TDropCheckListButton : public QAbstractButton {
public:
    explicit TDropCheckListButton(QWidget* parent) : QAbstractButton(parent) {
        setCursor(Qt::ArrowCursor);
        setFocusPolicy(Qt::NoFocus);
        setAttribute(Qt::WA_Hover);
    }

    void SetImageVisible(bool on) {
        imageVisible_ = on;
        update();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        const bool hot = underMouse() && !isDown();
        if (imageVisible_) {
            DrawPicture(painter, TPicture::CheckListdownButton, rect());
            if (hot) painter.fillRect(rect().adjusted(1, 1, -1, -1), QColor(255, 255, 255, 30));
            return;
        }
        QStyleOptionButton option;
        option.initFrom(this);
        option.state |= isDown() ? QStyle::State_Sunken : QStyle::State_Raised;
        style()->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &painter, this);
        option.rect = QRect(rect().center() - QPoint(4, 4), QSize(9, 9));
        style()->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &painter, this);
    }

private:
    bool imageVisible_ = false;
};

/// The list in the drop-down form.
class TInplaceCheckListBox : public QListWidget {
public:
    explicit TInplaceCheckListBox(TCheckListEdit& edit) : edit_(edit) {
        const TDropOptions& drop = edit.Drop;
        setFont(drop.DropFont);
        if (drop.DropColor.isValid()) {
            QPalette colors = palette();
            colors.setColor(QPalette::Base, drop.DropColor);
            colors.setColor(QPalette::Text, drop.DropColor.lightness() > 127 ? Qt::black : Qt::white);
            setPalette(colors);
        }
        const QStringList& items = edit.GetItems();
        for (int i = 0; i < items.size(); ++i) {
            auto* item = new QListWidgetItem(items[i], this);
            item->setCheckState(edit.GetItemChecked(i) ? Qt::Checked : Qt::Unchecked);
        }
        setCurrentRow(0);
        (new TSkinScrollBar2013(this))->AttachScrollBars(this);
        connect(this, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
            edit_.SetItemChecked(row(item), item->checkState() == Qt::Checked);
        });
        if (!drop.DropDownPopupMenu) return;
        setContextMenuPolicy(Qt::CustomContextMenu);
        connect(this, &QWidget::customContextMenuRequested, this,
                [this](const QPoint& point) { edit_.Drop.DropDownPopupMenu->popup(mapToGlobal(point)); });
    }

    void SetColumns(int columns, int width) {
        if (columns < 2) return;
        setWrapping(true);
        setGridSize({(width - 2 * frameWidth()) / columns, sizeHintForRow(0)});
    }

    QSize SizeForItems() const {
        const int rows = count() == 0 ? 0 : sizeHintForRow(0) * count();
        return {sizeHintForColumn(0) + 2 * frameWidth() + 6, rows + 2 * frameWidth()};
    }

protected:
    void keyPressEvent(QKeyEvent* event) override {
        const bool altUp = event->key() == Qt::Key_Up && event->modifiers() & Qt::AltModifier;
        if (event->key() == Qt::Key_Escape || event->key() == Qt::Key_F4 || altUp) {
            edit_.CloseUp();
            return;
        }
        QListWidget::keyPressEvent(event);
    }
    bool focusNextPrevChild(bool) override { return true; }

private:
    TCheckListEdit& edit_;
};

/// The window of the list, which closes when the user presses the mouse outside it.
class TDropForm : public QWidget {
public:
    TDropForm(TCheckListEdit& edit, const QWidget& button)
        : QWidget(&edit, Qt::Popup | Qt::FramelessWindowHint), edit_(edit), button_(button) {
        List = new TInplaceCheckListBox(edit);
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(List);
    }

    TInplaceCheckListBox* List;

protected:
    void mousePressEvent(QMouseEvent* event) override {
        // The press on the button that closes the list must not open it again.
        const QPoint point = button_.mapFromGlobal(event->globalPosition().toPoint());
        setAttribute(Qt::WA_NoMouseReplay, button_.rect().contains(point));
        QWidget::mousePressEvent(event);
    }
    void hideEvent(QHideEvent*) override { edit_.CloseUp(); }

private:
    TCheckListEdit& edit_;
    const QWidget& button_;
};

TCheckListEdit::TCheckListEdit(QWidget* parent) : QLineEdit(parent), button_(new TDropCheckListButton(this)) {
    setReadOnly(true);
    setAlignment(Qt::AlignCenter);
    setCursor(Qt::ArrowCursor);
    setTextMargins(0, 0, ButtonWidth + FrameWidth, 0);
    Drop.DropFont = font();
    connect(this, &QLineEdit::textChanged, this, [this](const QString& text) {
        if (!showing_) checked_ = CheckedByText(text);
    });
    connect(button_, &QAbstractButton::clicked, this, [this] { DropDown(); });
    ShowChecked();
}

TCheckListEdit::~TCheckListEdit() {
    delete form_;
}

void TCheckListEdit::SetItems(const QStringList& items) {
    if (items != items_) CloseUp();  // an open list still has the old items
    items_ = items;
    checked_.resize(items.size());
    ShowChecked();
}

bool TCheckListEdit::GetItemChecked(int index) const {
    if (index < 0 || index >= items_.size()) throw std::out_of_range("Index out of bounds");
    return checked_[index];
}

void TCheckListEdit::SetItemChecked(int index, bool checked) {
    if (GetItemChecked(index) == checked) return;
    checked_[index] = checked;
    if (form_) form_->List->item(index)->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
    ShowChecked();
}

void TCheckListEdit::SetButtonImageVisible(bool on) {
    button_->SetImageVisible(on);
}

QString TCheckListEdit::TextOfChecked() const {
    QStringList parts;
    for (int i = 0; i < items_.size(); ++i) {
        if (!checked_[i]) continue;
        parts.append(items_[i]);
        if (OnCheckListItemToText) OnCheckListItemToText(parts.last());
    }
    return u'[' + parts.join(u',') + u']';
}

QList<bool> TCheckListEdit::CheckedByText(QString text) const {
    if (text.startsWith(u'[')) text.remove(0, 1);
    if (text.endsWith(u']')) text.chop(1);
    QList<bool> checked(items_.size());
    for (QString part : text.split(u',')) {
        if (OnTextToCheckListItem) OnTextToCheckListItem(part);
        for (int i = 0; i < items_.size(); ++i)
            if (items_[i].compare(part, Qt::CaseInsensitive) == 0) checked[i] = true;
    }
    return checked;
}

void TCheckListEdit::ShowChecked() {
    // The new text is not read back, as the text of an item may contain a comma.
    const QScopedValueRollback showing(showing_, true);
    setText(TextOfChecked());
    setToolTip(text());
    setCursorPosition(0);
}

void TCheckListEdit::SortItems() {
    QList<int> order(items_.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [this](int a, int b) { return items_[a].localeAwareCompare(items_[b]) < 0; });
    const QStringList items = items_;
    const QList<bool> checked = checked_;
    for (int i = 0; i < order.size(); ++i) {
        items_[i] = items[order[i]];
        checked_[i] = checked[order[i]];
    }
}

void TCheckListEdit::DropDown() {
    if (form_) return;
    if (Drop.DropSorted) SortItems();
    form_ = new TDropForm(*this, *button_);

    QSize size(Drop.DropWidth > 0 ? Drop.DropWidth : width(), Drop.DropHeight);
    if (Drop.AutoDropWidthSize) {
        const QSize items = form_->List->SizeForItems();
        const int bar =
            items.height() > size.height() ? form_->List->verticalScrollBar()->sizeHint().width() : 0;
        size.setWidth(qMax(size.width(), items.width() + bar));
    }
    form_->List->SetColumns(Drop.DropColumns, size.width());

    const QRect edit(mapToGlobal(QPoint()), this->size());
    const QRect area = screen()->availableGeometry();
    bool up = Drop.DropDirection == TDropDirection::ddUp;
    if (edit.bottom() + size.height() > area.bottom()) up = true;
    if (edit.top() - size.height() < area.top()) up = false;
    const int left = qMax(area.left(), qMin(edit.left(), area.right() + 1 - size.width()));
    form_->setGeometry(QRect({left, up ? edit.top() - size.height() : edit.bottom() + 1}, size));
    form_->show();
    form_->List->setFocus();
}

void TCheckListEdit::CloseUp() {
    if (!form_) return;
    TDropForm* form = form_;
    form_ = nullptr;  // as `hide` calls this function again
    form->hide();
    form->deleteLater();
    Q_EMIT Close();
}

void TCheckListEdit::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    button_->setGeometry(width() - ButtonWidth - FrameWidth, FrameWidth, ButtonWidth,
                         height() - 2 * FrameWidth);
}

void TCheckListEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Down || event->key() == Qt::Key_F4) {
        DropDown();
        return;
    }
    QLineEdit::keyPressEvent(event);
}

}  // namespace controls
