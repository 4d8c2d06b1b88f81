#include "editors/CatalogueTree.h"

#include <QHeaderView>

Q_DECLARE_METATYPE(QDomElement)

namespace editors {

namespace {

const QString NameAttribute = QStringLiteral("Name"), KeyAttribute = QStringLiteral("Key");

}  // namespace

TCatalogueTree::TCatalogueTree(const QDomElement& root, const QStringList& headers) : root_(root) {
    setHeaderLabels(headers);
    header()->setSectionResizeMode(0, QHeaderView::Stretch);
    header()->setSectionResizeMode(1, QHeaderView::ResizeToContents);
    header()->setStretchLastSection(false);
    Fill();
}

void TCatalogueTree::Fill() {
    clear();
    for (QDomElement group = root_.firstChildElement(); !group.isNull(); group = group.nextSiblingElement())
        AddGroup(group);
    expandAll();
}

QTreeWidgetItem* TCatalogueTree::AddGroup(const QDomElement& group) {
    auto* item = new QTreeWidgetItem(this, {GroupName(group), group.attribute(QStringLiteral("Memo"))});
    item->setData(0, Qt::UserRole, QVariant::fromValue(group));
    for (QDomElement entry = group.firstChildElement(); !entry.isNull(); entry = entry.nextSiblingElement())
        AddIndicator(item, entry);
    return item;
}

QTreeWidgetItem* TCatalogueTree::AddIndicator(QTreeWidgetItem* group, const QDomElement& entry) {
    auto* item = new QTreeWidgetItem(group);
    item->setData(0, Qt::UserRole, QVariant::fromValue(entry));
    UpdateIndicator(*item);
    return item;
}

void TCatalogueTree::UpdateIndicator(QTreeWidgetItem& item) {
    const QDomElement entry = ElementOf(&item);
    item.setText(0, entry.attribute(NameAttribute));
    item.setText(1, entry.attribute(KeyAttribute));
}

QDomElement TCatalogueTree::ElementOf(const QTreeWidgetItem* item) {
    return item ? item->data(0, Qt::UserRole).value<QDomElement>() : QDomElement();
}

bool TCatalogueTree::SelectIndicator(const QString& name) {
    for (QTreeWidgetItemIterator item(this); *item; ++item) {
        if (!(*item)->parent() || (*item)->text(0) != name) continue;
        setCurrentItem(*item);
        return true;
    }
    return false;
}

QString TCatalogueTree::GroupName(const QDomElement& group) {
    return group.attribute(NameAttribute, group.namespaceURI());
}

}  // namespace editors
