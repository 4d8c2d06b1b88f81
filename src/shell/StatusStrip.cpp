#include "shell/StatusStrip.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QTextDocument>

#include "controls/skin/Theme.h"

namespace shell {

namespace theme = controls::theme;

namespace {

constexpr int Height = 26;
constexpr int TicksPerLine = 12;
constexpr int TicksOfInfo = 20;

/// Shows a coloured dot and the name for each quote server.
class TStatusLights : public QWidget {
public:
    explicit TStatusLights(QWidget* parent) : QWidget(parent) {
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    }

    void Set(const std::vector<datacenter::TSessionStatus>& status) {
        const bool same =
            std::equal(status.begin(), status.end(), status_.begin(), status_.end(),
                       [](const auto& a, const auto& b) { return a.State == b.State && a.Name == b.Name; });
        status_ = status;
        QStringList lines;
        for (const datacenter::TSessionStatus& session : status_)
            lines.append(QStringLiteral("%1  %2  %3  %4  %5")
                             .arg(session.Name, session.Address, TStatusStrip::StateText(session.State),
                                  LastSign(session), session.Loss));
        setToolTip(Qt::convertFromPlainText(lines.join(u'\n')));
        if (same) return;
        updateGeometry();
        update();
    }

    QSize sizeHint() const override {
        int width = 0;
        for (const datacenter::TSessionStatus& session : status_)
            width += EntryWidth(session);
        return {width, Height};
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        int left = 0;
        for (const datacenter::TSessionStatus& session : status_) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(Color(session.State));
            painter.drawEllipse(QRectF(left, height() / 2.0 - Dot / 2.0, Dot, Dot));
            painter.setPen(theme::Text);
            painter.drawText(QRect(left + Dot + Gap, 0, EntryWidth(session), height()), Qt::AlignVCenter,
                             session.Name);
            left += EntryWidth(session);
        }
    }

private:
    static constexpr int Dot = 8;
    static constexpr int Gap = 5;

    static QColor Color(datacenter::ESessionState state) {
        if (state == datacenter::ESessionState::Ready) return {62, 190, 90};
        return state == datacenter::ESessionState::Offline ? QColor(214, 60, 60) : QColor(230, 170, 50);
    }
    static QString LastSign(const datacenter::TSessionStatus& session) {
        if (session.LastFrame == 0) return QStringLiteral("还没有数据");
        const qint64 age = qMax<qint64>(0, qint64(foundation::PcNow()) - session.LastFrame);
        return age < 60 ? QStringLiteral("最后数据 %1 秒前").arg(age)
                        : QStringLiteral("最后数据 %1 分钟前").arg(age / 60);
    }
    int EntryWidth(const datacenter::TSessionStatus& session) const {
        return Dot + Gap + fontMetrics().horizontalAdvance(session.Name) + 14;
    }

    std::vector<datacenter::TSessionStatus> status_;
};

/// A line of text that is cut off if there isn't enough room.
class TTickerLine : public QLabel {
public:
    using QLabel::QLabel;

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter(this).drawText(rect(), Qt::AlignVCenter,
                                fontMetrics().elidedText(text(), Qt::ElideRight, width()));
    }
};

}  // namespace

TStatusStrip::TStatusStrip(QWidget* parent)
    : QWidget(parent),
      lights_(new TStatusLights(this)),
      ticker_(new TTickerLine(this)),
      user_(new QLabel(this)),
      clock_(new QLabel(this)) {
    setFixedHeight(Height);
    setAutoFillBackground(true);
    QPalette colors = palette();
    colors.setColor(QPalette::Window, theme::Raised);
    setPalette(colors);
    ticker_->installEventFilter(this);
    ticker_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(theme::Margin, 0, theme::Margin, 0);
    row->setSpacing(16);
    row->addWidget(lights_);
    row->addWidget(ticker_, 1);
    row->addWidget(user_);
    row->addWidget(clock_);
    clock_->setToolTip(QStringLiteral("市场时间"));
}

QString TStatusStrip::StateText(datacenter::ESessionState state) {
    switch (state) {
        case datacenter::ESessionState::Offline:
            return QStringLiteral("未连接");
        case datacenter::ESessionState::Connecting:
            return QStringLiteral("正在连接");
        case datacenter::ESessionState::LoggingIn:
            return QStringLiteral("正在登录");
        case datacenter::ESessionState::Loading:
            return QStringLiteral("正在读取行情");
        case datacenter::ESessionState::Ready:
            return QStringLiteral("已连接");
    }
    return {};
}

void TStatusStrip::SetStatus(const std::vector<datacenter::TSessionStatus>& status) {
    static_cast<TStatusLights*>(lights_)->Set(status);
}

void TStatusStrip::SetUser(const QString& user) {
    user_->setText(user);
}

void TStatusStrip::SetTicker(const QList<pages::TTickerLine>& lines,
                             std::function<void(const QString&)> open) {
    open_ = std::move(open);
    if (lines == lines_) return;
    lines_ = lines;
    line_ = 0;
    if (ticksLeft_ <= TicksPerLine) ticksLeft_ = 0;
}

void TStatusStrip::ShowInfo(const QString& text) {
    ShowLine({text});
    ticksLeft_ = TicksOfInfo;
}

void TStatusStrip::ShowLine(const pages::TTickerLine& line) {
    ticker_->setText(line.Text);
    ticker_->setToolTip(line.Text.isEmpty() ? QString() : Qt::convertFromPlainText(line.Text));
    key_ = open_ ? line.Key : QString();
    ticker_->setCursor(key_.isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
}

bool TStatusStrip::eventFilter(QObject* watched, QEvent* event) {
    if (watched == ticker_ && event->type() == QEvent::MouseButtonRelease && !key_.isEmpty() &&
        static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
        open_(key_);
    return QWidget::eventFilter(watched, event);
}

void TStatusStrip::Tick(foundation::TSec1900 marketTime) {
    clock_->setText(foundation::FromSec1900(marketTime).toString(QStringLiteral("HH:mm:ss")));
    if (--ticksLeft_ > 0) return;
    ticksLeft_ = TicksPerLine;
    ShowLine(lines_.isEmpty() ? pages::TTickerLine() : lines_[line_++ % lines_.size()]);
}

}  // namespace shell
