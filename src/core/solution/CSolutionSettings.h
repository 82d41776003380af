#pragma once

#include "SolutionCase.h"

#include <QVariantMap>

/// A project's solution and upgrade mode in res/config.ini, kept under the project's name. Nothing is cached.
class CSolutionSettings
{
public:
    explicit CSolutionSettings(const QString& projectName = {}) : m_strCurProName(projectName) {}

    QString projectName() const { return m_strCurProName; }
    /// Type and name, joined by "-".
    QString caseName() const;
    QString caseVersion() const;
    bool hasCase() const { return !caseVersion().isEmpty(); }
    /// Type, name, version and description.
    CUgdCaseDetailInfo storedCase() const;
    bool isSmartMode() const;

    // These are false when the file could not be written.
    bool setSmartMode(bool smart) const;
    /// A case without a name or a version is refused. After a failure the earlier case stays.
    bool storeCase(const CUgdCaseDetailInfo& info) const;
    /// Forgets the choice of a project that is deleted.
    void remove() const;
    /// The project has got this name.
    void moveTo(const QString& projectName) const;

private:
    QString group() const;
    QVariant read(const QString& key) const;
    bool write(const QVariantMap& values) const;

    QString m_strCurProName;
};
