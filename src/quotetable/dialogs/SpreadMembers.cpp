#include "quotetable/dialogs/SpreadMembers.h"

#include <QHeaderView>
#include <QStyledItemDelegate>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "quotetable/model/PriceTexts.h"
#include "spreads/SpreadRules.h"

namespace quotetable {

using datacenter::TQuoteCode;
using spreads::TSpreadMember;

namespace {

/// Keeps the input method out of the cells with letters.
class TLetterCells : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override {
        QWidget* const editor = QStyledItemDelegate::createEditor(parent, option, index);
        editor->setInputMethodHints(Qt::ImhLatinOnly);
        return editor;
    }
};

}  // namespace

TSpreadMembers::TSpreadMembers(const TDataFacade& data) : QTableWidget(0, 2), data_(data) {
    setHorizontalHeaderLabels({PriceText(cUntTlVarName), PriceText(cUntTlCodes)});
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(controls::theme::ButtonHeight);
    horizontalHeader()->setStretchLastSection(true);
    setColumnWidth(0, 70);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setTabKeyNavigation(false);
    setItemDelegateForColumn(0, new TLetterCells(this));
    connect(this, &QTableWidget::cellChanged, this, [this](int row, int column) {
        if (column == 0) TakeLetter(row);
    });
}

void TSpreadMembers::SetMembers(const std::vector<TSpreadMember>& members) {
    rows_ = spreads::MakeMemberRows(members);
    setRowCount(int(rows_.size()));
    for (int row = 0; row < rowCount(); ++row)
        ShowRow(row);
    setCurrentCell(0, 0);
}

void TSpreadMembers::ShowRow(int row) {
    const QSignalBlocker blocker(this);
    const TSpreadMember& member = rows_[size_t(row)];
    const QString name = data_.Codes().GetCodeName(member.Code);
    auto* contract = new QTableWidgetItem(member.Code.IsEmpty() ? QString()
                                          : name.isEmpty()      ? datacenter::MakeCodeKey(member.Code)
                                                                : name);
    contract->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    setItem(row, 0, new QTableWidgetItem(member.Letter));
    setItem(row, 1, contract);
}

void TSpreadMembers::TakeLetter(int row) {
    const QChar letter = spreads::ToLetter(item(row, 0)->text());
    const bool isTaken = std::any_of(rows_.begin(), rows_.end(), [&](const TSpreadMember& other) {
        return &other != &rows_[size_t(row)] && other.Letter == letter;
    });
    const bool isChanged = !letter.isNull() && !isTaken && letter != rows_[size_t(row)].Letter;
    if (isChanged) rows_[size_t(row)].Letter = letter;
    ShowRow(row);
    if (isChanged) Q_EMIT Edited();
    if (!letter.isNull() && !isTaken) return;
    const QString error = letter.isNull() ? QStringLiteral("变量名应为 A 到 Z 的一个字母")
                                          : QStringLiteral("变量名 %1 已经使用").arg(letter);
    // Shown later, when the cell's editor has closed: a second Enter would delete the editor below the
    // message, and Qt still uses it afterwards.
    QMetaObject::invokeMethod(
        this, [error] { foundation::GetDialogs().ShowMessage(error); }, Qt::QueuedConnection);
}

std::vector<TSpreadMember> TSpreadMembers::GetMembers() const {
    std::vector<TSpreadMember> members;
    std::copy_if(rows_.begin(), rows_.end(), std::back_inserter(members),
                 [](const TSpreadMember& row) { return !row.Code.IsEmpty(); });
    return members;
}

QStringList TSpreadMembers::GetUnknown() const {
    QStringList unknown;
    for (const TSpreadMember& member : GetMembers())
        if (!data_.Codes().IsValidCode(member.Code))
            unknown += QStringLiteral("%1 %2").arg(member.Letter).arg(datacenter::MakeCodeKey(member.Code));
    return unknown;
}

bool TSpreadMembers::SetCurrentCode(const TQuoteCode& code, QString* error) {
    const int row = currentRow();
    if (code.Market == datacenter::ArbitrageMarket) {
        *error = QStringLiteral("套利品种不能再作为套利的合约，请选择其他合约");
        return false;
    }
    for (const TSpreadMember& member : GetMembers())
        if (!code.IsEmpty() && member.Code == code && member.Letter != rows_[size_t(row)].Letter) {
            *error = QStringLiteral("该合约已经是变量 %1").arg(member.Letter);
            return false;
        }
    if (rows_[size_t(row)].Code == code) return true;
    rows_[size_t(row)].Code = code;
    ShowRow(row);
    Q_EMIT Edited();
    return true;
}

}  // namespace quotetable
