#include "details/BlockTable.h"

#include <QKeyEvent>
#include <QTimerEvent>

#include "controls/WheelNotches.h"
#include "details/CellDrawing.h"

namespace details {

namespace {

constexpr int LiveRepaintInterval = 330;
constexpr quint64 KeyInterval = 100;

/// Shared by all tables, as there is one keyboard.
TKeyPace& KeyPace() {
    static TKeyPace pace;
    return pace;
}

}  // namespace

bool TKeyPace::Pass(quint64 time) {
    if (time != 0 && time >= last_ && time - last_ <= KeyInterval) return false;
    if (time != 0) last_ = time;
    return true;
}

TBlockTable::TBlockTable(QWidget* parent) : QWidget(parent) {
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void TBlockTable::SetRows(const ITableRows* rows) {
    rows_ = rows;
    ShowNewest();
}

void TBlockTable::SetColumns(TTableColumns columns) {
    columns_ = std::move(columns);
    KeepInRange();
    update();
}

void TBlockTable::SetLook(const TDealLook& look) {
    look_ = look;
    update();
}

void TBlockTable::SetFontFamily(const QString& family) {
    family_ = family;
    update();
}

void TBlockTable::SetTitle(const QString& title, bool always) {
    title_ = title;
    alwaysTitle_ = always;
    update();
}

void TBlockTable::SetValid(bool valid) {
    valid_ = valid;
    update();
}

bool TBlockTable::ShowsTitle() const {
    return alwaysTitle_ || !look_.NewStyle;
}

int TBlockTable::TitleHeight() const {
    if (!ShowsTitle()) return 0;
    return title_.isEmpty() ? 22 : RowFont(family_, 14, true)->Height() + 3;
}

TBlockTable::TGeometry TBlockTable::Geometry() const {
    TGeometry geometry;
    const auto font = RowFont(family_, 10, !look_.NewStyle);
    geometry.TitleHeight = TitleHeight();
    geometry.HeadingTop = ShowsTitle() ? geometry.TitleHeight : 3;
    geometry.RowsTop = geometry.HeadingTop + font->Height() + 2;
    geometry.RowHeight = font->Height() + 2;
    geometry.Lines = std::max(0, height() - geometry.RowsTop) / geometry.RowHeight;
    const int design = columns_.empty() ? 1 : columns_.back().Offset + columns_.back().Width;
    geometry.Blocks = std::max(1, width() / design);
    geometry.Scale = double(width() - 3 * geometry.Blocks + 1) / geometry.Blocks / design;
    geometry.BlockWidth = std::max(1, qRound(design * geometry.Scale));
    return geometry;
}

int TBlockTable::PageRows() const {
    const TGeometry geometry = Geometry();
    return std::max(1, geometry.Lines * geometry.Blocks);
}

int TBlockTable::RowAt(const QPoint& point) const {
    const TGeometry geometry = Geometry();
    if (point.y() < geometry.RowsTop - 1 || point.x() < 0) return -1;
    const int line = (point.y() - geometry.RowsTop + 1) / geometry.RowHeight;
    const int block = point.x() / (geometry.BlockWidth + 3);
    const int row = first_ + block * geometry.Lines + line;
    return line < geometry.Lines && block < geometry.Blocks && row < Count() ? row : -1;
}

void TBlockTable::KeepInRange() {
    first_ = std::clamp(first_, 0, std::max(0, Count() - PageRows()));
}

void TBlockTable::ShowNewest() {
    pending_ = NoStep;
    lastCount_ = Count();
    current_ = Count() - 1;
    first_ = Count();
    KeepInRange();
    update();
}

void TBlockTable::RowsInserted(int count) {
    first_ += count;
    current_ += count;
    lastCount_ = Count();
    // Done only once: later answers don't move the rows again.
    if (const int step = std::exchange(pending_, NoStep); step != NoStep && count > 0) {
        if (step == WheelUp)
            ScrollBy(-1);
        else
            MoveBy(step);
    }
    KeepInRange();
    update();
}

void TBlockTable::RowsAppended() {
    const int count = Count();
    const int page = PageRows();
    const bool wasAtEnd = first_ + page >= lastCount_;
    if (current_ == lastCount_ - 1) {
        current_ = count - 1;
        if (wasAtEnd) first_ = std::max(first_, count - page);
    }
    lastCount_ = count;
    KeepInRange();
    if (!repaint_.isActive()) repaint_.start(LiveRepaintInterval, this);
}

void TBlockTable::timerEvent(QTimerEvent* event) {
    if (event->timerId() != repaint_.timerId()) return QWidget::timerEvent(event);
    repaint_.stop();
    update();
}

void TBlockTable::SetCurrentRow(int row) {
    MoveCurrent(row);
    update();
}

void TBlockTable::MoveCurrent(int row) {
    current_ = std::clamp(row, 0, std::max(0, Count() - 1));
    const int page = PageRows();
    if (current_ < first_) first_ = current_;
    if (current_ >= first_ + page) first_ = current_ - page + 1;
}

void TBlockTable::AskForOlder(int step) {
    pending_ = LoadOlder && LoadOlder() ? step : NoStep;
}

bool TBlockTable::ScrollBy(int rows) {
    const int before = first_;
    first_ += rows;
    KeepInRange();
    if (Count() > 0) current_ = std::clamp(current_, first_, std::min(Count(), first_ + PageRows()) - 1);
    update();
    return first_ != before;
}

bool TBlockTable::MoveBy(int key) {
    const int count = Count();
    const int lines = std::max(1, Geometry().Lines);
    const int page = PageRows();
    const int last = count - 1;
    switch (key) {
        case Qt::Key_Up:
            if (current_ <= 0) {
                AskForOlder(key);
                return true;
            }
            MoveCurrent(current_ - 1);
            break;
        case Qt::Key_Left:
            if (current_ <= 0) {
                AskForOlder(key);
                return true;
            }
            current_ = std::max(0, current_ - lines);
            if (current_ < first_) first_ = std::max(0, first_ - lines);
            break;
        case Qt::Key_PageUp:
            if (first_ <= 0) {
                AskForOlder(key);
                return true;
            }
            first_ = std::max(0, first_ - page);
            current_ = first_;
            break;
        case Qt::Key_Down:
            if (current_ < last) MoveCurrent(current_ + 1);
            break;
        case Qt::Key_Right:
            if (current_ >= last) break;
            current_ = std::min(last, current_ + lines);
            if (current_ >= first_ + page) first_ = std::min(first_ + lines, std::max(0, count - page));
            break;
        case Qt::Key_PageDown:
            if (first_ < count - page) {
                first_ = std::min(first_ + page, count - page);
                current_ = std::min(first_ + page, count) - 1;
            } else {
                current_ = last;
            }
            break;
        default:
            return false;
    }
    update();
    return true;
}

void TBlockTable::keyPressEvent(QKeyEvent* event) {
    static const QList<int> keys{Qt::Key_Up,    Qt::Key_Down,   Qt::Key_Left,
                                 Qt::Key_Right, Qt::Key_PageUp, Qt::Key_PageDown};
    if (!valid_ || !keys.contains(event->key())) return QWidget::keyPressEvent(event);
    if (KeyPace().Pass(event->timestamp())) MoveBy(event->key());
}

void TBlockTable::mousePressEvent(QMouseEvent* event) {
    if (!valid_) return;
    setFocus(Qt::MouseFocusReason);
    if (event->button() == Qt::RightButton) {
        Q_EMIT RightClicked();
    } else if (event->button() == Qt::LeftButton) {
        const int row = RowAt(event->position().toPoint());
        if (row >= 0) SetCurrentRow(row);
    }
}

void TBlockTable::wheelEvent(QWheelEvent* event) {
    event->accept();
    if (!valid_) return;
    const int notches = controls::TakeNotches(*this, *event);
    if (notches == 0 || ScrollBy(-notches) || notches < 0) return;
    AskForOlder(WheelUp);
}

void TBlockTable::resizeEvent(QResizeEvent* event) {
    // If the newest row is the current one, it stays on screen.
    const bool showsEnd = current_ == Count() - 1;
    QWidget::resizeEvent(event);
    if (showsEnd) first_ = Count();
    KeepInRange();
}

}  // namespace details
