#include "kline/tools/DrawLinePalette.h"

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "controls/WholeNumberBox.h"
#include "dialogs/ColorBox.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "platform/Gbk.h"

#include <QAbstractButton>
#include <QButtonGroup>
#include <QGridLayout>
#include <QLabel>
#include <QPainter>
#include <QPlainTextEdit>
#include <QToolButton>

namespace kline {

using foundation::K;

namespace {

constexpr int IconSize = 18;
constexpr int Columns = 5;
constexpr const char* SelectIcon = "4,2 4,13 7,10 9,15 11,14 9,9 13,9 4,2";
constexpr const char* DeleteIcon = "3,4 13,4; 6,4 6,2 10,2 10,4; 4,4 5,14 11,14 12,4; 7,7 7,11; 9,7 9,11";

QPixmap ToolPicture(const char* lines, double ratio, const QColor& ground) {
    QPixmap picture(QSize(IconSize, IconSize) * ratio);
    picture.fill(ground);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(picture.width() / 16.0, picture.height() / 16.0);
    painter.setPen(QPen(controls::theme::Text, 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    for (const QString& line : QString::fromLatin1(lines).split(u';')) {
        QPolygonF points;
        for (const QString& point : line.split(u' ', Qt::SkipEmptyParts))
            points.append({point.section(u',', 0, 0).toDouble(), point.section(u',', 1).toDouble()});
        painter.drawPolyline(points);
    }
    return picture;
}

QIcon ToolIcon(const char* lines, double ratio) {
    QIcon icon(ToolPicture(lines, ratio, Qt::transparent));
    icon.addPixmap(ToolPicture(lines, ratio, controls::theme::Accent), QIcon::Normal, QIcon::On);
    return icon;
}

class TfrmDrawLine : public dialogs::TFormVSkin {
public:
    explicit TfrmDrawLine(TXBaseGaphic& chart)
        : TFormVSkin(&chart), chart_(chart), drawing_(*chart.Chart.Drawing) {
        setWindowTitle(K("StrConst71"));
        setAttribute(Qt::WA_ShowWithoutActivating);  // keys still go to the chart
        btnMin->hide();
        btnNormal->hide();
        auto* rows = new QVBoxLayout(pnlClient);
        rows->setContentsMargins(6, 6, 6, 6);
        rows->setSpacing(6);

        auto* tools = new QGridLayout;
        tools->setSpacing(2);
        select_ = AddTool(*tools, 0, QStringLiteral("选择"), SelectIcon);
        for (const TToolKind& kind : ToolKinds())
            AddTool(*tools, kind.Kind, QString::fromUtf8(kind.Hint), kind.Icon);
        QToolButton* remove = MakeButton(QStringLiteral("删除"), DeleteIcon);
        tools->addWidget(remove, group_.buttons().size() / Columns, group_.buttons().size() % Columns);
        connect(remove, &QToolButton::clicked, this, &TfrmDrawLine::Delete);
        rows->addLayout(tools);

        colors_->SetColor(drawing_.Color);
        connect(colors_, &dialogs::TColorBox::ColorChosen, this,
                [this](const QColor& color) { drawing_.Color = color; });
        rows->addWidget(colors_);
        auto* values = new QGridLayout;
        for (int i = 0; i < 2; ++i) {
            labels_[i] = new QLabel(QStringLiteral("坐标%1：").arg(i + 1));
            edits_[i] = new controls::TNumberLine;
            values->addWidget(labels_[i], i, 0);
            values->addWidget(edits_[i], i, 1);
            connect(edits_[i], &QLineEdit::textChanged, this, [this, i](const QString& text) {
                const double value = text.toDouble();
                drawing_.TypedValues[size_t(i)] = value == 0 ? std::nullopt : std::optional(value);
            });
        }
        rows->addLayout(values);

        drawing_.OnToolDone = [this] { Reset(); };
        connect(this, &QDialog::finished, this, [this] {
            drawing_.OnToolDone = nullptr;
            drawing_.TypedValues = {};
            drawing_.Disarm();
            chart_.Redraw();
        });
        Reset();
    }

    /// Chooses the select tool, and clears typed values.
    void Reset() {
        for (QLineEdit* edit : edits_)
            edit->setText(QStringLiteral("0"));
        select_->setChecked(true);
        Choose(0);
    }

private:
    QToolButton* MakeButton(const QString& hint, const char* icon) {
        auto* button = new QToolButton;
        button->setToolTip(hint);
        button->setIcon(ToolIcon(icon, devicePixelRatioF()));
        button->setIconSize({IconSize, IconSize});
        button->setFixedSize(32, 26);
        return button;
    }

    QToolButton* AddTool(QGridLayout& tools, int kind, const QString& hint, const char* icon) {
        QToolButton* button = MakeButton(hint, icon);
        button->setCheckable(true);
        const int place = int(group_.buttons().size());
        tools.addWidget(button, place / Columns, place % Columns);
        group_.addButton(button);
        connect(button, &QToolButton::clicked, this, [this, kind] { Choose(kind); });
        return button;
    }

    void Choose(int kind) {
        const TToolKind* tool = FindToolKind(kind);
        for (int i = 0; i < 2; ++i) {
            const bool typed = tool && tool->Typed >> i & 1;
            labels_[i]->setEnabled(typed);
            edits_[i]->setEnabled(typed);
        }
        drawing_.Color = colors_->GetColor();
        drawing_.Arm(kind);
        chart_.Redraw();
    }

    void Delete() {
        if (drawing_.HasSelected())
            drawing_.DeleteSelected();
        else if (!drawing_.Items().empty() &&
                 foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("确定删除全部画线？")))
            drawing_.DeleteAll();
        Reset();
    }

    TXBaseGaphic& chart_;
    TDrawingMode& drawing_;
    QButtonGroup group_;
    QAbstractButton* select_ = nullptr;
    dialogs::TColorBox* colors_ = new dialogs::TColorBox;
    QLabel* labels_[2] = {};
    QLineEdit* edits_[2] = {};
};

const QString PaletteName = QStringLiteral("frmDrawLine");

QDialog* FindPalette(const TXBaseGaphic& chart) {
    return chart.findChild<QDialog*>(PaletteName);
}

class TfrmDText : public dialogs::TOkCancelForm {
public:
    TfrmDText(QWidget* parent, const QColor& color) : TOkCancelForm(K("str240"), parent) {
        colors->SetColor(color);
        size->setRange(5, 72);
        size->setValue(9);
        auto* line = new QHBoxLayout;
        line->addWidget(colors, 1);
        line->addWidget(new QLabel(QStringLiteral("大小：")));
        line->addWidget(size);
        Contents->addLayout(line);
        memo->setTabChangesFocus(true);
        Contents->addWidget(memo, 1);
        resize(300, 200);
        memo->setFocus();
    }

    dialogs::TColorBox* colors = new dialogs::TColorBox;
    QSpinBox* size = new controls::TWholeNumberBox;
    QPlainTextEdit* memo = new QPlainTextEdit;

protected:
    void OkClick() override {
        if (platform::GbkLength(memo->toPlainText()) > LongestDrawText)
            foundation::GetDialogs().ShowMessage(K("str241"), K("str9"));
        else
            accept();
    }
};

}  // namespace

void CloseDrawLinePalette(TXBaseGaphic& chart) {
    if (auto* palette = FindPalette(chart)) palette->close();
}

QWidget& ShowDrawLinePalette(TXBaseGaphic& chart) {
    auto* palette = FindPalette(chart);
    if (!palette) {
        palette = new TfrmDrawLine(chart);
        palette->setObjectName(PaletteName);
        palette->setAttribute(Qt::WA_DeleteOnClose);
        palette->adjustSize();
        palette->move(chart.mapToGlobal(QPoint(chart.width() - palette->width() - 80, 50)));
    }
    palette->show();
    palette->raise();
    return *palette;
}

std::optional<TCalloutText> AskCalloutText(QWidget* parent, const QColor& color) {
    TfrmDText form(parent, color);
    if (form.exec() != QDialog::Accepted || form.memo->toPlainText().trimmed().isEmpty()) return std::nullopt;
    return TCalloutText{form.memo->toPlainText(), form.size->value(), form.colors->GetColor()};
}

}  // namespace kline
