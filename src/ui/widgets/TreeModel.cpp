#include "TreeModel.h"

#include "TreeItemDelegate.h"

#include <QColor>
#include <QTreeView>

#include <algorithm>

namespace
{
const QColor MarkedText(255, 153, 51);
const QColor OnlineText(0, 0, 0);
const QColor HighlightText(67, 141, 224);
const QColor OfflineText(102, 102, 102);
const QString OnlineRecorderIcon = QStringLiteral(":/images/nvr_online.png");

bool hasId(const TreeItem* item)
{
    return !item->m_oBean.m_vId.isNull();
}

QString idText(const TreeItem* item)
{
    return item->m_oBean.m_vId.toString();
}

bool sameId(const QVariant& a, const QVariant& b)
{
    return a.userType() == b.userType() && a == b;
}

void appendOnce(QStringList& texts, const QString& text)
{
    if (!texts.contains(text))
        texts.append(text);
}

TreeItem* childWithId(const TreeItem* parent, const QString& id)
{
    for (TreeItem* child : parent->m_lstChildItems) {
        if (hasId(child) && idText(child) == id)
            return child;
    }
    return nullptr;
}

QColor textColor(const TreeItem* item)
{
    if (item->m_bMarked)
        return MarkedText;
    if (item->m_bOnline)
        return OnlineText;
    return item->m_bHighlight ? HighlightText : OfflineText;
}
} // namespace

TreeModel::TreeModel(QTreeView* view, bool checkable, QObject* parent)
    : QAbstractItemModel(parent), m_pView(view), m_pRootItem(std::make_unique<TreeItem>()),
      m_pDelegate(new TreeItemDelegate(checkable, this)), m_bCheckable(checkable)
{
    m_pView->setItemDelegate(m_pDelegate);
}

TreeModel::~TreeModel() = default;

TreeItem* TreeModel::itemAt(const QModelIndex& index)
{
    return static_cast<TreeItem*>(index.internalPointer());
}

TreeItem* TreeModel::itemOrRoot(const QModelIndex& index) const
{
    return index.isValid() ? itemAt(index) : m_pRootItem.get();
}

QModelIndex TreeModel::indexOf(const TreeItem* item) const
{
    if (!item || item == m_pRootItem.get())
        return QModelIndex();
    return createIndex(item->row(), 0, const_cast<TreeItem*>(item));
}

QModelIndex TreeModel::index(int row, int column, const QModelIndex& parent) const
{
    if (!hasIndex(row, column, parent))
        return QModelIndex();
    return createIndex(row, column, itemOrRoot(parent)->child(row));
}

QModelIndex TreeModel::parent(const QModelIndex& index) const
{
    if (!index.isValid() || !hasId(itemAt(index)))
        return QModelIndex();
    const TreeItem* parent = itemAt(index)->parentItem();
    return parent && hasId(parent) ? indexOf(parent) : QModelIndex();
}

int TreeModel::rowCount(const QModelIndex& parent) const
{
    const TreeItem* item = itemOrRoot(parent);
    return parent.column() > 0 || !hasId(item) ? 0 : item->childCount();
}

int TreeModel::columnCount(const QModelIndex&) const
{
    return 1;
}

QVariant TreeModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid())
        return QVariant();
    const TreeItem* item = itemAt(index);
    switch (role) {
    case Qt::DisplayRole:
        return item->data();
    case Qt::ForegroundRole:
        return textColor(item);
    case Qt::CheckStateRole:
        return int(isChecked(item) ? Qt::Checked : Qt::Unchecked);
    default:
        return QVariant();
    }
}

Qt::ItemFlags TreeModel::flags(const QModelIndex& index) const
{
    if (!index.isValid())
        return Qt::NoItemFlags;
    const Qt::ItemFlags flags = Qt::ItemIsSelectable | Qt::ItemIsEnabled;
    return m_bCheckable ? flags | Qt::ItemIsUserCheckable : flags;
}

bool TreeModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    const int state = value.toInt();
    if (!index.isValid() || role != Qt::CheckStateRole || (state != Qt::Checked && state != Qt::Unchecked))
        return true;
    TreeItem* item = itemAt(index);
    markWithChildren(item, state == Qt::Checked);
    emit dataChanged(index, index);
    emitChildrenChanged(item);
    for (TreeItem* above = item->parentItem(); above != m_pRootItem.get(); above = above->parentItem()) {
        markFromChildren(above);
        emit dataChanged(indexOf(above), indexOf(above));
    }
    emit check_changed();
    return true;
}

