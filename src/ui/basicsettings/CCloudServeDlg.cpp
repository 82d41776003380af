#include "CCloudServeDlg.h"

#include "base/CVTLogThread.h"
#include "device/CDeviceLocks.h"
#include "device/RecordText.h"
#include "ui_CCloudServeDlg.h"
#include "widgets/CWaitDlg.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"
#include "widgets/TextRoom.h"
#include "widgets/WidgetHelpers.h"

#include <QButtonGroup>
#include <QEvent>
#include <QTextDocument>
#include <QTimer>
#include <QUrl>

namespace
{

const QString MakerCloud = QStringLiteral("nimbral.example");

QString withScheme(const QString& address)
{
    return address.contains(QLatin1String("http")) ? address : QStringLiteral("http://%1").arg(address);
}

/// The address comes from a device: it may name a web page, but no file and no program.
void openWebPage(const QString& address)
{
    const QUrl url(address);
    if (url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"))
        openInDesktop(url);
    else
        LOG_WARNING("Not a web page: " + address);
}

} // namespace

CCloudServeDlg::CCloudServeDlg(QWidget* parent) : DialogEx(parent), ui(std::make_unique<Ui::CCloudServeDlg>())
{
    ui->setupUi(this);
    const int labelWidth = widenLabels({ui->Cloudlabel, ui->oConvenientLbl, ui->label_2, ui->label_3,
                                        ui->label_CloudUser, ui->label_5, ui->label_Protocol, ui->label_8});
    setMaximumWidth(width() + labelWidth - FormGrid::LabelWidth);
    resize(maximumWidth(), height());
    setResizable(false);
    ui->oRefreshBtn->setObjectName("BasicBtn");
    ui->oDeleteBtn->setObjectName("oRedefaultBtn");
    auto* cloud = new QButtonGroup(this);
    cloud->addButton(ui->CloudRadioBtn_on);
    cloud->addButton(ui->CloudRadioBtn_off);
    auto* signup = new QButtonGroup(this);
    signup->addButton(ui->ConvenientRadioBtn_on);
    signup->addButton(ui->ConvenientRadioBtn_off);

    for (QLabel* link : {ui->label_serveAddress, ui->label_ProtocolAddr}) {
        link->setObjectName("oLinkLbl");
        link->installEventFilter(this);
    }
    ui->label_8->hide();
    ui->label_QRCode->hide();
}

CCloudServeDlg::~CCloudServeDlg() = default;

void CCloudServeDlg::initConnect()
{
    connect(ui->CloudRadioBtn_on, &QRadioButton::toggled, this, &CCloudServeDlg::onRadioButtonSlot);
    connect(ui->ConvenientRadioBtn_on, &QRadioButton::toggled, this,
            &CCloudServeDlg::onConvenientRadioButtonSlot);
    connect(ui->oDeleteBtn, &QPushButton::clicked, this, &CCloudServeDlg::onPushButtonSlot);
    connect(ui->oRefreshBtn, &QPushButton::clicked, this, &CCloudServeDlg::onRefreshButtonSlot);
}

bool CCloudServeDlg::getCloudCfg(CUIDeviceBean& dev)
{
    m_oDev = dev;
    if (!m_oDev.m_lpUserID) {
        tell(CMsgDlg::Error, tr("Failed to get the cloud configurations."));
        return false;
    }

    // After a refresh that fails the dialog still shows, and would write, what was read before.
    KAVRIX_CLOUD_INFO_S cloud{};
    if (KAVRIX_GetNetWorkCloudInfo(m_oDev.m_lpUserID, &cloud) != 1 || !cloud.registerCode[0]) {
        logFailure("Dev(addr:%1) KAVRIX_GetNetWorkCloudInfo failed, ErrorCode:%2");
        tell(CMsgDlg::Warning, tr("This device does not support the cloud service."));
        return false;
    }
    m_stCloud = cloud;

    m_nAddWithoutSignup = 0;
    int32_t returned = 0;
    m_bSupportsAddWithoutSignup =
        KAVRIX_GetDevConfig(m_oDev.m_lpUserID, int(m_oDev.m_lChannelId), KAVRIX_GET_ADD_WITHOUT_SIGNUP,
                            &m_nAddWithoutSignup, sizeof m_nAddWithoutSignup, &returned) == 1;
    if (!m_bSupportsAddWithoutSignup)
        logFailure("Dev(addr:%1) KAVRIX_GetDevConfig failed, ErrorCode:%2");
    return true;
}

void CCloudServeDlg::updateCloudUI()
{
    const QString server = recordText(m_stCloud.server);
    const QString registerCode = recordText(m_stCloud.registerCode);
    (m_stCloud.enabled ? ui->CloudRadioBtn_on : ui->CloudRadioBtn_off)->setChecked(true);
    ui->label_serveAddress->setText(server);
    ui->label_registerCode->setText(registerCode);
    ui->label_CloudUserName->setText(recordText(m_stCloud.userName));
    ui->label_QRCode->setPixmap(createQRCode(registerCode, 111));

    ui->oConvenientLbl->setVisible(m_bSupportsAddWithoutSignup);
    ui->convenient->setVisible(m_bSupportsAddWithoutSignup);
    if (m_bSupportsAddWithoutSignup)
        (m_nAddWithoutSignup ? ui->ConvenientRadioBtn_on : ui->ConvenientRadioBtn_off)->setChecked(true);

    const bool online = m_stCloud.state == 1;
    ui->pStatePic->setPixmap(QIcon(online ? ":/images/online.png" : ":/images/offline.png").pixmap({12, 12}));
    ui->pStateLbl->setText(online ? tr("Online") : tr("Offline"));
    ui->oDeleteBtn->setVisible(online);

    const QString address = withScheme(server);
    ui->label_ProtocolAddr->setText(QStringLiteral("%1/doc/termsofservice.html").arg(address));
    for (QLabel* link : {ui->label_serveAddress, ui->label_ProtocolAddr})
        link->setToolTip(Qt::convertFromPlainText(link->text())); // long ones are cut
    ui->Cloudlabel->setText(address.contains(MakerCloud) ? tr("Nimbral:") : QStringLiteral("P2P:"));
}

bool CCloudServeDlg::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        if (watched == ui->label_serveAddress)
            openWebPage(withScheme(ui->label_serveAddress->text()));
        else if (watched == ui->label_ProtocolAddr)
            openWebPage(ui->label_ProtocolAddr->text());
    }
    return DialogEx::eventFilter(watched, event);
}

