#include "tradeprog/windows/SoftKeyBoardForm.h"

#include <algorithm>

#include <QAbstractButton>
#include <QGridLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QRandomGenerator>
#include <QScreen>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"

namespace tradeprog {

TSoftKeyBoardForm::TSoftKeyBoardForm(QLineEdit& edit) : TFormVSkin(edit.window()) {
    setWindowTitle(QStringLiteral("数字软键盘"));
    btnMin->hide();
    btnNormal->hide();

    QString digits = QStringLiteral("0123456789");
    std::shuffle(digits.begin(), digits.end(), *QRandomGenerator::system());
    auto* keys = new QGridLayout(pnlClient);
    keys->setContentsMargins(3, 3, 3, 3);
    keys->setSpacing(1);
    const auto add = [&](const QString& caption) {
        auto* key = new QPushButton(caption);
        key->setFixedSize(50, controls::theme::ButtonHeight);
        key->setAutoDefault(false);  // Enter must not repeat the last digit, as nobody would see that
        keys->addWidget(key, keys->count() / 3, keys->count() % 3);
        return key;
    };
    for (const QChar digit : digits)
        connect(add(digit), &QPushButton::clicked, &edit, [&edit, digit] { edit.insert(digit); });
    QPushButton* const ok = add(QStringLiteral("确定"));
    controls::PressByEnter(*ok);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(add(QStringLiteral("后退")), &QPushButton::clicked, &edit, &QLineEdit::backspace);
    keys->itemAt(0)->widget()->setFocus();
    if (edit.isModified())
        edit.end(false);
    else  // a password that was used already: the next digit replaces it
        edit.selectAll();
}

void ShowSoftKeyboard(const QPoint& point, QLineEdit& edit) {
    TSoftKeyBoardForm keyboard(edit);
    keyboard.adjustSize();
    const QRect room = edit.screen()->availableGeometry();
    keyboard.move(std::max(room.left(), std::min(point.x(), room.right() + 1 - keyboard.width())),
                  std::max(room.top(), std::min(point.y(), room.bottom() + 1 - keyboard.height())));
    keyboard.exec();
}

}  // namespace tradeprog
