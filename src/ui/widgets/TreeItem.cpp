#include "TreeItem.h"

TreeItem::TreeItem(TreeItem* parent) : m_pParentItem(parent)
{
}

TreeItem::~TreeItem()
{
    qDeleteAll(m_lstChildItems);
}

void TreeItem::appendChild(TreeItem* child)
{
    m_lstChildItems.append(child);
}

void TreeItem::removeChild(TreeItem* child)
{
    if (m_lstChildItems.removeOne(child))
        delete child;
}

int TreeItem::row() const
{
    if (!m_pParentItem)
        return 0;
    if (m_pParentItem->child(m_nRowHint) != this)
        m_nRowHint = m_pParentItem->m_lstChildItems.indexOf(const_cast<TreeItem*>(this));
    return m_nRowHint;
}
