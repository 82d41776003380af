#include "CAdvImageWgt.h"

#include "CEnhanceGroup.h"
#include "CExposureGroup.h"
#include "CLampGroup.h"
#include "CSceneGroup.h"
#include "CWhiteBalanceGroup.h"
#include "video/CVideoWidget.h"
#include "video/VideoFrame.h"
#include "widgets/Fields.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QKeyEvent>
#include <QScrollArea>

CAdvImageWgt::CAdvImageWgt(QWidget* parent)
    : QWidget(parent), m_video(makeFramedVideo("oLivePlayWidget", FormGrid::BlockWidth, this)),
      m_enhancement(new CEnhanceGroup), m_scrollArea(new QScrollArea), m_scenes(new CSceneGroup),
      m_exposure(new CExposureGroup), m_lamp(new CLampGroup), m_whiteBalance(new CWhiteBalanceGroup)
{
    setObjectName("CAdvImageWgt");
    layOut();
    keepWheelForScrolling(this);

    connect(m_enhancement, &CImageGroup::changed, this, &CAdvImageWgt::sigCfgChanged);
    connect(m_exposure, &CImageGroup::changed, this, &CAdvImageWgt::sigExposCfgChanged);
    connect(m_lamp, &CImageGroup::changed, this, &CAdvImageWgt::sigSmartLightCfgChanged);
    connect(m_whiteBalance, &CImageGroup::changed, this, &CAdvImageWgt::sigWhiteCfgChanged);
    connect(m_scenes, &CImageGroup::changed, this, &CAdvImageWgt::updateEnabled);
    connect(m_scenes, &CImageGroup::changed, this, &CAdvImageWgt::sigSceneChanged);

    connect(m_scenes->makeFoldable(), &QCheckBox::clicked, this, &CAdvImageWgt::scenceGroupSlot);
    connect(m_exposure->makeFoldable(), &QCheckBox::clicked, this, &CAdvImageWgt::exposureGroupSlot);
    connect(m_lamp->makeFoldable(), &QCheckBox::clicked, this, &CAdvImageWgt::smartIPGroupSlot);
    connect(m_whiteBalance->makeFoldable(), &QCheckBox::clicked, this, &CAdvImageWgt::whiteGroupSlot);

    connect(m_video, &CVideoWidget::sigLiveFullScreen, this, &CAdvImageWgt::slotDisConnectAll);
    connect(m_video, &CVideoWidget::sigLiveRestoreScreen, this, &CAdvImageWgt::slotConnectAll);
    connect(m_video, &CVideoWidget::sigLiveFullScreen, this, &CAdvImageWgt::sigFullScreen);
    connect(m_video, &CVideoWidget::sigLiveRestoreScreen, this, &CAdvImageWgt::sigNormalScreen);
    connect(this, &CAdvImageWgt::sigEventTypeChange, m_video, &CVideoWidget::slotEventTypeChange);
}

CAdvImageWgt::~CAdvImageWgt()
{
    // An edit that loses the focus on the way out would report a change.
    slotDisConnectAll();
}

void CAdvImageWgt::layOut()
{
    constexpr int groupGap = 12;
    constexpr int scrollBarWidth = 10;
    QWidget* frame = m_video->parentWidget();

    auto* left = new QVBoxLayout;
    auto* columns = new QHBoxLayout(this);
    columns->setContentsMargins(FormGrid::SideMargin, 0, 0, 0);
    columns->setSpacing(FormGrid::BlockGap);
    columns->addLayout(left);
    left->setContentsMargins(0, FormGrid::TopMargin, 0, 0);
    left->setSpacing(groupGap);
    left->addWidget(frame);
    left->addWidget(m_enhancement);
    left->addStretch();
    m_enhancement->setFixedWidth(FormGrid::BlockWidth);

    auto* contents = new QWidget;
    contents->setObjectName("scrollAreaWidgetContents");
    auto* groups = new QVBoxLayout(contents);
    groups->setContentsMargins(0, 10, 0, FormGrid::TopMargin);
    groups->setSpacing(groupGap);
    const int groupWidth = 2 * FormGrid::BlockWidth + FormGrid::BlockGap;
    for (QWidget* group : std::initializer_list<QWidget*>{m_scenes, m_exposure, m_lamp, m_whiteBalance}) {
        group->setFixedWidth(groupWidth);
        groups->addWidget(group, 0, Qt::AlignLeft);
    }
    groups->addStretch();
    m_scrollArea->setObjectName("scrollArea");
    m_scrollArea->setFrameShape(QFrame::NoFrame);
    m_scrollArea->setFocusPolicy(Qt::NoFocus);
    m_scrollArea->setWidgetResizable(true);
    m_scrollArea->setMinimumWidth(groupWidth + scrollBarWidth);
    m_scrollArea->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Ignored);
    m_scrollArea->setWidget(contents);
    columns->addWidget(m_scrollArea, 1);
}

// ---- What the dialog says about the device and the channel

void CAdvImageWgt::setCameraLayout()
{
    m_scenes->show();
}

void CAdvImageWgt::setRecorderLayout()
{
    m_scenes->hide();
}

