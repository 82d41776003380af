#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

class QLabel;

/// Tells how a download of packages has ended, and offers to upgrade the devices that got theirs.
class CUgdDownload : public DialogEx
{
    Q_OBJECT

public:
    explicit CUgdDownload(QWidget* parent = nullptr);

    /// The path is that of the package list, which lies among the packages.
    void setDownloadResult(const QString& path, const QList<CUIDeviceBean>& devices);

signals:
    void sigUpgrade(QList<CUIDeviceBean> devices);

private slots:
    void slotCloseBtn();
    void slotUpgradeBtnClicked();
    void slotDwnFilePathBtnClicked();

private:
    QLabel* m_icon;
    QLabel* m_title;
    QLabel* m_counts;
    QWidget* m_pathRow;
    QPushButton* m_pathBtn;
    QPushButton* m_upgradeBtn;
    QString m_strFolder;
    QList<CUIDeviceBean> m_downloaded;
};
