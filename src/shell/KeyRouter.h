#pragma once

#include <QObject>
#include <QWidget>

#include <functional>

namespace shell {

/// Gets each key pressed in the main window before the focused widget does. The key goes to the active
/// component. If that doesn't use it, a letter or digit opens the keyboard wizard. Text fields keep their
/// keys.
class TKeyRouter : public QObject {
    Q_OBJECT
public:
    explicit TKeyRouter(QWidget& mainForm);

    /// Passes a key to the active component, and returns whether that has used it.
    std::function<bool(int key)> OnKey;
    std::function<void(const QString& text)> OnText;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget& mainForm_;
};

}  // namespace shell
