#pragma once

#include "upgrade/CUpgParamCfg.h"
#include "widgets/DialogEx.h"

#include <memory>

class DevUpgradeCfg;
class QTreeWidgetItem;
class SysConfigDevSaveTip;
class SysConfigFilePath;

namespace Ui
{
class SysConfigDlg;
}

/// The program's own options. Its pages read the settings when it is made, so each opening makes a new one.
class SysConfigDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit SysConfigDlg(QWidget* parent = nullptr);
    ~SysConfigDlg() override;

signals:
    /// "OK" has saved other upgrade parameters than before.
    void sigUpParamChanged(CUpgParamCfg param);

private slots:
    void slotShowSelectedView(QTreeWidgetItem* item);
    void slotOkBtn();
    void slotCancelBtn();

private:
    void addPage(const QString& title, QWidget* page);
    /// Saves the pages in their order, up to the first that fails. Returns a ConfigPage::SaveResult.
    int saveConfig();

    std::unique_ptr<Ui::SysConfigDlg> ui;
    DevUpgradeCfg* m_upgradePage;
    SysConfigFilePath* m_pathPage;
    SysConfigDevSaveTip* m_promptPage;
};
