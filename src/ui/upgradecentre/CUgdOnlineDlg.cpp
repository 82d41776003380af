#include "CUgdOnlineDlg.h"

#include "devicetable/ColumnWidths.h"
#include "upgrade/CBufferThread.h"
#include "upgrade/CCheckBatch.h"
#include "upgrade/CMaintainThread.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/ButtonBar.h"
#include "upgradetables/CCustomUgdTableModel.h"
#include "upgradetables/COnlineUgdDlgTableModel.h"
#include "upgradetables/COnlineUgdDlgTableView.h"
#include "upgradetables/DevStatusViewDelegate.h"
#include "widgets/CTableModelFactory.h"
#include "widgets/Messages.h"
#include "widgets/WaitWidget.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

using Model = COnlineUgdDlgTableModel;

/// The answer for the recorders of an earlier opening can come late. Under its empty key a map lists the
/// devices that were asked.
static bool tellsOfAll(const CUgdOnlineDlg::ChannelMap& channels, const QList<CUIDeviceBean>& rows)
{
    QSet<qint64> asked;
    for (const CUIDeviceBean& dev : channels.value({}))
        asked.insert(dev.m_lDevId);
    return std::all_of(rows.cbegin(), rows.cend(), [&](const CUIDeviceBean& dev) {
        return Model::isChannel(dev) || asked.contains(dev.m_lDevId);
    });
}

CUgdOnlineDlg::CUgdOnlineDlg(QWidget* parent)
    : DialogEx(parent), m_pWaitWidget(new WaitWidget(true, true, false, false)),
      m_pMaintainThread(new CMaintainThread(this))
{
    setWindowTitle(tr("Select Device"));
    setResizable(false);
    setFixedSize(950, 500);
    buildForm();
    slotChangeSelectCnt();

    m_pWaitWidget->setParentWidget(this);
    m_waitLimit.setSingleShot(true);
    connect(m_pWaitWidget, &WaitWidget::sigStop, this, &CUgdOnlineDlg::slotHideWaitDlg);
    connect(&m_waitLimit, &QTimer::timeout, this, &CUgdOnlineDlg::slotHideWaitDlg);
    connectEngine();
}

CUgdOnlineDlg::~CUgdOnlineDlg()
{
    delete m_pMaintainThread;
}

