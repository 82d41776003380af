#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>

/// Decides which file holds the package of an address, so that no two addresses share one.
class CPackageFolder
{
public:
    /// The package's path under `folder`, whose folders exist afterwards. Empty when they can't be made, or
    /// when the package's name, the model or the version would lead elsewhere.
    QString pathFor(const QString& folder, const QString& url, const CUIDeviceBean& dev,
                    const QString& version);

    /// True for a package that can be used without a download.
    static bool isPresent(const QString& path);

private:
    struct Owner {
        QString url;
        QString subfolder; ///< the model and version that it was asked for with
    };

    QHash<QString, Owner> m_owners; ///< of each path that was given out
};
