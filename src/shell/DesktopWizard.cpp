#include "shell/DesktopWizard.h"

#include <QComboBox>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QVBoxLayout>

#include <functional>

#include "controls/skin/Theme.h"
#include "shell/PageLoader.h"

namespace shell {

namespace theme = controls::theme;

namespace {

/// A small picture of the page, in which a click selects a cell.
class TPagePreview : public QWidget {
public:
    TPagePreview(const TPanelLayout& layout, const TPanelPath& selected)
        : layout_(layout), selected_(selected) {
        setMinimumHeight(260);
    }
    std::function<void(const TPanelPath&)> OnSelect;

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        for (const TCellArea& cell : GetCellAreas(layout_)) {
            const QRect area = ToPixels(cell.Area);
            const bool selected = cell.Path == selected_;
            painter.setPen(QPen(selected ? theme::Accent : theme::Border, selected ? 2 : 1));
            painter.setBrush(selected ? theme::Button : theme::Field);
            painter.drawRect(area);
            QStringList captions;
            for (const QString& name : cell.Classes)
                captions.append(TPageLoader::ClassCaption(name));
            painter.setPen(captions.isEmpty() ? theme::DimText : theme::Text);
            painter.drawText(area.adjusted(4, 4, -4, -4), Qt::AlignCenter | Qt::TextWordWrap,
                             captions.isEmpty() ? QStringLiteral("空白") : captions.join(u'\n'));
        }
    }

    void mousePressEvent(QMouseEvent* event) override {
        if (event->button() != Qt::LeftButton) return;
        for (const TCellArea& cell : GetCellAreas(layout_))
            if (ToPixels(cell.Area).contains(event->position().toPoint())) return OnSelect(cell.Path);
    }

private:
    QRect ToPixels(const QRectF& area) const {
        const QRectF inside = QRectF(rect()).adjusted(1, 1, -1, -1);
        return QRectF(inside.x() + area.x() * inside.width(), inside.y() + area.y() * inside.height(),
                      area.width() * inside.width(), area.height() * inside.height())
            .toRect()
            .adjusted(2, 2, -2, -2);
    }

    const TPanelLayout& layout_;
    const TPanelPath& selected_;
};

}  // namespace

TfrmDesktopWizard::TfrmDesktopWizard(const QString& pageCaption, const TPanelLayout& layout,
                                     const QStringList& classes, QWidget* parent)
    : TFormVSkin(parent), layout_(layout), classes_(new QComboBox) {
    setWindowTitle(QStringLiteral("桌面向导 - %1").arg(pageCaption));
    resize(600, 420 + theme::CaptionHeight);
    btnMin->hide();
    btnNormal->hide();

    auto* preview = new TPagePreview(layout_, selected_);
    preview_ = preview;
    preview->OnSelect = [this](const TPanelPath& path) { Select(path); };
    for (const QString& name : classes)
        classes_->addItem(TPageLoader::ClassCaption(name), name);
    connect(classes_, &QComboBox::activated, this, [this] {
        // A component that was replaced by mistake comes back with its settings.
        std::vector<TPlacedClass>& placed = PanelAt(layout_, selected_).Classes;
        const QString name = classes_->currentData().toString();
        if (!placed.empty() && placed.front().Name != name) replaced_[placed.front().Name] = placed;
        SetCellClass(layout_, selected_, name);
        if (replaced_.contains(name)) placed = replaced_.take(name);
        preview_->update();
    });

    const auto button = [this](const QString& text, auto action) {
        auto* made = new QPushButton(text);
        made->setAutoDefault(false);
        connect(made, &QPushButton::clicked, this, action);
        return made;
    };
    auto* cellRow = new QHBoxLayout;
    cellRow->addWidget(new QLabel(QStringLiteral("内容")));
    cellRow->addWidget(classes_, 1);
    cellRow->addWidget(button(QStringLiteral("左右拆分"), [this] { Split(ESplit::SideBySide); }));
    cellRow->addWidget(button(QStringLiteral("上下拆分"), [this] { Split(ESplit::Stacked); }));
    cellRow->addWidget(button(QStringLiteral("删除单元"), [this] {
        RemoveCell(layout_, selected_);
        Select(GetCellAreas(layout_).front().Path);
    }));
    auto* endRow = new QHBoxLayout;
    endRow->addStretch();
    endRow->addWidget(button(QStringLiteral("保存"), &QDialog::accept));
    endRow->addWidget(button(QStringLiteral("取消"), &QDialog::reject));

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(new QLabel(QStringLiteral("点选一个单元，然后选择它的内容，或者拆分、删除它。")));
    column->addWidget(preview_, 1);
    column->addLayout(cellRow);
    column->addLayout(endRow);
    Select(GetCellAreas(layout_).front().Path);
}

void TfrmDesktopWizard::Select(const TPanelPath& path) {
    selected_ = path;
    for (const TCellArea& cell : GetCellAreas(layout_))
        if (cell.Path == path) classes_->setCurrentIndex(classes_->findData(cell.Classes.value(0)));
    preview_->update();
}

void TfrmDesktopWizard::Split(ESplit split) {
    Select(SplitCell(layout_, selected_, split));
}

}  // namespace shell
