#pragma once

#include "model/CUIDeviceBean.h"

#include <QMap>

/// Who owns which recorders and channels, as the upgrade pages ask for it. Devices are named by address and
/// port; the key of an entry is the chain of its owners, outermost first, and its value what stands directly
/// below the last of them. The devices that were asked for stand under the empty key.
class COwnerTree
{
public:
    using Tree = QMap<QStringList, QList<CUIDeviceBean>>;
    using PlatformDevices = QMap<QString, QList<CUIDeviceBean>>; ///< by the platform's address

    explicit COwnerTree(const QList<CUIDeviceBean>& requested);

    /// Replaces the record of a requested device by the one that its login returned.
    void updateRequested(const CUIDeviceBean& dev);
    void setChannels(const CUIDeviceBean& recorder, const QList<CUIDeviceBean>& channels);
    /// Builds the tree, with the devices of each requested platform below that platform.
    Tree build(const PlatformDevices& platforms);

    /// The channels of a recorder that can't be asked, out of the last known device list.
    static QList<CUIDeviceBean> rememberedChannels(const CUIDeviceBean& recorder,
                                                   const QList<CUIDeviceBean>& known);
    /// The id of a platform's device that isn't listed: the same at every run.
    static qint64 idOfAddress(const CUIDeviceBean& dev);

private:
    Tree m_tree;
};
