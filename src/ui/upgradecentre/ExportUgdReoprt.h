#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

class QGridLayout;
class QLabel;

/// Counts how the last upgrade of some devices went and writes its report, with a row for each device and
/// channel.
class ExportUgdReoprt : public DialogEx
{
    Q_OBJECT

public:
    explicit ExportUgdReoprt(QWidget* parent = nullptr);

    void setDevList(const QList<CUIDeviceBean>& devices);
    static QString getResultText(const CUIDeviceBean& dev);

private slots:
    void slotExportClicked();

private:
    static QLabel* addCount(QGridLayout* grid, const QString& caption, const QString& name);
    void updateCounts();

    QList<CUIDeviceBean> m_lstDev;
    QLabel* m_total;
    QLabel* m_toUpgrade;
    QLabel* m_succeeded;
    QLabel* m_failed;
};
