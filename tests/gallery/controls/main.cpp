// Shows every shared control with changing numbers: gallery_controls [--shot <file.png>]
//
// With --shot, the window is saved as a picture after two seconds and the program ends.

#include "controls/skin/CheckListEdit.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/SkinControl2013.h"
#include "controls/skin/Theme.h"
#include "controls/tabs/TabSet.h"
#include "gallery/controls/SampleGrid.h"

#include <QApplication>
#include <QComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QScrollBar>
#include <QSpinBox>
#include <QTimer>
#include <QVBoxLayout>

using namespace controls;

namespace {

constexpr int TickInterval = 50;

class TGallery : public QWidget {
public:
    TGallery() : quotes_(500), grid_(new TSampleGrid(quotes_)) {
        setWindowTitle(QStringLiteral("共用控件 Controls"));
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->setSpacing(0);
        layout->addLayout(GridBar());
        layout->addWidget(Tabs(false));
        layout->addWidget(grid_, 1);
        layout->addWidget(Tabs(true));
        layout->addLayout(EditBar());
        resize(1200, 640);

        auto* timer = new QTimer(this);
        connect(timer, &QTimer::timeout, this, [this] {
            for (int i = 0; i < changesPerTick_->value(); ++i)
                grid_->MoveCode(quotes_.RandomCode());
        });
        timer->start(TickInterval);
    }

private:
    void AddChoice(QBoxLayout* bar, const QStringList& choices, int present,
                   const std::function<void(int)>& apply) {
        auto* box = new QComboBox;
        box->addItems(choices);
        box->setCurrentIndex(present);
        connect(box, &QComboBox::currentIndexChanged, this, apply);
        bar->addWidget(box);
    }

    void AddSwitch(QBoxLayout* bar, const QString& text, const std::function<void(bool)>& apply) {
        auto* box = new TColorCheckBox;
        box->setText(text);
        connect(box, &QAbstractButton::toggled, this, apply);
        bar->addWidget(box);
    }

    QBoxLayout* GridBar() {
        auto* bar = new QHBoxLayout;
        bar->setContentsMargins(8, 6, 8, 6);
        bar->setSpacing(8);
        AddChoice(bar, {QStringLiteral("GDI"), QStringLiteral("GDI+")}, 0, [this](int index) {
            grid_->ChangeOptions([index](auto& o) { o.GDIPlusEnabled = index == 1; });
        });
        AddChoice(
            bar, {QStringLiteral("闪烁"), QStringLiteral("渐变 5"), QStringLiteral("渐变 10")}, 0,
            [this](int index) { grid_->ChangeOptions([index](auto& o) { o.FlashStyle = index * 5; }); });
        AddChoice(
            bar,
            {QStringLiteral("无线"), QStringLiteral("水平"), QStringLiteral("垂直"), QStringLiteral("网格")},
            3, [this](int index) { grid_->ChangeOptions([index](auto& o) { o.GridLineType = index; }); });
        AddChoice(
            bar, {QStringLiteral("行框"), QStringLiteral("渐变行"), QStringLiteral("渐变行 2")}, 0,
            [this](int index) { grid_->ChangeOptions([index](auto& o) { o.RowSelectedSkinKind = index; }); });
        AddSwitch(bar, QStringLiteral("小数上标"),
                  [this](bool on) { grid_->ChangeOptions([on](auto& o) { o.DecimalNeedUnderLine = on; }); });
        AddSwitch(bar, QStringLiteral("涨跌标志靠左"),
                  [this](bool on) { grid_->ChangeOptions([on](auto& o) { o.UpDownPriceShowType = on; }); });
        AddSwitch(bar, QStringLiteral("2013风格"), [this](bool on) {
            grid_->SetStyle2013(on);
            delete std::exchange(skin_, nullptr);
            if (!on) return;
            skin_ = new TSkinScrollBar2013(grid_);
            skin_->AttachScrollBars(grid_);
        });
        bar->addStretch();
        bar->addWidget(new QLabel(QStringLiteral("每秒变动 ×20")));
        changesPerTick_ = new QSpinBox;
        changesPerTick_->setRange(0, 1000);
        changesPerTick_->setValue(20);
        bar->addWidget(changesPerTick_);
        return bar;
    }

    static TTabSet* Tabs(bool pictures) {
        auto* tabs = new TTabSet;
        tabs->SetImageStyle(pictures);
        QStringList captions;
        for (int i = 1; i <= 12; ++i)
            captions += QStringLiteral("果品%1,Grain %1").arg(i).split(u',');
        tabs->SetTabs(captions + QStringList(QStringLiteral("**")));
        tabs->setFixedHeight(tabs->TabAreaHeight() + 2);
        return tabs;
    }

    QBoxLayout* EditBar() {
        auto* bar = new QHBoxLayout;
        bar->setContentsMargins(8, 6, 8, 6);
        bar->setSpacing(8);
        auto* list = new TCheckListEdit;
        list->SetItems({QStringLiteral("果品"), QStringLiteral("蔬菜"), QStringLiteral("Grain"),
                        QStringLiteral("茶叶")});
        list->SetItemChecked(0, true);
        list->SetItemChecked(2, true);
        bar->addWidget(list, 1);
        bar->addWidget(new QLineEdit(QStringLiteral("普通编辑框")), 1);
        auto* skinned = new QLineEdit(QStringLiteral("2013风格编辑框"));
        (new TSkinEdit2013(skinned))->AttachControl(skinned);
        bar->addWidget(skinned, 1);
        auto* scrollBar = new QScrollBar(Qt::Horizontal);
        (new TSkinScControl2013(scrollBar))->AttachScrollBar(scrollBar);
        connect(scrollBar, &QScrollBar::valueChanged, this, [this](int value) {
            grid_->SetLeftCol(grid_->FixedCols() + value * (grid_->MaxLeftCol() - grid_->FixedCols()) / 99);
        });
        bar->addWidget(scrollBar, 2);
        return bar;
    }

    TSampleQuotes quotes_;
    TSampleGrid* grid_;
    TSkinScrollBar2013* skin_ = nullptr;
    QSpinBox* changesPerTick_ = nullptr;
};

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    ApplyTheme(application);
    TGallery gallery;
    gallery.show();
    const QStringList arguments = QApplication::arguments();
    const qsizetype shot = arguments.indexOf(QStringLiteral("--shot"));
    if (shot > 0 && shot + 1 < arguments.size()) {
        QTimer::singleShot(2000, &gallery, [&] {
            gallery.grab().save(arguments[shot + 1]);
            QApplication::quit();
        });
    }
    return QApplication::exec();
}