bool TreeModel::insertRows(int row, int count, const QModelIndex& parent)
{
    TreeItem* above = itemOrRoot(parent);
    if (count < 1 || row < 0 || row > above->childCount())
        return false;
    beginInsertRows(parent, row, row + count - 1);
    for (int i = 0; i < count; ++i)
        above->m_lstChildItems.insert(row, new TreeItem(above));
    endInsertRows();
    return true;
}

bool TreeModel::removeRows(int row, int count, const QModelIndex& parent)
{
    if (!parent.isValid() || count < 1 || row < 0 || row + count > rowCount(parent))
        return false;
    TreeItem* above = itemAt(parent);
    beginRemoveRows(parent, row, row + count - 1);
    for (int i = 0; i < count; ++i) {
        forget(above->child(row));
        above->removeChild(above->child(row));
    }
    endRemoveRows();
    return true;
}

void TreeModel::visit(TreeItem* item, const Visitor& visitor)
{
    for (TreeItem* child : qAsConst(item->m_lstChildItems)) {
        visitor(child);
        visit(child, visitor);
    }
}

QModelIndex TreeModel::findRecord(const CTreeItemBean& bean, const TreeItem* below) const
{
    for (const TreeItem* child : below->m_lstChildItems) {
        if (child->m_oBean == bean)
            return indexOf(child);
        const QModelIndex found = findRecord(bean, child);
        if (found.isValid())
            return found;
    }
    return QModelIndex();
}

QModelIndex TreeModel::indexOfItem(const TreeItem* item) const
{
    return item ? findRecord(item->m_oBean, m_pRootItem.get()) : QModelIndex();
}

TreeItem* TreeModel::addItem(const TreeItem& source, TreeItem* parent)
{
    TreeItem* above = parent ? parent : m_pRootItem.get();
    auto* item = new TreeItem(above);
    item->m_oBean = source.m_oBean;
    item->m_lstBtns = source.m_lstBtns;
    item->m_lstHoverIcons = source.m_lstHoverIcons;
    item->m_strIcon = source.m_strIcon;
    item->m_lstExtraIcons = source.m_lstExtraIcons;
    item->m_bMarked = source.m_bMarked;
    item->m_bOnline = source.m_bOnline;
    item->m_bHighlight = source.m_bHighlight;

    const int row = above->childCount();
    beginInsertRows(indexOf(above), row, row);
    above->appendChild(item);
    endInsertRows();
    return item;
}

void TreeModel::removeItem(TreeItem* item, TreeItem* parent)
{
    TreeItem* above = parent ? parent : m_pRootItem.get();
    const int row = above->m_lstChildItems.indexOf(item);
    if (row < 0)
        return;
    beginRemoveRows(indexOf(above), row, row);
    forget(item);
    above->removeChild(item);
    endRemoveRows();
}

void TreeModel::refreshModel()
{
    saveExpandedItems();
    beginResetModel();
    m_checked.clear();
    visit(m_pRootItem.get(), [](TreeItem* item) { item->m_bExpanded = false; });
    endResetModel();
    for (const TreeItem* item : qAsConst(m_pRootItem->m_lstChildItems)) {
        if (m_lstExpanded.contains(item->m_oBean))
            m_pView->expand(indexOf(item));
    }
}

void TreeModel::clearItems()
{
    if (!m_pRootItem->hasChildren())
        return;
    beginRemoveRows(QModelIndex(), 0, m_pRootItem->childCount() - 1);
    m_checked.clear();
    m_lstExpanded.clear();
    qDeleteAll(m_pRootItem->m_lstChildItems);
    m_pRootItem->m_lstChildItems.clear();
    endRemoveRows();
}

void TreeModel::saveExpandedItems()
{
    for (const TreeItem* item : qAsConst(m_pRootItem->m_lstChildItems)) {
        if (hasId(item) && item->m_bExpanded && !m_lstExpanded.contains(item->m_oBean))
            m_lstExpanded.append(item->m_oBean);
    }
}

