#pragma once

#include <QWidget>

class QCheckBox;

/// The page of the client configuration that says whether the program offers to save devices at its end.
class SysConfigDevSaveTip : public QWidget
{
    Q_OBJECT

public:
    explicit SysConfigDevSaveTip(QWidget* parent = nullptr);

    /// Returns a ConfigPage::SaveResult.
    int saveConfig();

private:
    void loadConfig();

    QCheckBox* m_askBox;
};
