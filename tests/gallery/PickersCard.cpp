/*
 * Builds a card with a channel tree next to a time picker, both live. The tree is filled through
 * its model with one recorder and three channels below it, which differ in being checked, marked
 * or offline.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CTimeSelect.h"
#include "widgets/TreeModel.h"
#include "widgets/TreeViewEx.h"

#include <QHBoxLayout>

namespace
{
TreeItem* add(TreeModel* tree, const QString& name, const QString& icon, TreeItem* parent = nullptr)
{
    TreeItem item;
    item.m_oBean.m_vId = name;
    item.m_oBean.m_strName = name;
    item.m_strIcon = icon;
    item.m_lstBtns = {{1, ":/images/delete_inactive.png"}};
    // Callers adjust an item through the returned pointer, as the local one ends with this
    // function.
    return tree->addItem(item, parent);
}

QWidget* channelTree()
{
    auto* view = new TreeViewEx;
    auto* tree = new TreeModel(view, true, view);
    view->setModel(tree);
    TreeItem* recorder = add(tree, "Recorder 1", ":/images/nvr_online.png");
    TreeItem* gate = add(tree, "Main Gate 01", "", recorder);
    add(tree, "Main Gate 02", "", recorder)->m_bMarked = true;
    add(tree, "Car Park East", "", recorder)->m_bOnline = false;
    // Expands just the items that exist by now, so it comes after the last add.
    view->expandAll();
    // The check goes through the model, unlike the marked and online flags, which are written
    // straight to the items before the view is shown.
    tree->setData(tree->indexOfItem(gate), Qt::Checked, Qt::CheckStateRole);
    view->setCurrentIndex(tree->indexOfItem(gate));
    view->setFixedSize(200, 206);
    return view;
}
} // namespace

QWidget* pickersCard()
{
    auto* time = new CTimeSelect;
    time->setTitle("Start Time");
    time->setTime("08:30:00");

    auto* card = new Card("Channel tree and time picker");
    auto* row = new QHBoxLayout;
    row->setSpacing(16);
    row->addWidget(channelTree());
    row->addWidget(time);
    card->grid()->addLayout(row, 0, 0);
    return card;
}
