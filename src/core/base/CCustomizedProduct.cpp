#include "CCustomizedProduct.h"

#include "CXmlDocHelper.h"
#include "Common.h"
#include "MovedFolder.h"
#include "Scramble.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QSettings>

namespace
{

const char TimeFormat[] = "yyyy-MM-dd hh:mm";
const char TimeFormatWithSeconds[] = "yyyy-MM-dd hh:mm:ss";

QString encode(const QString& text)
{
    return QString::fromLatin1(base64EncodeByTable(text.toUtf8(), coderTable()));
}

QString decode(const QString& text)
{
    return QString::fromUtf8(base64DecodeByTable(text.toLatin1(), coderTable()));
}

// The same values as getConfigValue() and setConfigValue() give, but the file is written once for all of
// them.

QString stored(const QSettings& settings, const QString& key)
{
    return settings.value(key + '/' + key).toString();
}

void store(QSettings& settings, const QString& key, const QVariant& value)
{
    settings.setValue(key + '/' + key, value);
}

/// Writes the value when the stored integer is outside the range; a missing one counts as 0.
void repairNumber(QSettings& settings, const QString& key, int lowest, int highest, int value)
{
    const int number = stored(settings, key).toInt();
    if (number < lowest || number > highest)
        store(settings, key, value);
}

void repairText(QSettings& settings, const QString& key, const QVariant& value)
{
    if (stored(settings, key).isEmpty())
        store(settings, key, value);
}

void storeTimeToday(QSettings& settings, const QString& key, const QTime& time)
{
    store(settings, key, QDateTime(QDate::currentDate(), time).toString(TimeFormat));
}

/// Earlier versions stored the seconds too.
void repairTime(QSettings& settings, const QString& key, const QTime& timeOfDay)
{
    const QString text = stored(settings, key);
    if (QDateTime::fromString(text, TimeFormat).isValid())
        return;
    const QDateTime withSeconds = QDateTime::fromString(text, TimeFormatWithSeconds);
    if (withSeconds.isValid())
        store(settings, key, withSeconds.toString(TimeFormat));
    else
        storeTimeToday(settings, key, timeOfDay);
}

/// The settings name their folders by whole paths. Those inside the program's folder go along when that
/// folder was moved or copied since the last start.
void updateFolders(QSettings& settings)
{
    const QString before = stored(settings, "ProgramFolder");
    const QString now = getAppDir();
    if (before == now)
        return;
    store(settings, "ProgramFolder", now);
    for (const QString& key : settings.childGroups()) {
        const QString path = stored(settings, key);
        const QString moved = followProgramFolder(path, before);
        if (key.endsWith("Path") && moved != path)
            store(settings, key, moved);
    }
}

} // namespace

CCustomizedProduct* CCustomizedProduct::instance()
{
    static CCustomizedProduct product;
    return &product;
}

void CCustomizedProduct::load()
{
    m_oProductInfo = stProductInfo();
    m_strProductFile = getResourcesDir() + "res/product.xml";
    QDir::setCurrent(getAppDir());

    CXmlDocHelper document;
    if (document.loadFile(m_strProductFile) == CXmlDocHelper::Ok)
        readProduct(document);
    initUserInfo();

    document.loadFile(getResourcesDir() + "res/language.xml");
    const QFileInfoList translations = QDir(getResourcesDir() + "lang").entryInfoList({"*.qm"});
    if (translations.isEmpty())
        return;
    for (const QFileInfo& file : translations) {
        const QString code = file.fileName().right(6).left(3);
        QString name;
        if (!file.isDir() && document.getString(code, name) == CXmlDocHelper::Ok)
            m_oProductInfo.m_mapLanguage.insert(code, name);
    }

    QSettings settings(getConfigPath(), QSettings::IniFormat);
    updateFolders(settings);
    initLanguage(settings);
    initUpgradeConfig(settings);
    initAbnormalFilePath(settings);
    initSdkTimeOut(settings);
    initIsAsk(settings);
    initListItems(settings);
}

