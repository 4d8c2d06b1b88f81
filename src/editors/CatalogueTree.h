#pragma once

#include <QDomElement>
#include <QTreeWidget>

namespace editors {

/// Shows the groups of an indicator catalogue with their indicators.
class TCatalogueTree : public QTreeWidget {
public:
    TCatalogueTree(const QDomElement& root, const QStringList& headers);

    void Fill();
    QTreeWidgetItem* AddGroup(const QDomElement& group);
    QTreeWidgetItem* AddIndicator(QTreeWidgetItem* group, const QDomElement& entry);
    static void UpdateIndicator(QTreeWidgetItem& item);

    static QDomElement ElementOf(const QTreeWidgetItem* item);
    /// Selects the first indicator with exactly this name. False if there is none.
    bool SelectIndicator(const QString& name);

    static QString GroupName(const QDomElement& group);

private:
    QDomElement root_;
};

}  // namespace editors