void CUgdOnlineDlg::buildForm()
{
    auto* split = new QLabel;
    split->setObjectName("labSplitLine");
    split->setFixedSize(1, 14);
    m_selectCount = new QLabel;
    m_selectCount->setObjectName("labSelectNum");
    m_selectCount->setProperty("caption", true);
    m_selectCount->setFixedHeight(30);
    auto* head = new QHBoxLayout;
    head->setContentsMargins(10, 10, 10, 10);
    head->setSpacing(8);
    head->addWidget(new QLabel(tr("Select the channels under the NVR to upgrade")));
    head->addWidget(split);
    head->addWidget(m_selectCount);
    head->addStretch();

    auto* view = new COnlineUgdDlgTableView;
    view->setObjectName("oOnlineTbv");
    m_pModel = static_cast<Model*>(
        CTableModelFactory::getInstance()->createTableModel(TABLE_ONLINE_UPGRADE, view, &m_lstShowDev));
    m_pModel->setParent(view);
    view->setModel(m_pModel);
    view->setItemDelegate(new DevStatusViewDelegate(view, view));
    (new ColumnWidths(view))
        ->setColumns({{30, 30}, {200, 200}, {160, 110}, {120, 90}, {140, 110}, {170, 110}, {110, 110}});

    QPushButton* okBtn = makeButton("oOkBtn", tr("OK"));
    QPushButton* cancelBtn = makeButton("oCancelBtn", tr("Cancel"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(head);
    layout->addWidget(view, 1);
    layout->addWidget(makeButtonBar({okBtn, cancelBtn}));

    connect(okBtn, &QPushButton::clicked, this, &CUgdOnlineDlg::onOkClicked);
    connect(cancelBtn, &QPushButton::clicked, this, &CUgdOnlineDlg::onCloseDialog);
    connect(view, &COnlineUgdDlgTableView::expand_row, this, &CUgdOnlineDlg::soltExpandRow);
    connect(view, &QAbstractItemView::entered, this,
            [this](const QModelIndex& cell) { m_pModel->setHoverRow(cell.row()); });
    connect(view->horizontalHeader(), &QHeaderView::sectionPressed, this,
            &CUgdOnlineDlg::onEncTableViewHeaderClicked);
    connect(m_pModel, qOverload<>(&Model::sigChangeSelect), this, &CUgdOnlineDlg::slotChangeSelectCnt);
}

void CUgdOnlineDlg::connectEngine()
{
    CMaintainThread* const engine = m_pMaintainThread;
    connect(this, &CUgdOnlineDlg::sigCheck, engine, &CMaintainThread::checkUpdate);
    connect(engine, &CMaintainThread::sigCheckResult, this, &CUgdOnlineDlg::getCheckRltSlot);
    connect(engine, &CMaintainThread::sigUpgrade, this, &CUgdOnlineDlg::upgradeSlot);
    connect(engine, &CMaintainThread::sigResult, this, &CUgdOnlineDlg::getResultSlot);
    connect(engine, &CMaintainThread::sigResult, this, &CUgdOnlineDlg::sigDlgResult);

    auto* buffer = new CBufferThread(this);
    connect(engine, &CMaintainThread::sigWaitForDownLoad, buffer, &CBufferThread::waitForDownloadSlot);
    connect(engine, &CMaintainThread::sigStartDownLoad, buffer, &CBufferThread::ReDownloadSlot);
    connect(buffer, &CBufferThread::sigDownLoad, engine, &CMaintainThread::downloadSlot);
    engine->queryUpgradeSvc();
}

// Rows

void CUgdOnlineDlg::setDevList(const QList<CUIDeviceBean>& devices)
{
    clearChecked();
    m_lstAllDev = devices;
    for (CUIDeviceBean& dev : m_lstAllDev)
        dev.m_bExpanded = false;
    showRows();
    m_unanswered.clear();
    slotHideWaitDlg();
    if (!devices.isEmpty())
        showWaiting();
}

void CUgdOnlineDlg::setChannelMap(const ChannelMap& channels)
{
    if (!tellsOfAll(channels, m_lstAllDev))
        return;
    QHash<qint64, CUIDeviceBean> asked; // a recorder may have moved since its row was made
    for (const CUIDeviceBean& recorder : channels.value({}))
        asked.insert(recorder.m_lDevId, recorder);
    QList<CUIDeviceBean> all;
    for (CUIDeviceBean dev : qAsConst(m_lstAllDev)) {
        if (Model::isChannel(dev))
            continue;
        dev.m_strIp = asked[dev.m_lDevId].m_strIp;
        dev.m_nPort = asked[dev.m_lDevId].m_nPort;
        all << dev << channels.value(childKey(dev));
    }
    m_lstAllDev = all;
    showRows();
    checkAllDevices();
    slotHideWaitDlg();
}

void CUgdOnlineDlg::showRows()
{
    m_positions.clear();
    m_lstShowDev.clear();
    bool isOpen = false;
    for (int position = 0; position < m_lstAllDev.size(); ++position) {
        const CUIDeviceBean& dev = m_lstAllDev.at(position);
        m_positions.insert(dev.m_lDevId, position);
        if (!Model::isChannel(dev))
            isOpen = dev.m_bExpanded;
        if (isOpen || !Model::isChannel(dev))
            m_lstShowDev.append(dev);
    }
    m_pModel->rowsChanged();
    m_pModel->setFamilies(m_lstAllDev);
}

void CUgdOnlineDlg::soltExpandRow(int row)
{
    const CUIDeviceBean* dev = m_pModel->device(row);
    if (!dev || Model::isChannel(*dev))
        return;
    m_lstAllDev[m_positions.value(dev->m_lDevId)].m_bExpanded = !dev->m_bExpanded;
    showRows();
}

void CUgdOnlineDlg::showWaiting()
{
    m_pWaitWidget->show();
    m_pWaitWidget->raise();
    m_waitLimit.start(CCheckBatch::DefaultPatience);
}

void CUgdOnlineDlg::slotHideWaitDlg()
{
    m_isAccepting = false;
    m_waitLimit.stop();
    m_pWaitWidget->hide();
}

// What the engine tells

void CUgdOnlineDlg::checkAllDevices()
{
    for (CUIDeviceBean dev : qAsConst(m_lstAllDev)) {
        dev.m_enUpgradeStatus = OPERATE_STATUS_NONE;
        dev.m_bCheckFlag = false;
        m_unanswered.insert(dev.m_lDevId);
        emit sigCheck(dev);
    }
}

void CUgdOnlineDlg::getCheckRltSlot(const CUIDeviceBean& result)
{
    if (!m_positions.contains(result.m_lDevId))
        return;
    CUIDeviceBean& dev = m_lstAllDev[m_positions.value(result.m_lDevId)];
    if (dev.m_lChannelId != result.m_lChannelId || dev.m_lstParentKey != result.m_lstParentKey)
        return;
    dev.m_bCheckFlag = result.m_bCheckFlag;
    if (result.m_enUpgradeStatus == OPERATE_STATUS_CLOUD_EXCEPTION) {
        dev.m_strNewVersion = CCustomUgdTableModel::getUpgradeStatusText(result);
    } else if (!dev.m_bCheckFlag) {
        dev.m_strNewVersion = result.m_strVersionDesc;
        dev.m_strTargetVersion = dev.m_strVersion; // an online upgrade finds it reached
    } else {
        dev.m_strNewVersion = result.m_strNewVersion;
        dev.m_strReleaseDate = result.m_strReleaseDate;
        dev.m_strDownloadUrl = result.m_strDownloadUrl;
        dev.m_strVersionDesc = result.m_strVersionDesc;
        dev.m_strFileSize = result.m_strFileSize;
    }
    for (int row = 0; row < m_lstShowDev.size(); ++row) {
        if (m_lstShowDev.at(row).m_lDevId == dev.m_lDevId) {
            m_lstShowDev[row] = dev;
            emit m_pModel->dataChanged(m_pModel->index(row, Model::NewVersionColumn),
                                       m_pModel->index(row, Model::ReleaseColumn));
        }
    }
    m_unanswered.remove(dev.m_lDevId);
    if (m_isAccepting)
        onOkClicked();
}

void CUgdOnlineDlg::getResultSlot(const CUIDeviceBean& result)
{
    for (CUIDeviceBean& dev : m_lstAllDev) {
        if (addressAndPort(dev) == addressAndPort(result)) {
            dev.m_enUpgradeStatus = result.m_enUpgradeStatus;
            emit sigDlgResult(dev);
        }
    }
}

void CUgdOnlineDlg::upgradeSlot(const QString& path, const CUIDeviceBean& dev)
{
    QList<CUIDeviceBean> devices{dev};
    emit sigRemoteUpgrade(path, 0, devices);
}

// Choosing

void CUgdOnlineDlg::clearChecked()
{
    m_pModel->clearChecked();
}

void CUgdOnlineDlg::onEncTableViewHeaderClicked(int section)
{
    if (section == Model::CheckColumn)
        m_pModel->checkAll();
}

void CUgdOnlineDlg::slotChangeSelectCnt()
{
    m_selectCount->setText(tr("Selected channel(s): %1").arg(checkedRecords().size()));
}

QList<CUIDeviceBean> CUgdOnlineDlg::checkedRecords() const
{
    QList<CUIDeviceBean> records;
    for (const qint64 id : m_pModel->checkedIds()) {
        const CUIDeviceBean dev = m_lstAllDev.value(m_positions.value(id, -1));
        if (m_positions.contains(id) && (Model::isChannel(dev) || !isRecorder(dev.m_lDevType)))
            records.append(dev);
    }
    return records;
}

QList<CUIDeviceBean> CUgdOnlineDlg::recordersWith(const QList<CUIDeviceBean>& channels) const
{
    QList<CUIDeviceBean> recorders;
    QHash<QStringList, int> chosen;
    for (const CUIDeviceBean& channel : channels) {
        if (!Model::isChannel(channel))
            continue;
        if (!chosen.contains(channel.m_lstParentKey)) {
            int owner = m_positions.value(channel.m_lDevId);
            while (Model::isChannel(m_lstAllDev.at(owner)))
                --owner;
            chosen.insert(channel.m_lstParentKey, recorders.size());
            recorders.append(m_lstAllDev.at(owner));
            setUpgradeTarget(recorders.last(), UPGRADE_TARGET_CHANNELS);
            if (!recorders.last().m_bCheckFlag)
                recorders.last().m_strNewVersion.clear(); // this dialog says there why there is none
        }
        CUIDeviceBean& recorder = recorders[chosen.value(channel.m_lstParentKey)];
        if (recorder.m_lUpgChnNum >= ChannelIds::Capacity)
            continue;
        recorder.m_arrUpgChnId.set(int(recorder.m_lUpgChnNum++), int(channel.m_lChannelId));
        recorder.m_lstChnDownloadUrl.append(channel.m_strDownloadUrl);
        recorder.m_lstChannel.append(channel);
    }
    return recorders;
}

void CUgdOnlineDlg::onOkClicked()
{
    const QList<CUIDeviceBean> checked = checkedRecords();
    if (checked.isEmpty()) {
        showWarning(this, tr("Please select devices."));
        return;
    }
    // Without the answer of the cloud an online upgrade would have no package.
    m_isAccepting = std::any_of(checked.cbegin(), checked.cend(), [this](const CUIDeviceBean& dev) {
        return m_unanswered.contains(dev.m_lDevId);
    });
    if (m_isAccepting)
        return showWaiting();
    slotHideWaitDlg();
    m_lstResult.clear();
    const qint64 type = m_lstAllDev.first().m_lDevType;
    if (isRecorder(type)) {
        m_lstResult = recordersWith(checked);
    } else if (isCamera(type)) {
        m_lstResult = checked;
        for (CUIDeviceBean& dev : m_lstResult)
            setUpgradeTarget(dev, 0);
    }
    accept();
}

void CUgdOnlineDlg::onCloseDialog()
{
    slotHideWaitDlg();
    reject();
}

#include "moc_CUgdOnlineDlg.cpp"
