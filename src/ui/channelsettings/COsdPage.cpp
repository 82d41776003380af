#include "COsdPage.h"

#include "CAdvCfgDlg.h"
#include "CAdvOSDWgt.h"
#include "configure/ChannelCopy.h"
#include "configure/Osd.h"
#include "configure/RequestKinds.h"
#include "video/CVideoWidget.h"

COsdPage::COsdPage(CAdvCfgDlg* dialog, CChannelSettings& settings)
    : CChannelPage(dialog, settings, ADV_MENU_OSD, PerChannel | ChannelName), m_widget(new CAdvOSDWgt(dialog))
{
    connect(m_widget, &CAdvOSDWgt::sigStyleChanged, this, &COsdPage::onOSDStyleChanged);
    connect(m_widget, &CAdvOSDWgt::sigContentChanged, this, &COsdPage::onOSDInfoChanged);
    connect(m_widget, &CAdvOSDWgt::sigPicFileUpload, this, &COsdPage::onUploadPicFile);
    connect(m_widget, &CAdvOSDWgt::sigNVRInitOSDContent, this, &COsdPage::onNVROSDInit);
}

QWidget* COsdPage::widget() const
{
    return m_widget;
}

void COsdPage::setDevice(const CUIDeviceBean& dev, const QList<CUIDeviceBean>&)
{
    if (isRecorder(dev.m_lDevType))
        m_widget->hideAlign();
}

void COsdPage::onShown()
{
    emit m_widget->sigEventTypeChange(CVideoWidget::OsdEvents);
}

ChannelRead COsdPage::read(const CUIDeviceBean& dev)
{
    m_device = dev;
    return m_settings.readOSDCfg(dev);
}

void COsdPage::setPageEnabled(bool enabled)
{
    m_widget->setOSDEnabled(enabled);
}

bool COsdPage::startPlay(const CUIDeviceBean& dev)
{
    return m_widget->startPlay(dev);
}

void COsdPage::stopPlay()
{
    m_widget->stopPlay();
}

void COsdPage::fill(const CUIDeviceBean& dev)
{
    m_hasContents = m_widget->setOSDInfo(m_settings.osd, dev.m_lDevType);
}

void COsdPage::showImported(const KAVRIX_OSD_CONTENT_STYLE_S& style, const KAVRIX_OSD_CONTENT_S& content)
{
    if (!isFilled())
        return;
    m_settings.osd.style = style;
    m_settings.osd.content = content;
    fill(m_device);
}

std::shared_ptr<KAVRIX_OSD_CONTENT_STYLE_S> COsdPage::collectStyle()
{
    m_widget->getOSDStyle(m_settings.osd.style);
    return std::make_shared<KAVRIX_OSD_CONTENT_STYLE_S>(m_settings.osd.style);
}

std::shared_ptr<KAVRIX_OSD_CONTENT_S> COsdPage::collectContent()
{
    m_widget->getOSDContent(m_settings.osd.content, m_dialog->channelName());
    return std::make_shared<KAVRIX_OSD_CONTENT_S>(m_settings.osd.content);
}

void COsdPage::saveContent(const SendToDevice& write)
{
    ChannelSave change(type(), write);
    change.after = [this, name = m_dialog->channelName()](bool succeeded) {
        m_widget->updateAreaInfo();
        if (succeeded)
            m_dialog->keepChannelName(name);
    };
    emit sigSave(change);
}

void COsdPage::save()
{
    if (!m_hasContents)
        return;
    saveContent([this, style = collectStyle(), content = collectContent()](CUIDeviceBean& dev) {
        emit m_dialog->sigSetOSDCopyCfg(content.get(), style.get(), dev);
    });
}

void COsdPage::onOSDInfoChanged()
{
    if (!isFilled() || !m_hasContents)
        return;
    saveContent([this, content = collectContent()](CUIDeviceBean& dev) {
        emit m_dialog->sigSetOSDCfg(OSD_CONTENT, content.get(), dev);
    });
}

void COsdPage::onOSDStyleChanged()
{
    if (!isFilled())
        return;
    const auto write = [this, style = collectStyle()](CUIDeviceBean& dev) {
        emit m_dialog->sigSetOSDCfg(OSD_STYLE, style.get(), dev);
    };
    emit sigSave({type(), write});
}

void COsdPage::onUploadPicFile()
{
    if (!isFilled())
        return;
    QString path;
    m_widget->getPicFilePath(path);
    ChannelSave change(type(), [this, path](CUIDeviceBean& dev) {
        m_uploading = true;
        emit m_dialog->sigSetOSDPicCfg(path, dev);
    });
    change.replay = nullptr;
    emit sigSave(change);
}

void COsdPage::onNVROSDInit(const KAVRIX_OSD_CONTENT_S& content)
{
    sendOsdContent(m_device, content);
}

QList<ULONG> COsdPage::copyGroups() const
{
    return m_widget->hasStyle() ? QList<ULONG>{COPY_OSD_STYLE} : QList<ULONG>();
}

CopyRecords COsdPage::collectCopy(const QList<ULONG>&)
{
    CopyRecords records;
    records.groups.insert(COPY_OSD_STYLE, collectStyle());
    return records;
}
