#pragma once

#include "CTreeItemBean.h"

#include <QList>
#include <QRect>

/// A small button at the right end of a tree row.
struct stTreeItemBtn {
    int m_nBtnId = 0; ///< what the view reports
    QString m_strBtnIcon;
};

/// One node of the check-box tree: its record and how its row looks. Owns its children. No page
/// uses it.
class TreeItem
{
public:
    explicit TreeItem(TreeItem* parent = nullptr);
    ~TreeItem();
    TreeItem(const TreeItem&) = delete;
    TreeItem& operator=(const TreeItem&) = delete;

    void appendChild(TreeItem* child);
    /// Deletes the child with everything below it.
    void removeChild(TreeItem* child);
    TreeItem* child(int position) const { return m_lstChildItems.value(position, nullptr); }
    int childCount() const { return m_lstChildItems.size(); }
    bool hasChildren() const { return !m_lstChildItems.isEmpty(); }
    int columnCount() const { return 1; }
    QVariant data() const { return m_oBean.m_strName; }
    TreeItem* parentItem() const { return m_pParentItem; }
    int row() const;

    void setExpanded(bool expanded) { m_bExpanded = expanded; }
    void setBtnList(const QList<stTreeItemBtn>& buttons) { m_lstBtns = buttons; }
    void setHoverIcons(const QStringList& icons) { m_lstHoverIcons = icons; }
    void setHoverBtn(int position) { m_nHoverBtn = position; }

    TreeItem* m_pParentItem;
    QList<TreeItem*> m_lstChildItems;
    CTreeItemBean m_oBean;
    QList<stTreeItemBtn> m_lstBtns; ///< the first is the rightmost
    QStringList m_lstHoverIcons;    ///< by position, shown while the mouse is over the button
    bool m_bExpanded = false;       ///< whether the view shows the children
    QRect m_rectItem;               ///< where the row was painted last
    QString m_strIcon;
    QStringList m_lstExtraIcons; ///< drawn over the icon of a channel
    bool m_bMarked = false;      ///< orange text: the camera is a channel already
    bool m_bOnline = true;
    bool m_bHighlight = false; ///< blue text, while not online
    int m_nHoverBtn = -1;      ///< position of the button under the mouse

private:
    mutable int m_nRowHint = 0; ///< the row at which the item was last found, tried first next time
};
