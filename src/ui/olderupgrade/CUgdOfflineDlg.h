#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

class CVTTableModel;
class QLineEdit;

/// Lets the user choose one package file and the devices or recorder channels that are to get it. It upgrades
/// nothing itself. Only the older upgrade page opens it, so no page shows it.
class CUgdOfflineDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CUgdOfflineDlg(QWidget* parent = nullptr);

    /// The online channels of a logged-in recorder, asked for on the caller's thread; none for other devices.
    static QList<CUIDeviceBean> channelsOf(const CUIDeviceBean& dev);

    /// Shows the file that was chosen last, or its folder when the file is gone.
    void loadFilePath();
    /// Lists each device followed by its channels, and checks all rows.
    void setDevList(const QList<CUIDeviceBean>& devices);
    void clearChecked();

public slots:
    void onCloseDialog();

signals:
    /// A recorder's chosen channels stand in its record, or in that of the first of them. The kind is 0.
    void sigOfflineUpgrade(QString path, int kind, QList<CUIDeviceBean>& devices);

private:
    void chooseFile();
    void onOkClicked();
    QList<CUIDeviceBean> chosenDevices() const;

    QList<CUIDeviceBean> m_lstDev;
    CVTTableModel* m_pModel;
    QLineEdit* m_fileEdit;
    QString m_strFilePath; ///< where the file chooser starts
};
