#include "CImagePage.h"

#include "CAdvCfgDlg.h"
#include "CAdvImageWgt.h"
#include "configure/ChannelCopy.h"
#include "video/CVideoWidget.h"

CImagePage::CImagePage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_IMAGE, PerChannel | DefaultsButtons),
      m_widget(new CAdvImageWgt(dialog))
{
    connect(m_widget, &CAdvImageWgt::sigCfgChanged, this, &CImagePage::onImageCfgChanged);
    connect(m_widget, &CAdvImageWgt::sigExposCfgChanged, this, &CImagePage::onExposCfgChanged);
    connect(m_widget, &CAdvImageWgt::sigSmartLightCfgChanged, this, &CImagePage::onLampCtrlCfgChanged);
    connect(m_widget, &CAdvImageWgt::sigWhiteCfgChanged, this, &CImagePage::onWhiteBalancedCfgChanged);
    connect(m_widget, &CAdvImageWgt::sigSceneChanged, this, &CImagePage::onSceneCfgChanged);
    connect(m_widget, &CAdvImageWgt::sigFullScreen, dialog, &CAdvCfgDlg::slotFullScreen);
    connect(m_widget, &CAdvImageWgt::sigNormalScreen, dialog, &CAdvCfgDlg::slotNormalScreen);
}

QWidget* CImagePage::widget() const
{
    return m_widget;
}

void CImagePage::setDevice(const CUIDeviceBean& dev, const QList<CUIDeviceBean>& batch)
{
    m_widget->setDevList(batch);
    if (isRecorder(dev.m_lDevType)) {
        m_widget->hideDenoise3D();
        m_widget->setRecorderLayout();
    } else if (dev.m_lDevType != DT_DISPLAY_ENCODER_301) {
        m_widget->setCameraLayout();
    }
}

void CImagePage::setChannel(const CChannelBean& channel)
{
    m_widget->setLapi(channel.m_bLapi);
    // A display controller's channels have no access value (-1). They are set like a camera's.
    m_widget->setChnAccessType(qMax<qint64>(channel.m_lChnAccessType, 0));
}

void CImagePage::onShown()
{
    emit m_widget->sigEventTypeChange(CVideoWidget::ImageEvents);
}

ChannelRead CImagePage::read(const CUIDeviceBean& dev)
{
    const ChannelRead reading = m_settings.readImageCfg(dev);
    m_widget->setSceneSupported(m_settings.scenesRead);
    return reading;
}

void CImagePage::setPageEnabled(bool enabled)
{
    m_widget->setPageEnabled(enabled);
}

bool CImagePage::startPlay(const CUIDeviceBean& dev)
{
    return m_widget->startPlay(dev);
}

void CImagePage::stopPlay()
{
    m_widget->stopPlay();
}

void CImagePage::fill(const CUIDeviceBean&)
{
    m_widget->setImageConfig(m_settings.image);
}

std::shared_ptr<void> CImagePage::collect(IMAGE_ITEM_E item)
{
    const auto collected = [this](auto get, auto& record) -> std::shared_ptr<void> {
        (m_widget->*get)(record);
        return std::make_shared<std::decay_t<decltype(record)>>(record);
    };
    ImageConfig& image = m_settings.image;
    switch (item) {
    case IMAGE_ENHANCEMENT:
        return collected(&CAdvImageWgt::getEnhanceCfg, image.enhancement);
    case IMAGE_EXPOSURE:
        return image.exposureRead ? collected(&CAdvImageWgt::getExposureCfg, image.exposure) : nullptr;
    case IMAGE_LAMP:
        return collected(&CAdvImageWgt::getLampCfg, image.lamp);
    case IMAGE_WHITE_BALANCE:
        return image.whiteBalanceRead ? collected(&CAdvImageWgt::getWhiteBalanceCfg, image.whiteBalance)
                                      : nullptr;
    case IMAGE_DEFAULTS:
        break;
    }
    return nullptr;
}

SendToDevice CImagePage::writeOf(IMAGE_ITEM_E item, const std::shared_ptr<void>& record) const
{
    const auto capability = std::make_shared<KAVRIX_IMAGE_CAP_S>(m_settings.image.capability);
    return [this, item, record, capability](CUIDeviceBean& dev) {
        emit m_dialog->sigSetImageCfg(item, record.get(), dev, capability.get());
    };
}

void CImagePage::saveItem(IMAGE_ITEM_E item)
{
    if (!isFilled())
        return;
    if (const std::shared_ptr<void> record = collect(item))
        emit sigSave({type(), writeOf(item, record)});
}

void CImagePage::onSceneCfgChanged()
{
    if (!isFilled() || !m_settings.scenesRead)
        return;
    m_widget->getSceneCfg(m_settings.image.scenes);
    const auto scenes = std::make_shared<stSceneCfg>(m_settings.image.scenes);
    const auto write = [this, scenes](CUIDeviceBean& dev) {
        if (scenes->writeNum)
            emit m_dialog->sigSetSceneCfg(scenes.get(), dev);
    };
    ChannelSave change(ADV_MENU_SCENE, write);
    if (scenes->writes[0] == SCENE_WRITE_ALL_TEMPLATES) {
        // The pictures may have changed since the page was read. Without them, no device is changed.
        change.send = [write, scenes](CUIDeviceBean& dev) {
            if (!readPictures(dev, scenes->allTemplates))
                scenes->writeNum = 0;
            write(dev);
        };
    }
    // Another scene brings its own picture settings, and so may the schedule have done until it was ended.
    if (scenes->writes[0] == SCENE_WRITE_TEMPLATE || scenes->writes[0] == SCENE_WRITE_AUTO_SWITCH)
        change.after = [this](bool) { m_dialog->readAgain(this); };
    emit sigSave(change);
}

void CImagePage::restoreDefault()
{
    ChannelSave change(type(), writeOf(IMAGE_DEFAULTS, nullptr));
    // Also after a failure, which may be another device's: the page's old values would undo the restore.
    change.after = [this](bool) { m_dialog->readAgain(this); };
    emit sigSave(change);
}

QList<ULONG> CImagePage::copyGroups() const
{
    QList<ULONG> groups{COPY_IMAGE_ENHANCEMENT, COPY_LAMP};
    if (m_settings.image.exposureRead)
        groups.append(COPY_EXPOSURE);
    if (m_settings.image.whiteBalanceRead)
        groups.append(COPY_WHITE_BALANCE);
    return groups;
}

CopyRecords CImagePage::collectCopy(const QList<ULONG>& groups)
{
    CopyRecords records;
    for (const ULONG group : groups) {
        // The groups of this page have the numbers of their items.
        if (const std::shared_ptr<void> record = collect(IMAGE_ITEM_E(group)))
            records.groups.insert(group, record);
    }
    return records;
}
