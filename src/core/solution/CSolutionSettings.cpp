/*
 * Keeps a project's chosen solution and upgrade mode as keys in one group of an INI file. Each
 * access opens its own QSettings on that file and finds the group through group(), so a change of
 * that naming would lose the stored choices. Changes made through write() are synced at once and
 * report failure, on which storeCase() and moveTo() rely to keep the earlier state.
 */
#include "CSolutionSettings.h"

#include "base/CVTLogThread.h"
#include "base/Common.h"

#include <QCoreApplication>
#include <QSettings>

QString CSolutionSettings::caseName() const
{
    return read("SolutionCaseName").toString();
}

QString CSolutionSettings::caseVersion() const
{
    return read("SolutionCaseVersion").toString();
}

CUgdCaseDetailInfo CSolutionSettings::storedCase() const
{
    const QString title = caseName();
    CUgdCaseDetailInfo info;
    // The first "-" divides the title: "A-B-2" gives type "A" and name "B-2". Even if the type
    // itself had a "-", title() would join the parts to the same text again. Fields that are not
    // stored, such as fileUrl, keep their defaults.
    info.type = title.section('-', 0, 0);
    info.name = title.section('-', 1);
    info.version = caseVersion();
    info.description = read("SolutionDescription").toString();
    return info;
}

bool CSolutionSettings::isSmartMode() const
{
    // A key that was never written reads as false.
    return read("EnableSmartMode").toBool();
}

bool CSolutionSettings::setSmartMode(bool smart) const
{
    return write({{"EnableSmartMode", smart}});
}

bool CSolutionSettings::storeCase(const CUgdCaseDetailInfo& info) const
{
    if (!info.isComplete())
        return false;
    const QVariantMap values{{"SolutionCaseName", info.title()},
                             {"SolutionCaseVersion", info.version},
                             {"SolutionDescription", info.description}};
    QVariantMap before;
    // A key that was absent is put back as empty text, which hasCase() still takes for no case.
    for (const QString& key : values.keys())
        before.insert(key, read(key).toString());
    if (write(values))
        return true;
    // QSettings remembers what it could not write, and would take it for the stored case.
    write(before);
    return false;
}

void CSolutionSettings::remove() const
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup(group());
    // With the whole group would go those of projects whose names go on with a slash.
    for (const QString& key : settings.childKeys())
        settings.remove(key);
}

void CSolutionSettings::moveTo(const QString& projectName) const
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup(group());
    QVariantMap values;
    for (const QString& key : settings.childKeys())
        values.insert(key, settings.value(key));
    const CSolutionSettings renamed(projectName);
    // Clears what an earlier project of this name may have left, as write() replaces only the keys
    // it is given.
    renamed.remove();
    // The old group goes only after the new one is on disk, so a failed write does not lose the
    // choice.
    if (renamed.write(values))
        remove();
}

QString CSolutionSettings::group() const
{
    // The built-in projects are shown under translated names, and keep their choice in every language.
    for (const char* builtIn : {"Default Project", "Historical Project"}) {
        // The comparison uses the current language, while the group gets the untranslated name.
        if (m_strCurProName == QCoreApplication::translate("Projects", builtIn))
            return QStringLiteral("SolutionCase_") + builtIn;
    }
    return "SolutionCase_" + m_strCurProName;
}

QVariant CSolutionSettings::read(const QString& key) const
{
    return QSettings(getConfigPath(), QSettings::IniFormat).value(group() + '/' + key);
}

bool CSolutionSettings::write(const QVariantMap& values) const
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup(group());
    for (auto value = values.cbegin(); value != values.cend(); ++value)
        settings.setValue(value.key(), value.value());
    // setValue() only changes memory. The status tells of a failed write only after sync() has
    // tried it.
    settings.sync();
    if (settings.status() == QSettings::NoError)
        return true;
    LOG_ERROR(QStringLiteral("Failed to store the solution of the project [%1].").arg(m_strCurProName));
    return false;
}