void CCustomizedProduct::readProduct(const CXmlDocHelper& document)
{
    stProductInfo& info = m_oProductInfo;
    const std::pair<const char*, QString&> texts[] = {
        {"software", info.m_strSoftware},   {"version", info.m_strVersion},
        {"inversion", info.m_strInVersion}, {"cloudweb", info.m_strCloudWeb},
        {"deflang", info.m_strDefLang},     {"defuser", info.m_strDefUser},
        {"defpsw", info.m_strDefPsw},       {"nvrdefpsw", info.m_strNvrDefPsw},
        {"ucodename", info.m_strUCodeName},
    };
    for (const auto& [name, text] : texts)
        document.getString(name, text);

    const std::pair<const char*, int&> numbers[] = {
        {"customized", info.m_nCustomized},
        {"usermanual", info.m_nUserManual},
        {"cloud", info.m_nCloud},
        {"autoupdate", info.m_nAutoUpdate},
        {"calculationmodule", info.m_nCalculationModule},
        {"nvrmodule", info.m_nNvrModule},
        {"onlineupgrade", info.m_nOnlineUpgrade},
        {"cloudservice", info.m_nCloudService},
    };
    for (const auto& [name, number] : numbers)
        number = document.getIntValue(name, number);

    QString port;
    if (document.getString("cloudport", port) == CXmlDocHelper::Ok)
        info.m_lCloudPort = port.toLongLong();
}

void CCustomizedProduct::initUserInfo()
{
    if (QSettings(getConfigPath(), QSettings::IniFormat).value("IPCUserInfo/User").toString().isEmpty())
        writeDefaultUserInfo();
    else
        readUserInfo(true);
}

void CCustomizedProduct::writeDefaultUserInfo()
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.setValue("IPCUserInfo/User", encode(m_oProductInfo.m_strDefUser));
    settings.setValue("IPCUserInfo/Password", encode(m_oProductInfo.m_strDefPsw));
    settings.setValue("NVRUserInfo/User", encode(m_oProductInfo.m_strDefUser));
    settings.setValue("NVRUserInfo/Password", encode(m_oProductInfo.m_strNvrDefPsw));
}

void CCustomizedProduct::readUserInfo(bool bUseFactoryPsw)
{
    const QSettings settings(getConfigPath(), QSettings::IniFormat);
    const auto password = [&](const char* key) {
        const QString stored = settings.value(key).toString();
        return stored.isEmpty() && bUseFactoryPsw ? QStringLiteral("870293") : decode(stored);
    };
    const QString user = settings.value("IPCUserInfo/User").toString();
    m_oProductInfo.m_strDefUser = user.isEmpty() ? QStringLiteral("admin") : decode(user);
    m_oProductInfo.m_strDefPsw = password("IPCUserInfo/Password");
    m_oProductInfo.m_strNvrDefPsw = password("NVRUserInfo/Password");
}

void CCustomizedProduct::initLanguage(const QSettings& settings)
{
    const QString chosen = stored(settings, "CurrentLang");
    QString& language = m_oProductInfo.m_strDefLang;
    if (m_oProductInfo.m_mapLanguage.contains(chosen))
        language = chosen;
    // Chinese is not offered, whatever the files say.
    if (language.isEmpty() || language == "Chs")
        language = "Eng";
}

void CCustomizedProduct::initUpgradeConfig(QSettings& settings)
{
    repairNumber(settings, "ThreadCount", 1, 60, 10);
    if (stored(settings, "UpgradeTimeOut").toInt() == 0)
        store(settings, "UpgradeTimeOut", 1800);
    repairText(settings, "UpgradeOnlinePath", getAppDir() + "UpgradeBag");

    const QTime startOfDay(0, 0);
    const QTime endOfDay(23, 59);
    if (stored(settings, "UpgradeStartTime").isEmpty() || stored(settings, "UpgradeEndTime").isEmpty()) {
        storeTimeToday(settings, "UpgradeStartTime", startOfDay);
        storeTimeToday(settings, "UpgradeEndTime", endOfDay);
    } else {
        repairTime(settings, "UpgradeStartTime", startOfDay);
        repairTime(settings, "UpgradeEndTime", endOfDay);
    }
    repairText(settings, "UpgradeTaskEnable", false);
}

void CCustomizedProduct::initAbnormalFilePath(QSettings& settings)
{
    repairText(settings, "AbnormalFilePath", getAppDir() + "AbnormalFilePath");
    ensureDirExists(stored(settings, "AbnormalFilePath"));
}

void CCustomizedProduct::initSdkTimeOut(QSettings& settings)
{
    repairNumber(settings, "SDKTimeOut", 5, 30, 10);
}

void CCustomizedProduct::initIsAsk(QSettings& settings)
{
    repairText(settings, "IsAsk", true);
}

void CCustomizedProduct::initListItems(QSettings& settings)
{
    if (!settings.value("ListItems/ShowVersion").toString().isEmpty())
        return;
    for (const char* shown : {"ListItems/ShowVersion", "ListItems/ShowMAC", "ListItems/ShowSerialNo"})
        settings.setValue(shown, true);
    for (const char* hidden : {"ListItems/ShowSubnetMask", "ListItems/ShowGateway", "ListItems/ShowPort"})
        settings.setValue(hidden, false);
}
