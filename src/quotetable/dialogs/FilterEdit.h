#pragma once

#include <QLineEdit>

class QAbstractItemView;

namespace quotetable {

/// The filter field below a list. A letter or digit typed in the list starts a new filter. While the user
/// types in the field, the arrow keys move through the list, and Enter chooses the current line.
class TFilterEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit TFilterEdit(QAbstractItemView& list);

    /// Letters typed in this control go to the filter as well.
    void TakeLettersOf(QWidget& control) { control.installEventFilter(this); }
    /// Whether the text or its initials contain the filter, in any letter case.
    bool Accepts(const QString& text) const;

Q_SIGNALS:
    /// The user has pressed Enter, and the list has a current line.
    void Chosen();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Choose();

    QAbstractItemView& list_;
};

}  // namespace quotetable
