#include "CLivePreviewDlg.h"

#include "ui_CLivePreviewDlg.h"
#include "widgets/Messages.h"

CLivePreviewDlg::CLivePreviewDlg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::CLivePreviewDlg>())
{
    ui->setupUi(this);
    setResizable(false);
    ui->oLivePlayWidget->setPreviewOnly();
}

CLivePreviewDlg::~CLivePreviewDlg()
{
    stopPlay();
}

bool CLivePreviewDlg::startPlay(CUIDeviceBean& dev)
{
    if (dev.m_lChannelNum > 1)
        dev.m_lChannelId = 1;
    if (ui->oLivePlayWidget->startPlay(dev) == 0)
        return true;
    showMessage(this, CMsgDlg::Error, tr("Failed to open media stream!"), tr("Error"));
    return false;
}

bool CLivePreviewDlg::stopPlay()
{
    return ui->oLivePlayWidget->stopPlay() == 0;
}

#include "moc_CLivePreviewDlg.cpp"
