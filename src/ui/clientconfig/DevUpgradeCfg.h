#pragma once

#include "upgrade/CUpgParamCfg.h"

#include <QWidget>

class QCheckBox;
class QDateTimeEdit;
class QLineEdit;

/// The page of the client configuration that says how devices are upgraded.
class DevUpgradeCfg : public QWidget
{
    Q_OBJECT

public:
    explicit DevUpgradeCfg(QWidget* parent = nullptr);

    /// Returns a ConfigPage::SaveResult.
    int saveConfig();

signals:
    /// Other parameters than before have been saved.
    void sigUpParamChanged(CUpgParamCfg param);

private slots:
    void slotCbxTimeClicked();
    void slotChooseUgdFile();
    void onEditEnd();

private:
    void buildForm();
    void initUpgradeCfg();
    int threadCount() const;

    CUpgParamCfg m_oUpgParamCfg; ///< as it is stored
    QCheckBox* m_autoCheckBox;
    QLineEdit* m_countEdit;
    QCheckBox* m_timeBox;
    QWidget* m_times;
    QDateTimeEdit* m_startEdit;
    QDateTimeEdit* m_endEdit;
    QLineEdit* m_pathEdit;
};
