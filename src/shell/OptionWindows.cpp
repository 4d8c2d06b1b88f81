#include "shell/OptionWindows.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTimer>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "controls/skin/Theme.h"
#include "foundation/Log.h"
#include "foundation/Times.h"
#include "shell/Brand.h"
#include "shell/StatusStrip.h"

namespace shell {

namespace theme = controls::theme;

namespace {

constexpr int MostLogLines = 1000;
constexpr int RefreshInterval = 500;

QVBoxLayout* ClientLayout(QWidget* client) {
    auto* layout = new QVBoxLayout(client);
    layout->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    layout->setSpacing(theme::Spacing);
    return layout;
}

}  // namespace

TfrmNetLog::TfrmNetLog(QWidget* parent) : TFormVSkin(parent), lines_(new QPlainTextEdit(pnlClient)) {
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(QStringLiteral("网络日志"));
    resize(680, 420 + theme::CaptionHeight);
    lines_->setReadOnly(true);
    lines_->setMaximumBlockCount(MostLogLines);
    lines_->setPlainText(foundation::GetNetLog().join(u'\n'));
    lines_->moveCursor(QTextCursor::End);
    ClientLayout(pnlClient)->addWidget(lines_);
    foundation::SetNetLogListener([this](const QString& line) { lines_->appendPlainText(line); });
}

TfrmNetLog::~TfrmNetLog() {
    foundation::SetNetLogListener({});
}

TfrmNetStatus::TfrmNetStatus(const datacenter::TMarketData& market, QWidget* parent)
    : TFormVSkin(parent), market_(market), sessions_(new QTreeWidget(pnlClient)) {
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(QStringLiteral("网络状态"));
    resize(620, 220 + theme::CaptionHeight);
    sessions_->setRootIsDecorated(false);
    sessions_->setHeaderLabels({QStringLiteral("服务器"), QStringLiteral("地址"), QStringLiteral("状态"),
                                QStringLiteral("最后数据"), QStringLiteral("重试次数")});
    const int widths[] = {100, 180, 110, 110};
    for (int column = 0; column < 4; ++column)
        sessions_->setColumnWidth(column, widths[column]);
    sessions_->header()->setStretchLastSection(true);
    sessions_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    ClientLayout(pnlClient)->addWidget(sessions_);
    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &TfrmNetStatus::Fill);
    timer->start(RefreshInterval);
    Fill();
}

void TfrmNetStatus::Fill() {
    const std::vector<datacenter::TSessionStatus> status = market_.GetStatus();
    const auto fromPcToBeijing = foundation::BeijingNow() - foundation::PcNow();
    while (sessions_->topLevelItemCount() > static_cast<int>(status.size()))
        delete sessions_->takeTopLevelItem(0);
    for (int row = 0; row < static_cast<int>(status.size()); ++row) {
        if (row == sessions_->topLevelItemCount()) sessions_->addTopLevelItem(new QTreeWidgetItem);
        const datacenter::TSessionStatus& session = status[row];
        const QString time = session.LastFrame == 0
                                 ? QStringLiteral("--")
                                 : foundation::FromSec1900(session.LastFrame + fromPcToBeijing)
                                       .toString(QStringLiteral("HH:mm:ss"));
        const QStringList texts{session.Name, session.Address, TStatusStrip::StateText(session.State), time,
                                QString::number(session.Retries)};
        for (int column = 0; column < texts.size(); ++column)
            sessions_->topLevelItem(row)->setText(column, texts[column]);
    }
}

TfrmAbout::TfrmAbout(QWidget* parent) : TFormVSkin(parent) {
    setAttribute(Qt::WA_DeleteOnClose);
    setModal(true);  // lets Escape close it
    setWindowTitle(QStringLiteral("关于 Quillon"));
    resize(380, 210 + theme::CaptionHeight);
    btnMin->hide();
    btnNormal->hide();
    auto* layout = ClientLayout(pnlClient);
    auto* logo = new QLabel;
    logo->setPixmap(Logo(56, devicePixelRatioF()));
    auto* name = new QLabel(QStringLiteral("Quillon 行情终端"));
    name->setFont(controls::UiFont(5));
    auto* version = new QLabel(QStringLiteral("版本 %1").arg(QCoreApplication::applicationVersion()));
    auto* owner = new QLabel(QStringLiteral("Oxbow Produce Exchange · Zorvan"));
    layout->addStretch();
    for (QWidget* line : {logo, name, version, owner})
        layout->addWidget(line, 0, Qt::AlignHCenter);
    layout->addStretch();
}

}  // namespace shell
