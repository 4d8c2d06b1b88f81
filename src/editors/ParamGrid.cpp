#include "editors/ParamGrid.h"

#include <QApplication>
#include <QComboBox>
#include <QHeaderView>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QTimer>

#include "controls/NumberLine.h"
#include "editors/SourcePicker.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

using formula::EParamKind;
using formula::TIndicatorParam;

namespace {

constexpr int Rows = 15;

/// Edits the kind of a parameter with a list that opens at once.
class TKindDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& index) const override {
        auto* box = new QComboBox(parent);
        box->addItem({});
        for (const EParamKind kind : {EParamKind::Number, EParamKind::Code})
            box->addItem(formula::ParamKindText(kind));
        // Formulas get no data from files, but a parameter that has this kind keeps it.
        const QString file = formula::ParamKindText(EParamKind::File);
        if (index.data().toString() == file) box->addItem(file);
        connect(box, &QComboBox::activated, this, [this, box] {
            Q_EMIT const_cast<TKindDelegate*>(this)->commitData(box);
            Q_EMIT const_cast<TKindDelegate*>(this)->closeEditor(box);
        });
        auto* const open = new QTimer(box);
        connect(open, &QTimer::timeout, box, [box, open] {
            if (QApplication::mouseButtons() != Qt::NoButton) return;  // the release would close the list
            open->stop();
            box->showPopup();
        });
        open->start(10);
        return box;
    }
    void setEditorData(QWidget* editor, const QModelIndex& index) const override {
        static_cast<QComboBox*>(editor)->setCurrentText(index.data().toString());
    }
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override {
        model->setData(index, static_cast<QComboBox*>(editor)->currentText());
    }
};

class TNumberDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&, const QModelIndex&) const override {
        return new controls::TNumberLine({}, parent);
    }
};

}  // namespace

TParamGrid::TParamGrid(datacenter::TMarketServices& services)
    : QTableWidget(Rows, ColumnCount), services_(services) {
    QStringList headers = foundation::KList("str223");
    headers.resize(ColumnCount);
    setHorizontalHeaderLabels(headers);
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(24);
    horizontalHeader()->setSectionResizeMode(Source, QHeaderView::Stretch);
    const int widths[]{44, 100, 70, 70, 70, 100};
    for (int column = 0; column < Source; ++column)
        setColumnWidth(column, widths[column]);
    setSelectionMode(SingleSelection);
    setItemDelegateForColumn(Kind, new TKindDelegate(this));
    for (const EColumn column : {Value, Max, Min})
        setItemDelegateForColumn(column, new TNumberDelegate(this));
    // What opens a window is called later, when the cell's editor has closed: a second Enter would delete the
    // editor below the window, and Qt still uses it afterwards.
    connect(this, &QTableWidget::cellChanged, this, [this](int row, int column) {
        if (column == Kind) KindChanged(row);
        if (column == Value || column == Max || column == Min) CheckNumber(row, column);
    });
    connect(this, &QTableWidget::cellDoubleClicked, this, [this](int row, int column) {
        if (column == Source) PickSource(row);
    });
}

void TParamGrid::SetParams(const std::vector<TIndicatorParam>& params) {
    const QSignalBlocker blocker(this);
    loaded_ = params;
    loaded_.resize(std::max(params.size(), size_t(Rows)));
    setRowCount(int(loaded_.size()));
    for (int row = 0; row < rowCount(); ++row) {
        const TIndicatorParam& param = loaded_[size_t(row)];
        const QString texts[ColumnCount]{QString::number(row + 1),
                                         param.Name,
                                         param.Value,
                                         param.Max,
                                         param.Min,
                                         param.Kind,
                                         param.Source};
        for (int column = 0; column < ColumnCount; ++column) {
            auto* item = new QTableWidgetItem(texts[column]);
            if (column == Number || column == Source)
                item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
            item->setData(Qt::UserRole, texts[column]);
            setItem(row, column, item);
        }
    }
}

QString TParamGrid::Text(int row, EColumn column) const {
    return item(row, column)->text();
}

std::vector<TIndicatorParam> TParamGrid::Params() const {
    std::vector<TIndicatorParam> params;
    for (int row = 0; row < rowCount(); ++row) {
        if (Text(row, Name).trimmed().isEmpty()) continue;
        TIndicatorParam param = loaded_[size_t(row)];
        param.Name = Text(row, Name);
        param.Value = Text(row, Value);
        param.Max = Text(row, Max);
        param.Min = Text(row, Min);
        param.Kind = Text(row, Kind);
        param.Source = Text(row, Source);
        params.push_back(param);
    }
    return params;
}

std::optional<TParamGrid::TDuplicate> TParamGrid::FindDuplicate() const {
    for (int first = 0; first < rowCount(); ++first) {
        const QString name = Text(first, Name).trimmed().toLower();
        for (int second = first + 1; second < rowCount() && !name.isEmpty(); ++second)
            if (Text(second, Name).trimmed().toLower() == name)
                return TDuplicate{first + 1, second + 1, name};
    }
    return std::nullopt;
}

void TParamGrid::CheckNumber(int row, int column) {
    QTableWidgetItem& cell = *item(row, column);
    const QSignalBlocker blocker(this);
    bool isWhole = false;
    cell.text().trimmed().toInt(&isWhole);
    if (isWhole || cell.text().trimmed().isEmpty()) return cell.setData(Qt::UserRole, cell.text());
    cell.setText(cell.data(Qt::UserRole).toString());
    QMetaObject::invokeMethod(
        this, [] { foundation::GetDialogs().ShowMessage(QStringLiteral("公式的参数只能是整数。")); },
        Qt::QueuedConnection);
}

void TParamGrid::KindChanged(int row) {
    if (formula::ParamKindOf(Text(row, Kind)) == EParamKind::Number)
        item(row, Source)->setText({});
    else
        QMetaObject::invokeMethod(
            this, [this, row] { PickSource(row); }, Qt::QueuedConnection);
}

void TParamGrid::PickSource(int row) {
    const EParamKind kind = formula::ParamKindOf(Text(row, Kind));
    if (kind == EParamKind::Number) return;
    // A source for the other kind would mean something else.
    const QString present = loaded_[size_t(row)].Kind == Text(row, Kind) ? Text(row, Source) : QString();
    const QString source =
        kind == EParamKind::Code ? PickCodeSource(services_, present, this) : PickFileSource(present, this);
    if (!source.isEmpty()) {
        item(row, Source)->setText(source);
        loaded_[size_t(row)].Kind = Text(row, Kind);
    } else if (present.isEmpty()) {
        item(row, Kind)->setText(formula::ParamKindText(EParamKind::Number));
    }
}

}  // namespace editors
