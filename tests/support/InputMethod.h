#pragma once

#include <QApplication>
#include <QInputMethodQueryEvent>
#include <QLineEdit>

/// Whether an input method, if there is one, is used for typing in the field.
inline bool TakesInputMethod(QWidget& field) {
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QApplication::sendEvent(field.focusProxy() ? field.focusProxy() : &field, &query);
    return query.value(Qt::ImEnabled).toBool();
}

/// The editable fields of the window that use an input method.
inline QList<QLineEdit*> LinesWithInputMethod(const QWidget& window) {
    QList<QLineEdit*> lines = window.findChildren<QLineEdit*>();
    lines.removeIf([](QLineEdit* line) { return line->isReadOnly() || !TakesInputMethod(*line); });
    return lines;
}