void TreeModel::setFilterText(const QString& text)
{
    m_strFilter = text;
    filterChildren(text, m_pRootItem.get());
    if (!text.isEmpty())
        expandAll();
}

bool TreeModel::filterChildren(const QString& text, TreeItem* parent)
{
    bool anyShown = false;
    const QModelIndex parentIndex = indexOf(parent);
    for (int row = 0; row < parent->childCount(); ++row) {
        TreeItem* child = parent->child(row);
        const bool childShown = filterChildren(text, child);
        const bool shown = childShown || child->m_oBean.m_strName.contains(text, Qt::CaseInsensitive);
        m_pView->setRowHidden(row, parentIndex, !shown);
        anyShown = anyShown || shown;
    }
    return anyShown;
}

void TreeModel::expandAll()
{
    // The view opens everything without a signal for each item.
    visit(m_pRootItem.get(), [](TreeItem* item) { item->m_bExpanded = item->hasChildren(); });
    m_pView->expandAll();
}

TreeItem* TreeModel::findTopItem(const QString& id) const
{
    return childWithId(m_pRootItem.get(), id);
}

TreeItem* TreeModel::findChildItem(const QString& id, TreeItem* parent) const
{
    const QModelIndex index = indexOfItem(parent);
    return index.isValid() ? childWithId(itemAt(index), id) : nullptr;
}

// ---- checks ----

bool TreeModel::isShown(const TreeItem* item) const
{
    return !m_pView->isRowHidden(item->row(), indexOf(item->parentItem()));
}

bool TreeModel::isChecked(const TreeItem* item) const
{
    bool anyShown = false;
    for (const TreeItem* child : item->m_lstChildItems) {
        if (!isShown(child))
            continue;
        if (!isChecked(child))
            return false;
        anyShown = true;
    }
    return anyShown || m_checked.contains(item);
}

QList<TreeItem*> TreeModel::checkedItems() const
{
    QList<TreeItem*> items;
    for (auto it = m_checked.keyBegin(); it != m_checked.keyEnd(); ++it)
        items.append(const_cast<TreeItem*>(*it));
    std::sort(items.begin(), items.end(),
              [this](const TreeItem* a, const TreeItem* b) { return m_checked[a] < m_checked[b]; });
    return items;
}

void TreeModel::mark(TreeItem* item, bool checked)
{
    if (!checked)
        m_checked.remove(item);
    else if (!m_checked.contains(item))
        m_checked.insert(item, ++m_checkMoment);
}

void TreeModel::markWithChildren(TreeItem* item, bool checked)
{
    mark(item, checked);
    for (TreeItem* child : qAsConst(item->m_lstChildItems)) {
        if (isShown(child))
            markWithChildren(child, checked);
    }
}

void TreeModel::markFromChildren(TreeItem* item)
{
    const bool anyShown = std::any_of(item->m_lstChildItems.cbegin(), item->m_lstChildItems.cend(),
                                      [this](const TreeItem* child) { return isShown(child); });
    if (anyShown)
        mark(item, isChecked(item));
}

void TreeModel::forget(TreeItem* item)
{
    m_checked.remove(item);
    visit(item, [this](TreeItem* below) { m_checked.remove(below); });
}

void TreeModel::emitChildrenChanged(const TreeItem* item)
{
    if (!item->hasChildren())
        return;
    emit dataChanged(indexOf(item->m_lstChildItems.first()), indexOf(item->m_lstChildItems.last()));
    for (const TreeItem* child : item->m_lstChildItems)
        emitChildrenChanged(child);
}

void TreeModel::checkOnly(const QModelIndexList& indexes)
{
    for (TreeItem* item : qAsConst(m_pRootItem->m_lstChildItems))
        markWithChildren(item, false);
    QSet<TreeItem*> above;
    for (const QModelIndex& index : indexes) {
        markWithChildren(itemAt(index), true);
        for (TreeItem* item = itemAt(index)->parentItem(); item != m_pRootItem.get();
             item = item->parentItem())
            above.insert(item);
    }
    for (TreeItem* item : qAsConst(above))
        markFromChildren(item);
    emitChildrenChanged(m_pRootItem.get());
    emit check_changed();
}

