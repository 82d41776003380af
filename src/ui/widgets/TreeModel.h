#pragma once

#include "TreeItem.h"

#include <QAbstractItemModel>
#include <QHash>

#include <functional>
#include <memory>

class QTreeView;
class TreeItemDelegate;

/// Tree of one column with check boxes: a parent is checked when all its shown children are.
/// Works with its view, in which it hides filtered rows and opens items again after a refresh. No page uses
/// it.
class TreeModel : public QAbstractItemModel
{
    Q_OBJECT

public:
    /// Gives the view its delegate, too; the owner sets the model on the view.
    TreeModel(QTreeView* view, bool checkable, QObject* parent);
    ~TreeModel() override;

    QModelIndex index(int row, int column, const QModelIndex& parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = QModelIndex()) const override;
    int columnCount(const QModelIndex& parent = QModelIndex()) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;
    bool insertRows(int row, int count, const QModelIndex& parent = QModelIndex()) override;
    bool removeRows(int row, int count, const QModelIndex& parent = QModelIndex()) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

    static TreeItem* itemAt(const QModelIndex& index);
    QModelIndex indexOfItem(const TreeItem* item) const;

    /// Adds a copy of the item, without its children, below the parent (null: at the top).
    TreeItem* addItem(const TreeItem& source, TreeItem* parent);
    void removeItem(TreeItem* item, TreeItem* parent);
    /// After a batch of changes: drops every check and opens the items that were open.
    void refreshModel();
    void clearItems();
    /// Shows the rows that contain the text, with everything above them.
    void setFilterText(const QString& text);

    TreeItem* findTopItem(const QString& id) const;
    TreeItem* findChildItem(const QString& id, TreeItem* parent) const;

    // Ids of checked items, in the order in which they were checked; each is appended once.
    void getCheckedChildIds(QStringList& ids) const;
    void getCheckedNvrIds(QStringList& ids) const;
    void getCheckedParentIds(QStringList& ids) const;
    void getCheckedDevIds(QStringList& ids) const;
    bool isChildChecked(const QString& parentId, const QString& childId) const;

    /// Checks exactly these rows among everything that is shown.
    void checkOnly(const QModelIndexList& indexes);

    void setCheckable(bool checkable);
    void saveExpandedItems();
    int getAllItems(TreeItem* parent, QList<TreeItem*>& items) const;
    bool isTopLevelItem(const TreeItem* item) const;
    QVariant currentItemId() const;
    void setCurrentById(const QVariant& id);
    void expandById(const QVariant& id);
    void getExpandedIds(QList<QVariant>& ids) const;
    void findExistingIds(const QList<int>& ids, QList<int>& found) const;
    void setCheckedIds(const QList<int>& ids);
    void setCheckedVariantIds(const QList<QVariant>& ids);

signals:
    /// The user changed a check, with whatever followed from it.
    void check_changed();

private:
    using Visitor = std::function<void(TreeItem*)>;

    static void visit(TreeItem* item, const Visitor& visitor);
    QModelIndex indexOf(const TreeItem* item) const;
    TreeItem* itemOrRoot(const QModelIndex& index) const;
    QModelIndex findRecord(const CTreeItemBean& bean, const TreeItem* below) const;
    bool isShown(const TreeItem* item) const;

    bool isChecked(const TreeItem* item) const;
    QList<TreeItem*> checkedItems() const;
    void mark(TreeItem* item, bool checked);
    void markWithChildren(TreeItem* item, bool checked);
    /// Sets the check state of an item from its shown children, if it has any.
    void markFromChildren(TreeItem* item);
    void forget(TreeItem* item);
    void emitChildrenChanged(const TreeItem* item);
    void checkMatching(const std::function<bool(const QVariant&)>& matches);

    bool filterChildren(const QString& text, TreeItem* parent);
    void setCurrentBelow(const QVariant& id, const TreeItem* parent);
    void expandAll();

    QTreeView* m_pView;
    std::unique_ptr<TreeItem> m_pRootItem;
    TreeItemDelegate* m_pDelegate;
    bool m_bCheckable;
    QString m_strFilter;
    QHash<const TreeItem*, quint64> m_checked; ///< each with the order number of its check
    quint64 m_checkMoment = 0;
    QList<CTreeItemBean> m_lstExpanded; ///< found again by their records after a refresh
};
