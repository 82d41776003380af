#pragma once

#include <QMetaType>
#include <QStringList>

/// One version of one solution, as the solution service describes it.
class CUgdCaseDetailInfo
{
public:
    void clear() { *this = {}; }
    /// Type and name, as a solution is shown and stored.
    QString title() const { return type + '-' + name; }
    bool isComplete() const { return !name.isEmpty() && !version.isEmpty(); }
    bool isSameCase(const CUgdCaseDetailInfo& other) const
    {
        return title() == other.title() && version == other.version;
    }

    QString id;
    QString name;
    QString type;
    QString description;
    QString version;
    qint64 publishTime = -1;
    qint64 lastModifyTime = -1;
    QString fileUrl;                ///< of the matching table
    QString diffDescriptionFileUrl; ///< of the page that tells what has changed
};

/// One solution of the service's list.
struct stSolutionProfile {
    QString title() const { return type + '-' + name; }

    QString id;
    QString type;
    QString name;
    QStringList versionList; ///< oldest first
};

Q_DECLARE_METATYPE(CUgdCaseDetailInfo)
