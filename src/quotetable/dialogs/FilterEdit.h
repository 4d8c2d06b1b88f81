#pragma once

#include <QLineEdit>

class QAbstractItemView;

namespace quotetable {

/// The filter below a list. Letters and digits typed beside it begin it anew, the arrow keys go on moving
/// through the list, and Enter takes the current line.
class TFilterEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit TFilterEdit(QAbstractItemView& list);

    /// Letters typed in the control go into the filter too.
    void TakeLettersOf(QWidget& control) { control.installEventFilter(this); }
    /// Whether the text or its initials contain the filter, in any letter case.
    bool Accepts(const QString& text) const;

Q_SIGNALS:
    /// Enter while the list has a current line.
    void Chosen();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Choose();

    QAbstractItemView& list_;
};

}  // namespace quotetable
