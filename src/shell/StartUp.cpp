/*
 * Prepares the process before the main window exists: it clears a stale settings lock, picks the
 * scaling, registers the types for queued signals and loads the translations. The settings lock
 * has to be dealt with first, because chooseScaling() may already write a setting.
 * installTranslation() needs the application object, which owns both translators, and a product
 * record that has been loaded.
 */
#include "StartUp.h"

#include "KavrixSDK.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "basicsettings/CBasicStorageTableModel.h"
#include "capacity/CCapMainWgt.h"
#include "capacity/DevCapacityInfo.h"
#include "configcentre/CKVMCfgTabelModel.h"
#include "devicetable/DeviceTableModels.h"
#include "model/CUIDeviceBean.h"
#include "model/Records.h"
#include "olderupgrade/CUgdMainWgt.h"
#include "solution/SolutionCase.h"
#include "upgradetables/UpgradeTableModels.h"
#include "widgets/CVTTableModel.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QLibraryInfo>
#include <QMap>
#include <QThread>
#include <QTranslator>

void unlockSettings()
{
    const QString lock = getConfigPath() + ".lock";
    // Each call builds new QFileInfo objects, because one that is kept would go on answering with
    // the size it has cached.
    const auto isEmpty = [&lock] { return QFileInfo::exists(lock) && QFileInfo(lock).size() == 0; };
    if (!isEmpty())
        return;
    // A program that lives fills the file at once.
    QThread::msleep(100);
    if (isEmpty())
        QFile::remove(lock);
}

void chooseScaling()
{
    QVariant value = getConfigValue("EnableHighDPI");
    if (!value.isValid()) {
        // Stored at once, so that the settings show an entry the user can change.
        value = "1";
        setConfigValue("EnableHighDPI", value);
    }
    bool isNumber = false;
    // Thus "0" and "1" both select AA_EnableHighDpiScaling, while "off" or an empty text selects
    // AA_Use96Dpi.
    value.toString().toInt(&isNumber); // any number switches it on
    QCoreApplication::setAttribute(isNumber ? Qt::AA_EnableHighDpiScaling : Qt::AA_Use96Dpi);
    // Rounded up to 200 %, a screen at 150 % would be too small for the window.
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::PassThrough);
}

void registerTypes()
{
    // A queued signal looks its references up by these names.
    qRegisterMetaType<ulong>("ULONG");
    qRegisterMetaType<int>("INT32");
    qRegisterMetaType<void*>("VOID*");
    // The value type is registered under the name of the reference, so a queued slot gets a
    // reference to a copy. What it changes there doesn't reach the sender.
    qRegisterMetaType<CUIDeviceBean>("CUIDeviceBean&");
    qRegisterMetaType<QList<CUIDeviceBean>>("QList<CUIDeviceBean>&");
    qRegisterMetaType<CBatchEditNetAddrBean>("CBatchEditNetAddrBean&");
    qRegisterMetaType<QList<CBatchEditNetAddrBean>>("QList<CBatchEditNetAddrBean>&");
    qRegisterMetaType<stDevCapacityInfo>("stDevCapacityInfo&");
    qRegisterMetaType<QList<stDevCapacityInfo>>("QList<stDevCapacityInfo>&");
    qRegisterMetaType<KAVRIX_OSD_CONTENT_S>("KAVRIX_OSD_CONTENT_S&");
    qRegisterMetaType<KAVRIX_OSD_CONTENT_STYLE_S>("KAVRIX_OSD_CONTENT_STYLE_S&");
    qRegisterMetaType<CUgdCaseDetailInfo>("CUgdCaseDetailInfo&");
    qRegisterMetaType<CVTTableModel*>("CVTTableModel*");
    qRegisterMetaType<QMap<ULONG, void*>>("QMap<ULONG,void*>");
    qRegisterMetaType<QMap<QStringList, QList<CUIDeviceBean>>>("QMap<QStringList,QList<CUIDeviceBean>>&");

    registerDeviceTableModels();
    registerCapacityModels();
    registerConfigCentreModels();
    registerStorageModel();
    registerUpgradeTableModels();
    registerOlderUpgradeModels();
}

void installTranslation()
{
    auto* translator = new QTranslator(qApp);
    const QString language = CCustomizedProduct::instance()->m_oProductInfo.m_strDefLang;
    translator->load("lang_" + language + ".qm", getResourcesDir() + "lang/");
    QCoreApplication::installTranslator(translator);

    // File dialogs and the menus of text fields are Qt's, and so are their translations.
    auto* ofQt = new QTranslator(qApp);
    // The code comes from the loaded .qm file, not from m_strDefLang. It is empty when that file
    // could not be loaded, and then Qt's own texts stay English like the rest.
    if (!translator->language().isEmpty() &&
        ofQt->load("qtbase_" + translator->language(),
                   QLibraryInfo::location(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(ofQt);
}
