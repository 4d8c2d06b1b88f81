#pragma once

#include <functional>

#include "quotetable/dialogs/MarketTree.h"
#include "quotetable/dialogs/PickerPane.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

class TCodeList;

/// The contents of all windows in which codes are chosen: a tree of markets and sectors, and a list with the
/// codes of the selected one.
class TCodeChooser : public TPickerPane {
    Q_OBJECT

public:
    /// `manyCodes`: more than one line can be selected.
    TCodeChooser(TPriceGlobalData& model, bool manyCodes, QWidget* parent = nullptr);

    /// The code in the current line; empty if there is none.
    TPriceCode GetCode() const;
    /// The codes in the selected lines, in the order of the list.
    TPriceCodes GetSelectedCodes() const;
    /// Goes to the line of this code. If the selected node doesn't have it, the code's market is selected
    /// first.
    void SetCode(const TPriceCode& code);

    /// Data of the selected tree node; nullptr for a folder.
    const TMarketProperty* GetNode() const;
    /// Adds an entry to the context menu of the codes.
    void AddCodeAction(const QString& caption, const std::function<void()>& run);
    /// Lets the user drag codes to another widget.
    void LetCodesBeDragged();

    /// What the user has selected: the names on the path to the tree node, the filter, and the code.
    struct TPlace {
        QStringList Node;
        QString Filter;
        TPriceCode Code;
    };
    TPlace GetPlace() const;
    /// Restores what `GetPlace` has returned. Does nothing if the tree no longer has the node.
    void SetPlace(const TPlace& place);

Q_SIGNALS:
    void NodeChanged();
    /// Another line has become the current one.
    void CodeChanged();

private:
    TCodeChooser(TPriceGlobalData& model, TCodeList* list, QWidget* parent);

    void AddActions();
    void FillTree();
    void ListCodes();
    bool SelectLine(const TPriceCode& code);

    TPriceGlobalData& model_;
    TCodeList* ListBoxCodes;
};

}  // namespace quotetable
