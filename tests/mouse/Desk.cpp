#include "Desk.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QRegularExpression>
#include <QTabBar>
#include <QTest>

#include <algorithm>

namespace {

const struct {
    QString Window, Program;
    bool HasOrderWindow = true;
} Desks[] = {{QStringLiteral("tillbrook"), QStringLiteral("tillbrook")},
             {QStringLiteral("tillbrook-unasked"), QStringLiteral("tillbrook-unasked")},
             {QStringLiteral("tillbrook-quick"), QStringLiteral("tillbrook-quick-unasked")},
             {QStringLiteral("tillbrook-lists"), QStringLiteral("tillbrook-unasked"), false},
             {QStringLiteral("terminal"), QStringLiteral("terminal")},
             {QStringLiteral("terminal-trader"), QStringLiteral("terminal-trader")},
             {QStringLiteral("terminal-lists"), QStringLiteral("terminal"), false}};

}  // namespace

TDesk TDesk::Open(const QString& window, unsigned seed) {
    const auto desk = std::ranges::find(Desks, window, [](const auto& each) { return each.Window; });
    return {TProgram::Start(desk->Program, seed), desk->HasOrderWindow};
}

QStringList TDesk::GetWindows() {
    QStringList names;
    for (const auto& desk : Desks)
        names += desk.Window;
    return names;
}

bool TDesk::EnterOrder(const QString& code) const {
    if (!HasOrderWindow) return true;
    const TOrder order{true, true, code, double(UsualPrice), 1};
    if (!Program->Look().IsOpen) return Program->Open(order), false;
    for (const TStep& step : Program->GetSteps(order)) {
        Program->Click(step.Field);
        if (Program->Look().Field != step.Field) continue;  // this window has buttons instead of the field
        QWidget* const field = QApplication::focusWidget();
        if (step.How == EHow::Choose) static_cast<QComboBox*>(field)->setCurrentText(step.Text);
        if (step.How != EHow::Type && step.How != EHow::Find) continue;
        QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(field, step.Text);
    }
    return true;
}

void TDesk::Turn() const {
    static const QRegularExpression lists(QStringLiteral("委托查询|持仓查询|订货查询"));
    for (QWidget* widget : QApplication::allWidgets()) {
        if (!widget->isVisible()) continue;
        auto* const button = qobject_cast<QAbstractButton*>(widget);
        if (button && button->text() == QStringLiteral("快捷下单")) return button->click();
        auto* const pages = qobject_cast<QTabBar*>(widget);
        if (HasOrderWindow || !pages || !pages->tabText(pages->currentIndex()).contains(lists)) continue;
        int page = pages->currentIndex();
        do
            page = (page + 1) % pages->count();
        while (!pages->tabText(page).contains(lists));
        pages->setCurrentIndex(page);
    }
}
