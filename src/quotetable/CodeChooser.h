#pragma once

#include <QWidget>

#include "quotetable/QuoteModel.h"

class QLineEdit;
class QTreeWidget;

namespace quotetable {

class TCodeList;

/// What every window for choosing codes is made of: markets and sectors on the left, the codes of the chosen
/// one on the right, a filter below. Letters and digits typed anywhere go into the filter.
class TCodeChooser : public QWidget {
    Q_OBJECT

public:
    /// `manyCodes`: more than one line can be selected.
    TCodeChooser(TPriceGlobalData& model, bool manyCodes, QWidget* parent = nullptr);

    /// Of the current line; empty when there is none.
    TPriceCode GetCode() const;
    /// Of the selected lines, in their order.
    TPriceCodes GetSelectedCodes() const;

    /// Where the user is: the names on the way to the tree's node, the filter, the line.
    struct TPlace {
        QStringList Node;
        QString Filter;
        TPriceCode Code;
    };
    TPlace GetPlace() const;
    /// The first node when the tree no longer has the place's.
    void SetPlace(const TPlace& place);

Q_SIGNALS:
    /// Enter or a double click on a code.
    void Chosen();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddActions();
    void FillTree();
    void ListCodes();
    bool FilterKey(const QKeyEvent& event);
    bool TypeIntoFilter(const QKeyEvent& event);

    TPriceGlobalData& model_;
    QTreeWidget* TreeViewMarkets;
    TCodeList* ListBoxCodes;
    QLineEdit* EditFilter;
};

}  // namespace quotetable
