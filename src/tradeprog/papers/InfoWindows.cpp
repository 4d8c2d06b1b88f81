#include "tradeprog/papers/InfoWindows.h"

#include <QApplication>
#include <QBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPixmap>
#include <QPushButton>
#include <QTableWidget>

#include "controls/skin/Theme.h"
#include "dialogs/FormVSkin.h"
#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDesk.h"

namespace tradeprog::papers {

namespace theme = controls::theme;

namespace {

constexpr int RowHeight = 25, InfoWidth = 420, InfoHeight = 420;
constexpr QSize PictureSize{520, 360};

/// A window with one column of contents, which is deleted when it is closed.
class TInfoForm : public dialogs::TFormVSkin {
public:
    TInfoForm(const QString& title, QWidget* parent)
        : TFormVSkin(parent), Column(new QVBoxLayout(pnlClient)) {
        setWindowTitle(title);
        setAttribute(Qt::WA_DeleteOnClose);
        ClosesByEscape = true;
        btnMin->hide();
        btnNormal->hide();
        Column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
        Column->setSpacing(theme::Spacing);
    }
    QVBoxLayout* Column;
};

/// Reads names and values. A repeated name keeps its place, but gets the later value.
QList<std::pair<QString, QString>> ReadInfo(const QString& answer) {
    QList<std::pair<QString, QString>> rows;
    for (const auto& [name, value] : ReadFunds(answer)) {
        const auto known = std::ranges::find(rows, name, &std::pair<QString, QString>::first);
        if (known == rows.end())
            rows.append({name, value});
        else
            known->second = value;
    }
    return rows;
}

void ShowRows(QTableWidget& list, const QList<std::pair<QString, QString>>& rows) {
    list.setRowCount(int(rows.size()));
    for (int row = 0; row < rows.size(); ++row) {
        list.setItem(row, 0, new QTableWidgetItem(rows[row].first));
        list.setItem(row, 1, new QTableWidgetItem(rows[row].second));
    }
    list.resizeColumnToContents(0);
}

}  // namespace

void ShowClientInfo(TOrderDesk& desk, QWidget* parent) {
    // The window opens before the answer: later it would take the focus from an order that is being typed.
    auto* form = new TInfoForm(QStringLiteral("客户信息"), parent);
    auto* title = new QLabel(QStringLiteral("交易商基本信息"));
    QFont bold = title->font();
    bold.setBold(true);
    title->setFont(bold);
    auto* list = new QTableWidget(0, 2);
    list->horizontalHeader()->hide();
    list->horizontalHeader()->setStretchLastSection(true);
    list->verticalHeader()->hide();
    list->verticalHeader()->setDefaultSectionSize(RowHeight);
    list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    ShowRows(*list, {{QStringLiteral("正在查询..."), {}}});
    auto* back = new QPushButton(QStringLiteral("返   回"));
    QObject::connect(back, &QPushButton::clicked, form, &QWidget::close);
    form->Column->addWidget(title);
    form->Column->addWidget(list, 1);
    form->Column->addWidget(back, 0, Qt::AlignRight);
    form->resize(InfoWidth, InfoHeight);
    form->open();
    desk.Ask(form, OpClientInfo, {desk.Logon().User}, [form, list](const TServerAnswer& answer) {
        const auto rows = ReadInfo(answer.Text);
        if (answer.IsAnswered() && !trading::NamesFault(answer.Text) && !rows.isEmpty())
            return ShowRows(*list, rows);
        form->close();
        foundation::GetDialogs().Tell(QStringLiteral("取客户信息失败，请重试！"));
    });
}

void ShowHotline(const TClientSettings& settings, QWidget* parent) {
    auto* form = new TInfoForm(QStringLiteral("客服热线"), parent);
    for (const QString& line : {QStringLiteral("版本: ") + QApplication::applicationVersion(),
                                settings.MainTel, settings.Techtel, settings.ServeTel}) {
        auto* label = new QLabel(line);
        label->setTextFormat(Qt::PlainText);
        label->setTextInteractionFlags(Qt::TextSelectableByMouse);
        form->Column->addWidget(label);
    }
    form->setMinimumWidth(280);
    form->open();
}

void ShowAboutPicture(QWidget* parent) {
    const QString path = platform::AppPath(QStringLiteral("About.jpg"));
    const QPixmap picture(path);
    if (picture.isNull()) return foundation::GetDialogs().ShowMessage(QStringLiteral("没有找到") + path);
    auto* form = new TInfoForm(QStringLiteral("关于我们"), parent);
    auto* label = new QLabel;
    label->setFixedSize(PictureSize);
    label->setPixmap(picture.scaled(PictureSize, Qt::KeepAspectRatio, Qt::SmoothTransformation));
    label->setAlignment(Qt::AlignCenter);
    form->Column->setContentsMargins(0, 0, 0, 0);
    form->Column->addWidget(label);
    form->show();
}

}  // namespace tradeprog::papers
