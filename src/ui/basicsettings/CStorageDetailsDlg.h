#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <memory>

class CBasicStorageTableView;
class CVTTableModel;
class CommonPageWdt;

/// Lists how the storage of each device is, in pages, with a search by name.
class CStorageDetailsDlg : public DialogEx
{
    Q_OBJECT
public:
    explicit CStorageDetailsDlg(QWidget* parent = nullptr);
    ~CStorageDetailsDlg() override;

    /// Gives the table its model, unless it has one. Comes before the first rows.
    void setStorageModel();
    /// Replaces the rows and shows their first page.
    void setStorageList(const QList<CUIDeviceBean>& rows);

private:
    void onKeywordChanged(const QString& keyword);
    void slotPageChanged(int firstRow, int pageSize);

    CBasicStorageTableView* m_table;
    CommonPageWdt* m_pages;
    QString m_keyword;
    QList<CUIDeviceBean> m_all;
    QList<CUIDeviceBean> m_filtered;
    QList<CUIDeviceBean> m_shown;
    std::unique_ptr<CVTTableModel> m_model;
};
