#pragma once

#include "model/CUIDeviceBean.h"
#include "upgrade/CUpgParamCfg.h"
#include "upgrade/UpgradeFile.h"
#include "widgets/DialogEx.h"

#include <QTimer>

#include <memory>

class WaitWidget;

namespace Ui
{
class CDeviceUpgrade;
}

/// Asks where the firmware for some devices, or their chosen channels, is to come from: a template, the cloud
/// or one file. Once accepted, it has their records ready for the upgrade.
class CDeviceUpgrade : public DialogEx
{
    Q_OBJECT

public:
    enum UpgradeType { TemplateFile = 0, Online = 1, SingleFile = 2 };

    explicit CDeviceUpgrade(const QList<CUIDeviceBean>& devices, QWidget* parent = nullptr);
    ~CDeviceUpgrade() override;

    static QString getTemplateHeader(TEMPLATE_COLUMN_E column)
    {
        return UpgradeFile::getTemplateHeader(column);
    }
    static QStringList getTemplateRow(const CUIDeviceBean& dev, const QList<TEMPLATE_COLUMN_E>& columns)
    {
        return UpgradeFile::getTemplateRow(dev, columns);
    }

    /// A UpgradeFile::TemplateMode.
    void setTemplateMode(int mode) { m_nTemplateMode = mode; }
    QList<CUIDeviceBean> getUpgradeDevList() const { return m_lstUgdDev; }
    int getUpgradeType() const { return m_nUpgradeType; }

signals:
    void sigMaxUpNumChanged(CUpgParamCfg param);
    /// Each login is to be answered with slotLoginFinish().
    void sigLoginDev(QList<CUIDeviceBean>& devices);
    void sigCheckDownload();

public slots:
    void slotLoginFinish(const CUIDeviceBean& dev);
    /// The path is that of the package list; empty when no package has come.
    void slotCheckDwnFinish(const QString& listPath);
    void slotMaxUpgradeNum(const CUpgParamCfg& param);

private slots:
    void slotOkBtnClicked();
    void slotCancelClicked();
    void slotUpgradeTypeChanged();
    void slotChooseUgdFile();
    void slotExportTemplateFile();
    void slotConfigClicked();
    void slotCheckDwnClicked();

private:
    void showParameters(const CUpgParamCfg& param);
    bool offersCheckAndDownload() const;
    void showPath(const QString& path);
    void fitHeight();
    /// False when the user has been told what is missing.
    bool prepareDevices();
    /// True when it failed, which the user has been told.
    bool readUpgradeTemplate();
    void writeUpgradeTemplate();

    std::unique_ptr<Ui::CDeviceUpgrade> ui;
    WaitWidget* m_pWaitWidget;
    QList<CUIDeviceBean> m_lstDev;
    QList<CUIDeviceBean> m_lstUgdDev;
    int m_nUpgradeType = TemplateFile;
    int m_nTemplateMode = UpgradeFile::DeviceTemplate;
    QString m_strTemplatePath;
    QString m_strFilePath;
    QString m_strExportPath;
    QHash<qint64, int> m_awaitedLogins; ///< positions in m_lstDev, by id
    QTimer m_loginLimit;
};
