#pragma once

#include <QWidget>

class QLineEdit;

/// The page of the client configuration that names the folder for failure reports.
class SysConfigFilePath : public QWidget
{
    Q_OBJECT

public:
    explicit SysConfigFilePath(QWidget* parent = nullptr);

    /// Returns a ConfigPage::SaveResult.
    int saveConfig();

private slots:
    void slotChooseFilePath();

private:
    void loadConfig();

    QLineEdit* m_pathEdit;
};
