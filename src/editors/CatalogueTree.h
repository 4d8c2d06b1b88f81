#pragma once

#include <QDomElement>
#include <QTreeWidget>

namespace editors {

/// The groups of an indicator catalogue with their indicators.
class TCatalogueTree : public QTreeWidget {
public:
    TCatalogueTree(const QDomElement& root, const QStringList& headers);

    void Fill();
    QTreeWidgetItem* AddGroup(const QDomElement& group);
    QTreeWidgetItem* AddIndicator(QTreeWidgetItem* group, const QDomElement& entry);
    static void UpdateIndicator(QTreeWidgetItem& item);

    static QDomElement ElementOf(const QTreeWidgetItem* item);
    /// The first one with exactly that name.
    bool SelectIndicator(const QString& name);

    static QString GroupName(const QDomElement& group);

private:
    QDomElement root_;
};

}  // namespace editors