void CAdvImageWgt::hideDenoise3D()
{
    m_enhancement->hideDenoise3D();
}

void CAdvImageWgt::setDevList(const QList<CUIDeviceBean>& devices)
{
    m_scenes->setBatch(devices.size() > 1);
}

void CAdvImageWgt::setLapi(bool lapi)
{
    m_bLapi = lapi;
}

void CAdvImageWgt::setChnAccessType(qint64 type)
{
    m_lChnAccessType = type;
    const ImageRules::Access access{type, m_bLapi};
    if (access.showsLampAndSlowShutter() || access.hidesLampAndSlowShutter()) {
        m_exposure->showSlowShutter(access.showsLampAndSlowShutter());
        m_lamp->setVisible(access.showsLampAndSlowShutter());
    }
}

void CAdvImageWgt::setSceneSupported(bool supported)
{
    m_scenes->setSceneSupported(supported);
    updateEnabled();
}

void CAdvImageWgt::setPageEnabled(bool enabled)
{
    m_pageEnabled = enabled;
    updateEnabled();
    if (!enabled)
        m_exposure->showRanges(false);
}

bool CAdvImageWgt::setImageConfig(const ImageConfig& config)
{
    const ImageRules::Access access{m_lChnAccessType, m_bLapi};
    m_exposureRead = config.exposureRead;
    m_whiteBalanceRead = config.whiteBalanceRead;

    slotDisConnectAll();
    m_enhancement->initByCapability(config.capability);
    m_enhancement->setEnhanceCfg(config.enhancement);
    m_lamp->initByCapability(config.capability, access);
    m_lamp->setLampCfg(config.lamp);
    m_exposure->initByCapability(config.capability, access);
    m_exposure->setExposureCfg(m_exposureRead ? config.exposure : KAVRIX_IMAGE_EXPOSURE_S{});
    m_whiteBalance->initByCapability(config.capability);
    m_whiteBalance->setWhiteBalanceCfg(m_whiteBalanceRead ? config.whiteBalance : KAVRIX_WHITE_BALANCE_S{});
    m_scenes->initSceneCfg(config.capability, config.scenes);
    updateEnabled();
    slotConnectAll();
    return true;
}

void CAdvImageWgt::updateEnabled()
{
    const bool byHand = m_pageEnabled && !m_scenes->isScheduleOn();
    m_scenes->setEnabled(m_pageEnabled);
    m_enhancement->setEnabled(byHand);
    m_exposure->setEnabled(byHand && m_exposureRead);
    m_lamp->setEnabled(byHand);
    m_whiteBalance->setEnabled(byHand && m_whiteBalanceRead);
}

// ---- The picture

bool CAdvImageWgt::startPlay(const CUIDeviceBean& dev)
{
    const bool playing = m_video->startPlay(dev) == 0;
    // Without a stream the last picture would stay on show, perhaps that of another channel.
    if (!m_video->isWindow())
        m_video->setVisible(playing);
    if (playing)
        return true;
    showMessage(this, CMsgDlg::Error, tr("Failed to open media stream!"), tr("Error"));
    return false;
}

bool CAdvImageWgt::stopPlay()
{
    m_enhancement->dropPendingChange();
    return m_video->stopPlay() == 0;
}

// ---- Writing back

void CAdvImageWgt::getEnhanceCfg(KAVRIX_IMAGE_ENHANCE_S& record) const
{
    m_enhancement->getEnhanceCfg(record);
}

void CAdvImageWgt::getExposureCfg(KAVRIX_IMAGE_EXPOSURE_S& record) const
{
    m_exposure->getExposureCfg(record);
}

void CAdvImageWgt::getLampCfg(KAVRIX_IMAGE_LAMP_S& record) const
{
    m_lamp->getLampCfg(record);
}

void CAdvImageWgt::getWhiteBalanceCfg(KAVRIX_WHITE_BALANCE_S& record) const
{
    m_whiteBalance->getWhiteBalanceCfg(record);
}

void CAdvImageWgt::getSceneCfg(stSceneCfg& scenes)
{
    m_scenes->getSceneCfg(scenes);
}

// ---- The user

void CAdvImageWgt::slotDisConnectAll()
{
    setListening(false);
}

void CAdvImageWgt::slotConnectAll()
{
    setListening(true);
}

void CAdvImageWgt::setListening(bool listening)
{
    for (CImageGroup* group : findChildren<CImageGroup*>())
        group->setListening(listening);
}

void CAdvImageWgt::scenceGroupSlot(bool open)
{
    m_scenes->setOpen(open);
}

void CAdvImageWgt::exposureGroupSlot(bool open)
{
    m_exposure->setOpen(open);
}

void CAdvImageWgt::smartIPGroupSlot(bool open)
{
    m_lamp->setOpen(open);
}

void CAdvImageWgt::whiteGroupSlot(bool open)
{
    m_whiteBalance->setOpen(open);
}

/// Of all keys only Escape goes on to the dialog: Enter would press one of its buttons.
void CAdvImageWgt::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Escape)
        event->ignore();
}

#include "moc_CAdvImageWgt.cpp"
