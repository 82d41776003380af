#include "CCustomizedProduct.h"

#include "CXmlDocHelper.h"
#include "Common.h"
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

/// Writes the value when the stored integer is outside the range; a missing one counts as 0.
void repairNumber(const QString& key, int lowest, int highest, int value)
{
    const int stored = getConfigValue(key).toInt();
    if (stored < lowest || stored > highest)
        setConfigValue(key, value);
}

void repairText(const QString& key, const QVariant& value)
{
    if (!getConfigValue(key).isValid())
        setConfigValue(key, value);
}

void writeTimeToday(const QString& key, const QTime& time)
{
    setConfigValue(key, QDateTime(QDate::currentDate(), time).toString(TimeFormat));
}

/// Earlier versions stored the seconds too.
void repairTime(const QString& key, const QTime& timeOfDay)
{
    const QString stored = getConfigValue(key).toString();
    if (QDateTime::fromString(stored, TimeFormat).isValid())
        return;
    const QDateTime withSeconds = QDateTime::fromString(stored, TimeFormatWithSeconds);
    if (withSeconds.isValid())
        setConfigValue(key, withSeconds.toString(TimeFormat));
    else
        writeTimeToday(key, timeOfDay);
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
    initLanguage();
    initUpgradeConfig();
    initAbnormalFilePath();
    initSdkTimeOut();
    initIsAsk();
    initListItems();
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

void CCustomizedProduct::initLanguage()
{
    const QString chosen = getConfigValue("CurrentLang").toString();
    QString& language = m_oProductInfo.m_strDefLang;
    if (m_oProductInfo.m_mapLanguage.contains(chosen))
        language = chosen;
    // Chinese is not offered, whatever the files say.
    if (language.isEmpty() || language == "Chs")
        language = "Eng";
}

void CCustomizedProduct::initUpgradeConfig()
{
    repairNumber("ThreadCount", 1, 60, 10);
    if (getConfigValue("UpgradeTimeOut").toInt() == 0)
        setConfigValue("UpgradeTimeOut", 1800);
    repairText("UpgradeOnlinePath", getAppDir() + "UpgradeBag");

    const QTime startOfDay(0, 0);
    const QTime endOfDay(23, 59);
    if (getConfigValue("UpgradeStartTime").isValid() && getConfigValue("UpgradeEndTime").isValid()) {
        repairTime("UpgradeStartTime", startOfDay);
        repairTime("UpgradeEndTime", endOfDay);
    } else {
        writeTimeToday("UpgradeStartTime", startOfDay);
        writeTimeToday("UpgradeEndTime", endOfDay);
    }
    repairText("UpgradeTaskEnable", false);
}

void CCustomizedProduct::initAbnormalFilePath()
{
    repairText("AbnormalFilePath", getAppDir() + "AbnormalFilePath");
    ensureDirExists(getConfigValue("AbnormalFilePath").toString());
}

void CCustomizedProduct::initSdkTimeOut()
{
    repairNumber("SDKTimeOut", 5, 30, 10);
}

void CCustomizedProduct::initIsAsk()
{
    repairText("IsAsk", true);
}

void CCustomizedProduct::initListItems()
{
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.beginGroup("ListItems");
    if (!settings.value("ShowVersion").toString().isEmpty())
        return;
    for (const char* shown : {"ShowVersion", "ShowMAC", "ShowSerialNo"})
        settings.setValue(shown, true);
    for (const char* hidden : {"ShowSubnetMask", "ShowGateway", "ShowPort"})
        settings.setValue(hidden, false);
}
