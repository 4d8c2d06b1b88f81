#pragma once

#include <QPushButton>

namespace tradedesk {

/// A high button that sends an order. A double click presses it only once, and Enter in another field doesn't
/// press it.
class TOrderButton : public QPushButton {
    Q_OBJECT
public:
    TOrderButton(const QString& caption, const QColor& color);

    /// Says why the order can't be sent now; an empty text if it can. The button is grey then, and tells the
    /// user when he presses it. It isn't disabled: while the answer to the order before is still to come, the
    /// keys of a user who types ahead would reach the next button, and send another order.
    void SetObstacle(const QString& text);
    bool HasObstacle() const { return !obstacle_.isEmpty(); }

Q_SIGNALS:
    /// The user has pressed the button, and nothing prevents the order.
    void Wanted();

private:
    const QColor color_;
    QString obstacle_;
};

/// The obstacle while an order has no answer yet.
QString WaitingObstacle();

}  // namespace tradedesk
