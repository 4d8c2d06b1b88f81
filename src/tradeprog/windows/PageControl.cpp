#include "tradeprog/windows/PageControl.h"

#include <QBoxLayout>
#include <QStackedWidget>
#include <QStyleOptionTab>
#include <QTabBar>
#include <QToolButton>

#include "controls/NoteLine.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradeprog/windows/QueryPages.h"

namespace tradeprog {
namespace {

const QString Widths = QStringLiteral("Widths");

/// The file with the column widths: one line for each list, with its name, "=" and the widths.
QString WidthsFile() {
    return platform::AppPath(QStringLiteral("Tillbrook.LVS.Dat"));
}

platform::TIniFile ReadWidths() {
    return platform::TIniFile::FromBytes("[Widths]\r\n" + platform::ReadWholeFile(WidthsFile()));
}

/// A tab bar whose current page may have no tab.
class TPageTabs : public QTabBar {
protected:
    void initStyleOption(QStyleOptionTab* option, int index) const override {
        QTabBar::initStyleOption(option, index);
        if (!isTabVisible(index)) *option = QStyleOptionTab();
    }
    void tabInserted(int index) override {
        QTabBar::tabInserted(index);
        for (QToolButton* scroll : findChildren<QToolButton*>())
            scroll->setFocusPolicy(Qt::NoFocus);
    }
};

}  // namespace

TPageControl::TPageControl(QWidget* side)
    : PageControl1(new TPageTabs), pages_(new QStackedWidget), notice_(new controls::TNoteLine) {
    PageControl1->setDrawBase(false);
    PageControl1->setExpanding(false);
    PageControl1->setFocusPolicy(Qt::NoFocus);
    pages_->setMinimumSize(200, 100);  // otherwise the widest page would decide
    // If a note took the click on a tab, the next order would be typed into the page that is still open.
    dialogs::KeepFreeOfNotes(*PageControl1);
    dialogs::PreferFreeOfNotes(*pages_);
    auto* left = new QVBoxLayout;
    left->setSpacing(0);
    left->addWidget(pages_, 1);
    left->addWidget(notice_);
    auto* middle = new QHBoxLayout;
    middle->setSpacing(0);
    middle->addLayout(left, 1);
    middle->addWidget(side);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(PageControl1);
    column->addLayout(middle, 1);
    connect(PageControl1, &QTabBar::currentChanged, this, [this](int place) {
        pages_->setCurrentIndex(place);
        Q_EMIT Changed();
    });
}

void TPageControl::Add(const QString& caption, QWidget* page, bool hasTab, const QString& before) {
    int place = 0;
    while (place < PageControl1->count() && PageControl1->tabText(place) != before)
        ++place;
    pages_->insertWidget(place, page);
    PageControl1->insertTab(place, caption);
    PageControl1->setTabVisible(place, hasTab);
    PageControl1->updateGeometry();  // otherwise a hidden bar keeps the height that it had without tabs
    const platform::TIniFile widths = ReadWidths();
    for (TReportList* list : page->findChildren<TReportList*>()) {
        list->ApplyWidths(widths.ReadString(Widths, list->objectName()));
        stored_[list->objectName()] = list->WidthsText();
    }
}

void TPageControl::SetTabVisible(const QWidget* page, bool on) {
    PageControl1->setTabVisible(pages_->indexOf(page), on);
}

void TPageControl::Show(const QWidget* page) {
    Show(pages_->indexOf(page));
}

void TPageControl::Show(int place) {
    PageControl1->setCurrentIndex(place);
}

void TPageControl::Step(int direction) {
    const int count = PageControl1->count();
    int place = PageControl1->currentIndex();
    do
        place = (place + direction + count) % count;
    while (!PageControl1->isTabVisible(place));
    Show(place);
}

TQueryPage* TPageControl::Active() const {
    return qobject_cast<TQueryPage*>(pages_->currentWidget());
}

QWidget* TPageControl::Stack() const {
    return pages_;
}

void TPageControl::ShowNotice(const QString& text) {
    notice_->Show(text.isEmpty() ? QStringList() : QStringList(text), controls::theme::ErrorText);
}

bool TPageControl::StoreWidths(QString* error) {
    const platform::TIniFile file = ReadWidths();
    QHash<QString, QString> present;
    QString text;
    for (const TReportList* list : pages_->findChildren<TReportList*>()) {
        const QString name = list->objectName(), widths = present[name] = list->WidthsText();
        text += name + u'=' + (widths == stored_[name] ? file.ReadString(Widths, name, widths) : widths) +
                QStringLiteral("\r\n");
    }
    const bool isSaved = platform::WriteFileSafely(WidthsFile(), platform::ToGbk(text), error);
    if (isSaved) stored_ = present;
    return isSaved;
}

}  // namespace tradeprog
