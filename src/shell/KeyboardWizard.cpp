#include "shell/KeyboardWizard.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "controls/skin/Theme.h"
#include "dialogs/Note.h"

namespace shell {
namespace {
constexpr QSize Size{380, 320};
constexpr int BottomDistance = 34;
constexpr int MostHits = 200;
}  // namespace

TKeyboardWizard::TKeyboardWizard(TCodeSearch& search, QWidget* mainForm)
    : QWidget(mainForm),
      search_(search),
      edit_(new QLineEdit(this)),
      nothing_(new QLabel(QStringLiteral("没有匹配的代码或页面"), this)),
      list_(new QTreeWidget(this)) {
    hide();
    dialogs::KeepFreeOfNotes(*this);
    resize(Size);
    edit_->setFont(controls::UiFont(2));
    edit_->setInputMethodHints(Qt::ImhLatinOnly);
    edit_->setPlaceholderText(QStringLiteral("代码、名称或拼音首字母"));
    edit_->installEventFilter(this);
    list_->setColumnCount(3);
    list_->setHeaderHidden(true);
    list_->setRootIsDecorated(false);
    list_->setUniformRowHeights(true);
    list_->setFocusPolicy(Qt::NoFocus);
    list_->header()->setStretchLastSection(true);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(8, 8, 8, 8);
    layout->setSpacing(6);
    layout->addWidget(edit_);
    layout->addWidget(nothing_);
    layout->addWidget(list_, 1);
    connect(edit_, &QLineEdit::textChanged, this, &TKeyboardWizard::ShowMatches);
    connect(list_, &QTreeWidget::itemClicked, this, [this] { Choose(); });
}

void TKeyboardWizard::Open(const QString& text, const QStringList& pages) {
    search_.SetPages(pages);
    if (!isVisible()) focusBefore_ = parentWidget()->window()->focusWidget();
    move(parentWidget()->width() - width() - 12, parentWidget()->height() - height() - BottomDistance);
    show();
    raise();
    edit_->setText(text);
    edit_->setFocus();
    ShowMatches(text);
    edit_->deselect();
}

void TKeyboardWizard::ShowMatches(const QString& text) {
    hits_ = search_.Find(text, MostHits);
    list_->clear();
    QList<QTreeWidgetItem*> rows;
    for (const TSearchHit& hit : hits_) {
        auto* row = new QTreeWidgetItem({hit.Key, hit.Name, hit.Market});
        row->setForeground(0, QColor(240, 200, 60));
        row->setForeground(2, controls::theme::DimText);
        rows.append(row);
    }
    list_->addTopLevelItems(rows);
    list_->setColumnWidth(0, 110);
    list_->setColumnWidth(1, 150);
    if (!rows.isEmpty()) list_->setCurrentItem(rows.constFirst());
    nothing_->setVisible(rows.isEmpty() && !text.trimmed().isEmpty());
}

void TKeyboardWizard::Choose() {
    const int row = list_->indexOfTopLevelItem(list_->currentItem());
    if (row < 0) return;
    const TSearchHit hit = hits_[row];
    Close();
    if (hit.Code.IsEmpty())
        Q_EMIT PageChosen(hit.Name);
    else
        Q_EMIT CodeChosen(hit.Code);
}

void TKeyboardWizard::Close() {
    hide();
    if (focusBefore_ != nullptr) focusBefore_->setFocus();
}

bool TKeyboardWizard::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusOut && isVisible()) {
        // The focus has gone elsewhere. Clicks into the list don't take it.
        hide();
        return false;
    }
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(watched, event);
    auto* key = static_cast<QKeyEvent*>(event);
    switch (key->key()) {
        case Qt::Key_Escape:
            Close();
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            Choose();
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            QCoreApplication::sendEvent(list_, event);
            return true;
        default:
            return false;
    }
}

void TKeyboardWizard::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), controls::theme::Raised);
    painter.setPen(controls::theme::Border);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

}  // namespace shell
