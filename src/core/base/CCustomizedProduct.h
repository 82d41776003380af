#pragma once

#include <QMap>
#include <QString>

class CXmlDocHelper;
class QSettings;

/// Which edition this installation is and with which defaults it starts.
struct stProductInfo {
    QString m_strSoftware;
    QString m_strVersion;
    QString m_strInVersion;
    int m_nCustomized = 0;
    int m_nUserManual = 0;
    int m_nCloud = 0;
    int m_nAutoUpdate = 1;
    QString m_strCloudWeb;
    qint64 m_lCloudPort = -1;
    QString m_strDefLang;
    QString m_strDefUser;
    QString m_strDefPsw;
    QString m_strNvrDefPsw;
    QString m_strUCodeName;
    QMap<QString, QString> m_mapLanguage;
    int m_nCloudService = 1;
    int m_nOnlineUpgrade = 1;
    int m_nNvrModule = 1;
    int m_nCalculationModule = 1;
};

/// Product and application settings, loaded once at start and read everywhere.
class CCustomizedProduct
{
public:
    static CCustomizedProduct* instance();
    virtual ~CCustomizedProduct() = default;

    /// Reads res/product.xml and res/language.xml and repairs what res/config.ini lacks.
    void load();
    /// Remembered device logins; an empty password becomes the factory default when asked for.
    void readUserInfo(bool bUseFactoryPsw);

    stProductInfo m_oProductInfo;

private:
    CCustomizedProduct() = default;
    void readProduct(const CXmlDocHelper& document);
    void initUserInfo();
    void writeDefaultUserInfo();
    void initLanguage(const QSettings& settings);
    void initUpgradeConfig(QSettings& settings);
    void initAbnormalFilePath(QSettings& settings);
    void initSdkTimeOut(QSettings& settings);
    void initIsAsk(QSettings& settings);
    void initListItems(QSettings& settings);

    QString m_strProductFile;
};
