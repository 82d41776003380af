#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CVTTableModel.h"

#include <QHeaderView>

/// Gives the view the model and the delegate of its table type, the shaded row under the mouse and the header
/// box that checks all rows. The view owns the model.
inline CVTTableModel* setUpCheckTable(QTableView* view, TABLE_TYPE_E type, QList<CUIDeviceBean>* rows)
{
    CVTTableModel* model = CTableModelFactory::getInstance()->createTableModel(type, view, rows);
    model->setParent(view);
    view->setModel(model);
    view->setItemDelegate(new CVTNoFocusDelegate(view, rows, type, view));
    QObject::connect(view, &QAbstractItemView::entered, model,
                     [model](const QModelIndex& cell) { model->setHoverRow(cell.row()); });
    QObject::connect(view->horizontalHeader(), &QHeaderView::sectionPressed, model, [model](int section) {
        if (section == 0)
            model->checkAll();
    });
    return model;
}
