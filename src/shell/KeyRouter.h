#pragma once

#include <QObject>
#include <QWidget>

#include <functional>

namespace shell {

/// Sees every key pressed in the main window before the control that has the focus: the active component
/// first, then letters and digits open the keyboard wizard. Fields where the user writes text keep their
/// keys.
class TKeyRouter : public QObject {
    Q_OBJECT
public:
    explicit TKeyRouter(QWidget& mainForm);

    /// The active component's answer: true when it used the key.
    std::function<bool(int key)> OnKey;
    std::function<void(const QString& text)> OnText;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget& mainForm_;
};

}  // namespace shell
