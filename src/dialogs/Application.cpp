#include "dialogs/Application.h"

#include <QAbstractButton>
#include <QDialog>
#include <QKeyEvent>

#include <cstdlib>

#include "foundation/Dialogs.h"
#include "foundation/Log.h"

namespace dialogs {

void TUnhandledErrors::Report(const QString& message) {
    foundation::WriteLog(message);
    if (std::exchange(happened_, true)) return;
    try {
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("程序异常,程序将立即退出.建议您关闭一些暂时不用的程序后重新开启本程序.[%1]")
                .arg(message));
    } catch (...) {
        foundation::WriteLog(QStringLiteral("程序异常,内存不足,程序将立即退出."));
        std::_Exit(EXIT_FAILURE);
    }
}

bool IsHeldEnter(const QObject& receiver, const QEvent& event) {
    if (event.type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    return key.isAutoRepeat() && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) &&
           (qobject_cast<const QAbstractButton*>(&receiver) || qobject_cast<const QDialog*>(&receiver));
}

bool THeldKeys::IsUnmarkedRepeat(const QEvent& event) {
    const QEvent::Type type = event.type();
    if (type != QEvent::KeyRelease && type != QEvent::KeyPress && type != QEvent::ShortcutOverride)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (type != QEvent::KeyRelease)  // a finger takes longer
        return !key.isAutoRepeat() && key.timestamp() != 0 && key.timestamp() == releasedAt_ &&
               key.key() == releasedKey_;
    releasedKey_ = key.key();
    releasedAt_ = key.timestamp();
    return false;
}

void TNumberClicks::Follow(QObject* receiver, const QEvent& event) {
    if (event.type() == QEvent::MouseButtonDblClick) {
        field_ = qobject_cast<QLineEdit*>(receiver);
    } else if (event.type() == QEvent::MouseButtonRelease && field_ && receiver == field_) {
        bool isNumber = false;
        field_->text().toDouble(&isNumber);
        if (isNumber) field_->selectAll();
        field_ = nullptr;
    }
}

}  // namespace dialogs