void TreeModel::getCheckedChildIds(QStringList& ids) const
{
    for (const TreeItem* item : checkedItems()) {
        if (!isTopLevelItem(item) && idText(item).contains(m_strFilter))
            appendOnce(ids, idText(item));
    }
}

void TreeModel::getCheckedNvrIds(QStringList& ids) const
{
    for (const TreeItem* item : checkedItems()) {
        if (hasId(item) && (item->hasChildren() || item->m_strIcon == OnlineRecorderIcon))
            appendOnce(ids, idText(item));
    }
}

void TreeModel::getCheckedParentIds(QStringList& ids) const
{
    for (const TreeItem* item : checkedItems())
        appendOnce(ids, idText(item->parentItem()));
}

void TreeModel::getCheckedDevIds(QStringList& ids) const
{
    for (const TreeItem* item : checkedItems()) {
        if (item->m_oBean.m_nType == CTreeItemBean::Device)
            appendOnce(ids, idText(item));
    }
}

bool TreeModel::isChildChecked(const QString& parentId, const QString& childId) const
{
    return std::any_of(m_checked.keyBegin(), m_checked.keyEnd(), [&](const TreeItem* item) {
        return hasId(item) && idText(item) == childId && idText(item->parentItem()) == parentId;
    });
}

void TreeModel::setCheckedIds(const QList<int>& ids)
{
    checkMatching(
        [&](const QVariant& id) { return id.userType() == QMetaType::Int && ids.contains(id.toInt()); });
}

void TreeModel::setCheckedVariantIds(const QList<QVariant>& ids)
{
    checkMatching([&](const QVariant& id) {
        return std::any_of(ids.cbegin(), ids.cend(),
                           [&](const QVariant& wanted) { return sameId(wanted, id); });
    });
}

void TreeModel::checkMatching(const std::function<bool(const QVariant&)>& matches)
{
    m_checked.clear();
    QList<TreeItem*> parents;
    visit(m_pRootItem.get(), [&](TreeItem* item) {
        if (matches(item->m_oBean.m_vId))
            mark(item, true);
        if (item->hasChildren())
            parents.prepend(item); // the lowest come first
    });
    for (TreeItem* item : qAsConst(parents))
        markFromChildren(item);
    emitChildrenChanged(m_pRootItem.get());
    expandAll();
}

// ---- looking for items ----

void TreeModel::setCheckable(bool checkable)
{
    m_bCheckable = checkable;
    m_pDelegate->setCheckable(checkable);
}

int TreeModel::getAllItems(TreeItem* parent, QList<TreeItem*>& items) const
{
    visit(parent, [&](TreeItem* item) { items.append(item); });
    return parent->childCount();
}

bool TreeModel::isTopLevelItem(const TreeItem* item) const
{
    return item->parentItem() == m_pRootItem.get();
}

QVariant TreeModel::currentItemId() const
{
    const QModelIndex current = m_pView->currentIndex();
    return current.isValid() ? itemAt(current)->m_oBean.m_vId : QVariant(-1);
}

void TreeModel::setCurrentById(const QVariant& id)
{
    setCurrentBelow(id, m_pRootItem.get());
}

void TreeModel::setCurrentBelow(const QVariant& id, const TreeItem* parent)
{
    for (const TreeItem* child : parent->m_lstChildItems) {
        if (sameId(child->m_oBean.m_vId, id)) {
            m_pView->setCurrentIndex(indexOf(child));
            return;
        }
        setCurrentBelow(id, child);
    }
}

void TreeModel::expandById(const QVariant& id)
{
    visit(m_pRootItem.get(), [&](TreeItem* item) {
        if (sameId(item->m_oBean.m_vId, id))
            m_pView->expand(indexOf(item));
    });
}

void TreeModel::getExpandedIds(QList<QVariant>& ids) const
{
    visit(m_pRootItem.get(), [&](TreeItem* item) {
        if (item->m_bExpanded && item->hasChildren())
            ids.append(item->m_oBean.m_vId);
    });
}

void TreeModel::findExistingIds(const QList<int>& ids, QList<int>& found) const
{
    visit(m_pRootItem.get(), [&](TreeItem* item) {
        const QVariant& id = item->m_oBean.m_vId;
        if (id.userType() == QMetaType::Int && ids.contains(id.toInt()))
            found.append(id.toInt());
    });
}

#include "moc_TreeModel.cpp"
