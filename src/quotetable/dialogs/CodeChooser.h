#pragma once

#include <functional>

#include "quotetable/dialogs/MarketTree.h"
#include "quotetable/dialogs/PickerPane.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

class TCodeList;

/// What every window for choosing codes is made of: markets and sectors in the tree, the codes of the chosen
/// one in the list.
class TCodeChooser : public TPickerPane {
    Q_OBJECT

public:
    /// `manyCodes`: more than one line can be selected.
    TCodeChooser(TPriceGlobalData& model, bool manyCodes, QWidget* parent = nullptr);

    /// Of the current line; empty when there is none.
    TPriceCode GetCode() const;
    /// Of the selected lines, in their order.
    TPriceCodes GetSelectedCodes() const;
    /// Makes the code's line the current one, in the market of the code when the present node lacks it.
    void SetCode(const TPriceCode& code);

    /// What stands behind the tree's node; nullptr for a folder.
    const TMarketProperty* GetNode() const;
    /// One more entry in the menu of the codes.
    void AddCodeAction(const QString& caption, const std::function<void()>& run);
    /// Codes can be taken to another control.
    void LetCodesBeDragged();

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
    void NodeChanged();
    /// The current line is another one.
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
