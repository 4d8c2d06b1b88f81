#pragma once

#include <QWidget>

class QCheckBox;
class QLabel;

namespace tradeprog {

struct TClientSettings;

/// The line at the bottom: the user, the state of the exchange, the server's last answer and a hint.
class TStatusBar : public QWidget {
public:
    explicit TStatusBar(const TClientSettings& settings);

    void ShowUser(const QString& text);
    /// `isLost`: quotes are interrupted, so that the prices on the screen may be old.
    void ShowExchange(const QString& state, bool isLost);
    void ShowResponse(const QString& text);
    const QString& GetResponse() const { return response_; }
    /// Shows a text instead of the server's answer, until it is called with an empty one.
    void ShowAwaited(const QString& text);
    void ShowHint(const QString& text);
    void ShowUsualHint();
    /// Adds a check box that hides the price board.
    void SetBoard(QWidget* board);

private:
    void ShowWords();

    QString response_, awaited_;
    QLabel *PanelUser, *PanelFutureStatus, *PanelHint, *PanelResponse;
    QCheckBox* CheckBox1;
};

}  // namespace tradeprog
