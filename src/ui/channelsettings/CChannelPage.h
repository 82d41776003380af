#pragma once

#include "channelsettings/ChannelSave.h"
#include "configure/CChannelSettings.h"
#include "model/CChannelBean.h"

#include <QMap>
#include <QObject>

#include <memory>

class CAdvCfgDlg;
class QWidget;

/// What a Copy To sends to each channel.
struct CopyRecords {
    QMap<ULONG, std::shared_ptr<void>> groups; ///< by COPY_GROUP_E
    std::shared_ptr<void> motionMode;          ///< goes ahead of the motion page's groups
};

/// Ties one page of the channel settings to its records: reads them, fills the page's widget, collects it
/// again and says which of the dialog's write signals carry the result. CAudioPage is the shortest example.
class CChannelPage : public QObject
{
    Q_OBJECT

public:
    enum Feature {
        PerChannel = 1,      ///< the channel row stands above it, and Copy To may be offered
        SaveButton = 2,      ///< otherwise it saves at every change
        DefaultsButtons = 4, ///< "Get Configuration" and "Restore Default"
        ChannelName = 8,     ///< it saves the name of a recorder's channel
    };

    ADV_MENU_TYPE_E type() const { return m_type; }
    bool has(Feature feature) const { return m_features & feature; }
    virtual QWidget* widget() const = 0;

    /// Reads the channel that the record names and shows it. The dialog may be gone when this returns: a page
    /// with a live picture opens a message box when the stream doesn't start.
    QList<ReadNotice> load(const CUIDeviceBean& dev);
    /// The channel is left. Nothing is saved until the next load.
    void unload();
    bool isRead() const { return m_read; }
    /// The widget shows the records of the present channel.
    bool isFilled() const { return m_filled; }

    /// The dialog opens on this device of the batch.
    virtual void setDevice(const CUIDeviceBean&, const QList<CUIDeviceBean>& /*batch*/) {}
    /// This channel is loaded next.
    virtual void setChannel(const CChannelBean&) {}
    /// The page has come to the front.
    virtual void onShown() {}

    // The dialog's buttons. Save and Copy To reach a filled page only.
    virtual void save() {}
    virtual void restoreDefault() {}
    /// The COPY_GROUP_E that this channel can hand to others.
    virtual QList<ULONG> copyGroups() const { return {}; }
    virtual CopyRecords collectCopy(const QList<ULONG>& /*groups*/) { return {}; }

signals:
    void sigSave(const ChannelSave& change);
    /// The device has changed settings by itself: all pages are to be read again.
    void sigReload();

protected:
    CChannelPage(CAdvCfgDlg* dialog, CChannelSettings& settings, ADV_MENU_TYPE_E type, int features);

    virtual ChannelRead read(const CUIDeviceBean& dev) = 0;
    virtual void setPageEnabled(bool enabled) = 0;
    /// Starts the page's live picture, if it has one; also after a failed read.
    virtual bool startPlay(const CUIDeviceBean&) { return true; }
    virtual void stopPlay() {}
    virtual void fill(const CUIDeviceBean& dev) = 0;

    CAdvCfgDlg* const m_dialog;
    CChannelSettings& m_settings;

private:
    const ADV_MENU_TYPE_E m_type;
    const int m_features;
    bool m_read = false;
    bool m_filled = false;
};
