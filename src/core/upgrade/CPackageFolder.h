#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>

/// Decides which file holds the package of an address, so that no two addresses share one. A note in the
/// package folder says where each package came from, so this also holds for later runs of the program. A
/// package without a note was put there by the user, and serves the first address that asks for its name.
class CPackageFolder
{
public:
    /// The package's path under `folder`, whose folders exist afterwards. Empty when they can't be made, or
    /// when the package's name, the model or the version would lead elsewhere.
    QString pathFor(const QString& folder, const QString& url, const CUIDeviceBean& dev,
                    const QString& version);
    /// Notes whose package will be at this path, before it is fetched. False when that can't be written.
    bool note(const QString& path) const;

    /// True for a package that can be used without a download.
    static bool isPresent(const QString& path);

private:
    struct Owner {
        QString folder;
        QString mark; ///< of the address, which may hold a secret
    };

    bool isTaken(const QString& path, const Owner& by) const;

    QHash<QString, Owner> m_owners; ///< of each path that was given out
};
