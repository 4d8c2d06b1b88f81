#pragma once

#include <QWidget>

class QCheckBox;
class QLabel;

namespace tradeprog {

struct TClientSettings;

/// The line at the bottom: the user, the exchange's state, the server's last words, a hint.
class TStatusBar : public QWidget {
public:
    explicit TStatusBar(const TClientSettings& settings);

    void ShowUser(const QString& text);
    /// `isLost`: prices on the screen may be old.
    void ShowExchange(const QString& state, bool isLost);
    void ShowResponse(const QString& text);
    const QString& GetResponse() const { return response_; }
    /// Stands in the place of the server's words until it is over.
    void ShowAwaited(const QString& text);
    void ShowHint(const QString& text);
    void ShowUsualHint();
    /// The user can hide it.
    void SetBoard(QWidget* board);

private:
    void ShowWords();

    QString response_, awaited_;
    QLabel *PanelUser, *PanelFutureStatus, *PanelHint, *PanelResponse;
    QCheckBox* CheckBox1;
};

}  // namespace tradeprog
