#include "CUgdOfflineDlg.h"

#include "COfflineUgdDlgTableModel.h"
#include "COfflineUgdDlgTableView.h"
#include "CheckTable.h"
#include "base/Common.h"
#include "device/LoginHelpers.h"
#include "devicetable/ColumnWidths.h"
#include "upgrade/UpgradeFile.h"
#include "upgrade/UpgradeTarget.h"
#include "upgradetables/ButtonBar.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/DialogPtr.h"
#include "widgets/Messages.h"

#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>

#include <algorithm>

namespace
{

const QString PathSetting = QStringLiteral("UpgradeFilePath");

QString folderOf(const QString& path)
{
    return path.left(path.lastIndexOf('/') + 1);
}

} // namespace

CUgdOfflineDlg::CUgdOfflineDlg(QWidget* parent)
    : DialogEx(parent), m_fileEdit(makeField<QLineEdit>("oUpdFileEdt", 412))
{
    setResizable(false);
    setFixedSize(918, 488);

    auto* view = named<COfflineUgdDlgTableView>("oOfflineTbv");
    m_pModel = setUpCheckTable(view, TABLE_OFFLINE_UPGRADE, &m_lstDev);
    (new ColumnWidths(view))->setColumns({{30, 30}, {220, 200}, {200, 160}, {160, 120}, {200, 170}});

    m_fileEdit->setReadOnly(true);
    auto* fileBtn = new CEmbedBtn(m_fileEdit);
    fileBtn->setObjectName("oFileBtn");
    fileBtn->setIcon(QIcon(":/images/mtn_filedialog.png"));
    fileBtn->setIconSize({24, 24});
    fileBtn->setFocusPolicy(Qt::TabFocus);
    fileBtn->setAutoDefault(false);
    auto* hint = new QLabel(tr("Please choose the correct upgrade file."));
    hint->setProperty("caption", true);
    auto* fileRow = new QHBoxLayout;
    fileRow->setContentsMargins(20, 12, 20, 12);
    fileRow->setSpacing(10);
    fileRow->addWidget(new QLabel(tr("Upgrade File")));
    fileRow->addWidget(m_fileEdit);
    fileRow->addWidget(hint, 1);

    QPushButton* okBtn = makeButton("oOkBtn", tr("OK"));
    QPushButton* cancelBtn = makeButton("oCancelBtn", tr("Cancel"));
    QFrame* bar = makeButtonBar({okBtn, cancelBtn});
    tipWithOwnTexts(bar);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(view, 1);
    layout->addLayout(fileRow);
    layout->addWidget(bar);

    connect(fileBtn, &QPushButton::clicked, this, &CUgdOfflineDlg::chooseFile);
    connect(okBtn, &QPushButton::clicked, this, &CUgdOfflineDlg::onOkClicked);
    connect(cancelBtn, &QPushButton::clicked, this, &CUgdOfflineDlg::onCloseDialog);
}

// The file

void CUgdOfflineDlg::loadFilePath()
{
    const QString stored = getConfigValue(PathSetting).toString();
    if (stored.isEmpty()) {
        m_strFilePath = getAppDir();
        return;
    }
    m_strFilePath = folderOf(stored);
    m_fileEdit->setText(QFileInfo::exists(stored) ? stored : m_strFilePath);
}

void CUgdOfflineDlg::chooseFile()
{
    const DialogPtr chooser(new QFileDialog(this, tr("Select Upgrade File"), m_strFilePath,
                                            tr("zip Files (*.zip);;bin Files (*.bin);;tgz Files (*.tgz)")));
    chooser->setFileMode(QFileDialog::ExistingFile);
    if (chooser->exec() != QDialog::Accepted || !chooser)
        return;
    const QString path = chooser->selectedFiles().value(0);
    setConfigValue(PathSetting, path);
    m_strFilePath = folderOf(path);
    m_fileEdit->setText(path);
}

// Rows

QList<CUIDeviceBean> CUgdOfflineDlg::channelsOf(const CUIDeviceBean& dev)
{
    QList<CUIDeviceBean> channels;
    if ((dev.m_lDevType == DT_NVR_101 || dev.m_lDevType == DT_NVR_102) && dev.m_lpUserID &&
        dev.m_lChannelNum > 0)
        readOnlineChannels(dev, channels);
    return channels;
}

void CUgdOfflineDlg::setDevList(const QList<CUIDeviceBean>& devices)
{
    m_lstDev.clear();
    for (const CUIDeviceBean& dev : devices) {
        for (CUIDeviceBean row : QList<CUIDeviceBean>{dev} + channelsOf(dev)) {
            row.m_lRowNo = m_lstDev.size();
            row.m_strIp = dev.m_strIp;
            row.m_nLoginState = LOGIN_STATE_ONLINE;
            setUpgradeTarget(row, 0);
            m_lstDev.append(row);
        }
    }
    m_pModel->clearChecked();
    m_pModel->checkAll();
}

void CUgdOfflineDlg::clearChecked()
{
    m_pModel->clearChecked();
}

// Ending

QList<CUIDeviceBean> CUgdOfflineDlg::chosenDevices() const
{
    QList<CUIDeviceBean> chosen;
    for (const qint64 rowNo : m_pModel->checkedIds()) {
        const CUIDeviceBean& row = m_lstDev.at(int(rowNo));
        if (!COfflineUgdDlgTableModel::isChannel(row)) {
            chosen.append(row);
            continue;
        }
        // A channel that finds its recorder's entry full begins another one.
        auto entry = std::find_if(chosen.begin(), chosen.end(), [&row](const CUIDeviceBean& dev) {
            return dev.m_lpUserID == row.m_lpUserID && dev.m_lUpgChnNum < ChannelIds::Capacity;
        });
        if (entry == chosen.end())
            entry = chosen.insert(entry, row);
        entry->m_arrUpgChnId.set(int(entry->m_lUpgChnNum++), int(row.m_lChannelId));
    }
    return chosen;
}

void CUgdOfflineDlg::onOkClicked()
{
    const QString path = m_fileEdit->text();
    if (!UpgradeFile::isPackagePath(path)) {
        showWarning(this, tr("Please select the upgrade file."));
    } else if (m_pModel->checkedCount() == 0) {
        showWarning(this, tr("Please select devices."));
    } else if (confirm(this, tr("Do you want to upgrade the software?"))) {
        QList<CUIDeviceBean> devices = chosenDevices();
        emit sigOfflineUpgrade(path, 0, devices);
        accept();
    }
}

void CUgdOfflineDlg::onCloseDialog()
{
    reject();
}

#include "moc_CUgdOfflineDlg.cpp"
