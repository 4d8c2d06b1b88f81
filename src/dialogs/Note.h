#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "foundation/Dialogs.h"

class QPlainTextEdit;
class QPushButton;

namespace dialogs {

/// Orders are entered here, or codes: no note covers it.
void KeepClear(QWidget& form);
bool IsKeptClear(const QWidget& form);

/// What comes by itself, while the user may be typing an order. It stands in front of all windows, beside the
/// places that KeepClear names and beside questions, and never has the keyboard: no key that was meant for an
/// order closes it unread. It gathers what comes while it is open, the newest first but for what is Urgent,
/// which stands above the rest; and it can be read and closed beside a question too.
class TNote : public TFormVSkin {
    Q_OBJECT
public:
    /// Milliseconds, until a click closes it and until what is Passing has gone.
    inline static int UnreadFor = 1500, PassingFor = 6000;

    /// Opens in a corner of the owner, or of the screen while that is hidden.
    TNote(const QString& title, QWidget& owner);

    /// When it holds nothing but what is Passing, the note goes by itself.
    void Add(const QString& text, foundation::ENews news = foundation::ENews::UntilClosed);

private:
    void Insert(const QString& entry, bool isUrgent);
    /// So high that the newest text can be seen as a whole with all that is urgent, or else some before it.
    void GrowFor(const QString& entry, bool isUrgent);
    /// Whatever opens or closes beside it.
    void Follow();
    void FindPlace();
    void EnableClosing(bool on);

    QPlainTextEdit* text_;
    QPushButton* close_;
    QTimer unread_, passing_, follow_;
    QRect owner_;                    // when the place was chosen
    int urgentEnd_ = 0;              // in the text: there the rest begins
    int urgent_ = 0, gathered_ = 0;  // heights of the urgent texts and of all
};

}  // namespace dialogs
