#pragma once

#include <QApplication>
#include <QInputMethodQueryEvent>
#include <QLineEdit>

/// Whether the field is typed with an input method, where there is one.
inline bool TakesInputMethod(QWidget& field) {
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QApplication::sendEvent(field.focusProxy() ? field.focusProxy() : &field, &query);
    return query.value(Qt::ImEnabled).toBool();
}

/// The lines of the window for which that is so.
inline QList<QLineEdit*> LinesWithInputMethod(const QWidget& window) {
    QList<QLineEdit*> lines = window.findChildren<QLineEdit*>();
    lines.removeIf([](QLineEdit* line) { return line->isReadOnly() || !TakesInputMethod(*line); });
    return lines;
}