bool CCloudServeDlg::change(const std::function<int()>& call) const
{
    const CDeviceLocks::Change change(m_oDev);
    return change && call() == 1;
}

void CCloudServeDlg::onRadioButtonSlot(bool on)
{
    m_stCloud.enabled = on;
    if (change([this] { return KAVRIX_SetNetWorkCloudInfo(m_oDev.m_lpUserID, &m_stCloud); })) {
        ui->oBanner->showResult(tr("Operation succeeded. Please click Refresh."), true);
        return;
    }
    logFailure("Dev(addr:%1) KAVRIX_SetNetWorkCloudInfo failed,ErrorCode:%2");
    tell(CMsgDlg::Error, tr("Failed to set the cloud service."));
}

void CCloudServeDlg::onConvenientRadioButtonSlot(bool on)
{
    m_nAddWithoutSignup = on;
    if (change([this] {
            return KAVRIX_SetDevConfig(m_oDev.m_lpUserID, int(m_oDev.m_lChannelId),
                                       KAVRIX_SET_ADD_WITHOUT_SIGNUP, &m_nAddWithoutSignup,
                                       sizeof m_nAddWithoutSignup);
        })) {
        ui->oBanner->showResult(tr("Operation succeeded."), true);
        return;
    }
    logFailure("Dev(addr:%1) KAVRIX_SetDevConfig failed, ErrorCode:%2");
    tell(CMsgDlg::Error, tr("Failed to set Add Without Signup."));
}

void CCloudServeDlg::onPushButtonSlot()
{
    if (!confirm(this, tr("Delete the device from the cloud account?")))
        return;
    if (change([this] {
            return KAVRIX_UnRegCloud(m_oDev.m_lpUserID, recordText(m_stCloud.userName).toUtf8());
        })) {
        ui->oBanner->showResult(tr("Operation succeeded. Please click Refresh."), true);
        return;
    }
    logFailure("Dev(addr:%1) KAVRIX_UnRegCloud failed, ErrorCode:%2");
    tell(CMsgDlg::Error, tr("Failed to delete the device from the cloud account."));
}

void CCloudServeDlg::onRefreshButtonSlot()
{
    showWaitDlg();
    // The device needs a moment to pass a change on to the cloud.
    QTimer::singleShot(1000, this, &CCloudServeDlg::onRefreshStatueSlot);
}

void CCloudServeDlg::onRefreshStatueSlot()
{
    CUIDeviceBean dev = m_oDev;
    if (getCloudCfg(dev))
        updateCloudUI();
    hideWaitDlg();
}

void CCloudServeDlg::showWaitDlg()
{
    if (!m_pWaitDlg) {
        m_pWaitDlg = new CWaitDlg(this);
        m_pWaitDlg->setModal(true);
    }
    m_pWaitDlg->move(geometry().center() - m_pWaitDlg->rect().center());
    m_pWaitDlg->show();
}

void CCloudServeDlg::hideWaitDlg()
{
    if (m_pWaitDlg)
        m_pWaitDlg->close();
    m_pWaitDlg = nullptr;
}

void CCloudServeDlg::tell(CMsgDlg::Kind kind, const QString& text)
{
    hideWaitDlg(); // a ring must not turn over the message
    showMessage(this, kind, text, kind == CMsgDlg::Error ? tr("Error") : QString());
}

void CCloudServeDlg::logFailure(const char* pattern) const
{
    LOG_ERROR(QString(pattern).arg(m_oDev.m_strIp, QString::number(KAVRIX_GetLastError())));
}

#include "moc_CCloudServeDlg.cpp"
