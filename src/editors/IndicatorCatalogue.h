#pragma once

#include "datacenter/DataCenter.h"
#include "dialogs/OkCancelForm.h"
#include "editors/CatalogueTree.h"
#include "foundation/ZBManager.h"

namespace editors {

/// The manager of an indicator catalogue, with its groups and indicators, and the list of common indicators.
/// Each change is saved at once. When the window has closed, the shown indicators have to be loaded again.
class TFrmSelZB : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFrmSelZB(foundation::TZBManager& catalogue, datacenter::TMarketServices& services, QWidget* parent);

    void SelectIndicator(const QString& name) { tree_->SelectIndicator(name); }

Q_SIGNALS:
    /// An indicator was changed or deleted. `before` and `now` are its names.
    void IndicatorChanged(const QString& before, const QString& now);

private:
    QWidget* MakeTree();
    QWidget* MakeCommonList();
    void FillCommonList();
    /// Whether another group than `except` has the name.
    bool IsGroupNameTaken(const QString& name, const QDomElement& except = {}) const;
    void SaveCatalogue();

    void AddGroup();
    void DeleteGroup();
    void ChangeGroup();
    void AddIndicator();
    void ChangeIndicator(QTreeWidgetItem* item);
    void DeleteIndicator();
    void SetCommon(QTreeWidgetItem* item, bool common);

    foundation::TZBManager& catalogue_;
    datacenter::TMarketServices& services_;
    TCatalogueTree* tree_;
    QTreeWidget* common_;
};

}  // namespace editors
