#include "Card.h"
#include "Cards.h"

#include "model/CUIDeviceBean.h"
#include "widgets/CVTNoFocusDelegate.h"
#include "widgets/CVTTableModel.h"
#include "widgets/CVTTableView.h"

#include <QColor>
#include <QHeaderView>

namespace
{
enum Column { Check, Name, Address, Model, Status, Operation = 11, ColumnCount };

class SampleModel : public CVTTableModel
{
public:
    SampleModel(QTableView* view, QList<CUIDeviceBean>* rows, QObject* parent)
        : CVTTableModel(view, parent), m_rows(rows)
    {
        setRows(rows, &CUIDeviceBean::m_lDevId);
        initHeaderLabels();
        setIpColumn(Address);
    }

    int columnCount(const QModelIndex& = {}) const override { return ColumnCount; }
    void initHeaderLabels() override
    {
        m_headerLabels =
            QStringList{"√", "Device Name", "IP", "Model", "Status", "", "", "", "", "", "", "Operation"};
    }
    QVariant data(const QModelIndex& index, int role) const override
    {
        const CUIDeviceBean& dev = m_rows->at(index.row());
        switch (role) {
        case Qt::ForegroundRole:
            return QColor(dev.m_nLoginState == LOGIN_STATE_ONLINE ? "#000000" : "#666666");
        case LoginStateRole:
            return dev.m_nLoginState;
        case DeviceTypeRole:
            return dev.m_lDevType;
        case CellTextRole:
            return QStringList{"", dev.m_strDevName, dev.m_strIp, dev.m_strModel, dev.m_strVersionDesc}.value(
                index.column());
        default:
            return CVTTableModel::data(index, role);
        }
    }

private:
    QList<CUIDeviceBean>* m_rows;
};

class SampleView : public CVTTableView
{
public:
    using CVTTableView::CVTTableView;

    QString btnIconPath(int row, int btnId) override
    {
        const bool hover = isHovered(row, btnId);
        switch (btnId) {
        case CVTNoFocusDelegate::BtnDetails:
            return hover ? ":/images/detail_new_hover.png" : ":/images/detail_new_normal.png";
        case CVTNoFocusDelegate::BtnWeb:
            return hover ? ":/images/web_new_hover.png" : ":/images/web_new_normal.png";
        case CVTNoFocusDelegate::BtnCloud:
            return hover ? ":/images/cloud_new_hover.png" : ":/images/cloud_new_normal.png";
        case CVTNoFocusDelegate::BtnEdit:
            return hover ? ":/images/edit_new_active.png" : ":/images/edit_new_inactive.png";
        case CVTNoFocusDelegate::BtnPreview:
            return hover ? ":/images/preview_new_active.png" : ":/images/preview_new_inactive.png";
        default:
            return {};
        }
    }
    QString btnTextColor(int row, int btnId) override { return isHovered(row, btnId) ? "#58A1F4" : ""; }

protected:
    void btnPressed(int, int, const QModelIndex&) override {}
    void btnHovered(int, int, const QModelIndex&) override {}

private:
    static bool isHovered(int row, int btnId) { return row == 1 && btnId == CVTNoFocusDelegate::BtnDetails; }
};

CUIDeviceBean device(int id, const char* name, const char* ip, const char* model, const char* status,
                     int loginState = LOGIN_STATE_ONLINE)
{
    CUIDeviceBean dev;
    dev.m_lDevId = id;
    dev.m_strDevName = name;
    dev.m_strIp = ip;
    dev.m_strModel = model;
    dev.m_strVersionDesc = status;
    dev.m_nLoginState = loginState;
    dev.m_lDevType = DT_IPC_1;
    return dev;
}
} // namespace

QWidget* tableCard()
{
    static QList<CUIDeviceBean> rows{
        device(1, "Main Gate 01", "192.168.1.20", "IPC-R4", "Login succeeded"),
        device(2, "Main Gate 02", "192.168.1.21", "IPC-R4", "Row under the mouse"),
        device(3, "Lobby Dome", "192.168.1.24", "IPC-P1", "Selected and checked"),
        device(4, "Car Park East", "192.168.1.40", "IPC-R4", "Not logged in: grey text", LOGIN_STATE_FAILED),
        device(5, "A name much too long for its column", "192.168.1.42", "IPC-Q4", "Login succeeded"),
    };
    auto* card = new Card("Table");
    auto* view = new SampleView(card);
    auto* model = new SampleModel(view, &rows, view);
    view->setModel(model);
    view->setItemDelegate(new CVTNoFocusDelegate(view, &rows, TABLE_DEVICE_LIST, view));
    view->verticalHeader()->setDefaultSectionSize(48);
    const int widths[] = {30, 130, 120, 120, 220};
    for (int column = 0; column < ColumnCount; ++column) {
        if (column < 5)
            view->setColumnWidth(column, widths[column]);
        else if (column != Operation)
            view->hideColumn(column);
    }
    view->setSortIndicator(Address);
    view->setFixedHeight(36 + 48 * rows.size());
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view->selectRow(2);
    model->checkByKey(3);
    view->selectRow(2);
    model->setHoverRow(1);
    card->grid()->addWidget(view, 0, 0);
    return card;
}
