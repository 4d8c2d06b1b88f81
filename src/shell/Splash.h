#pragma once

#include <QWidget>

namespace shell {

/// The picture behind the login window, with a text that says what the program is doing.
class TSplash : public QWidget {
    Q_OBJECT
public:
    TSplash();
    void SetState(const QString& text);
    /// Places the window over the free part of the picture.
    void Seat(QWidget& window) const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString state_;
};

}  // namespace shell
