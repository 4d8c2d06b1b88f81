#pragma once

#include <QHash>
#include <QWidget>

class QStackedWidget;
class QTabBar;

namespace controls {
class TNoteLine;
}

namespace tradeprog {

class TQueryPage;

/// The pages with their tabs, and the area beside them. Saves the column widths of all lists.
class TPageControl : public QWidget {
    Q_OBJECT
public:
    explicit TPageControl(QWidget* side);

    /// Adds a page before the one with the caption `before`, or at the end. A page without a tab can be shown
    /// with `Show`.
    void Add(const QString& caption, QWidget* page, bool hasTab = true, const QString& before = {});
    void SetTabVisible(const QWidget* page, bool on);
    void Show(const QWidget* page);
    void Show(int place);
    /// Shows the next or previous page that has a tab, going round at the ends.
    void Step(int direction);
    /// The shown page; nullptr if it has no list.
    TQueryPage* Active() const;
    QWidget* Stack() const;

    /// Shows a text on the line below the pages.
    void ShowNotice(const QString& text);
    /// Saves the column widths of the lists in which they have changed.
    bool StoreWidths(QString* error);

Q_SIGNALS:
    void Changed();

private:
    QHash<QString, QString> stored_;  // widths as they were loaded or last saved, by list
    QTabBar* PageControl1;
    QStackedWidget* pages_;
    controls::TNoteLine* notice_;
};

}  // namespace tradeprog
