#pragma once

#include <QWidget>

#include "platform/IniFile.h"

class QStackedWidget;
class QTabBar;

namespace controls {
class TNoteLine;
}

namespace tradeprog {

class TQueryPage;

/// The pages under their tabs, with room for what stands beside them. Keeps the widths of all lists in a
/// file.
class TPageControl : public QWidget {
    Q_OBJECT
public:
    explicit TPageControl(QWidget* side);

    /// In front of the page with the caption `before`, else at the end. Without a tab it is there for Show.
    void Add(const QString& caption, QWidget* page, bool hasTab = true, const QString& before = {});
    void SetTabVisible(const QWidget* page, bool on);
    void Show(const QWidget* page);
    void Show(int place);
    /// The next tab, or the one before; round at the ends.
    void Step(int direction);
    /// nullptr for a page that shows no list.
    TQueryPage* Active() const;
    QWidget* Stack() const;

    /// On the line under the pages.
    void ShowNotice(const QString& text);
    bool StoreWidths(QString* error) const;

Q_SIGNALS:
    void Changed();

private:
    const platform::TIniFile widths_;  // as they were at the start
    QTabBar* PageControl1;
    QStackedWidget* pages_;
    controls::TNoteLine* notice_;
};

}  // namespace tradeprog
