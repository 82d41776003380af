#include "CDevDetailsDlg.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "device/LoginHelpers.h"
#include "widgets/FormGrid.h"

#include "KavrixSDK.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

CDevDetailsDlg::CDevDetailsDlg(QWidget* parent) : DialogEx(parent)
{
    setWindowTitle(tr("Details"));
    setResizable(false);
    resize(420, 0); // the form gives it its least height

    auto* grid = new QGridLayout;
    grid->setContentsMargins(FormGrid::SideMargin, FormGrid::TopMargin, FormGrid::SideMargin,
                             FormGrid::TopMargin);
    grid->setSpacing(0);
    grid->setColumnMinimumWidth(0, FormGrid::LabelWidth);
    grid->setColumnStretch(1, 1);
    const QPair<QString, const char*> rows[] = {{tr("Device Name: "), "oNameLbl"},
                                                {tr("Device Model: "), "oModelLbl"},
                                                {tr("Serial No.:"), "oSerialLbl"},
                                                {tr("Version: "), "oVersionLbl"},
                                                {tr("MAC: "), "oMACLbl"},
                                                {tr("Port: "), "oPortLbl"},
                                                {tr("IP: "), "oIPLbl"},
                                                {tr("Subnet Mask: "), "oMaskLbl"},
                                                {tr("Gateway: "), "oGatewayLbl"}};
    for (const auto& [title, name] : rows) {
        auto* value = new QLabel(this);
        value->setObjectName(name);
        value->setTextFormat(Qt::PlainText); // it comes from the device
        value->setMinimumHeight(30);
        grid->addWidget(new QLabel(title, this), m_values.size(), 0);
        grid->addWidget(value, m_values.size(), 1);
        m_values.append(value);
    }

    auto* bottom = new QFrame(this);
    bottom->setObjectName("oBottomFrm");
    auto* closeBtn = new QPushButton(tr("Close"), bottom);
    closeBtn->setObjectName("oOkBtn");
    closeBtn->setToolTip(closeBtn->text());
    connect(closeBtn, &QPushButton::clicked, this, &QDialog::close);
    auto* buttons = new QHBoxLayout(bottom);
    buttons->addStretch();
    buttons->addWidget(closeBtn);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(grid);
    layout->addStretch();
    layout->addWidget(bottom);
}

CDevDetailsDlg::~CDevDetailsDlg()
{
    logoutDevice(m_oDevInfo);
}

void CDevDetailsDlg::setDevInfo(CUIDeviceBean& dev)
{
    m_oDevInfo = dev;
    if (dev.m_lpUserID)
        getDevNetworkInfo(dev);
    else
        LOG_ERROR(QString("%1 KAVRIX_Login_V30 failed,ErrorCode:%2")
                      .arg(dev.m_strIp, QString::number(KAVRIX_GetLastError())));

    const QStringList texts{
        dev.m_strDevName, dev.m_strModel,           dev.m_strSerialNum,
        dev.m_strVersion, withColons(dev.m_strMac), QString::number(dev.m_nPort),
        dev.m_strIp,      dev.m_strSubnetMask,      dev.m_strGateway,
    };
    for (int i = 0; i < texts.size(); ++i)
        m_values[i]->setText(texts[i]);
}

#include "moc_CDevDetailsDlg.cpp"
