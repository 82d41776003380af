#pragma once

#include "CBasicPage.h"
#include "configure/CStorageSurvey.h"
#include "configure/Storage.h"

class CStorageDetailsDlg;
class WaitWidget;

/// The page of the storage cards: what they record, how full they are, and formatting them.
class CStorageCfgWgt : public CBasicPage
{
    Q_OBJECT
public:
    explicit CStorageCfgWgt(QWidget* parent = nullptr);

    /// Reads the policy if that has failed before. It can be saved in any case, and the cards be formatted.
    bool enterPage() override;
    void showWaitWidget();
    void hideWaitWidget();
    /// Asks the devices how their storage is. The page's overlay goes when all have answered.
    void startStorageInfoTask(const QList<CUIDeviceBean>& devices);
    StoragePolicy getStorageCfg() const;

    /// Set from the user's consent to a format until its result is shown.
    bool getFormatFlag() const { return m_formatting; }
    void setFormatFlag(bool formatting) { m_formatting = formatting; }

signals:
    /// The user has agreed to format the cards.
    void sigFormatBtnClicked();

private:
    void load(CDeviceReads& reads) override;
    void slotFormatBtnClicked();
    void slotStrategyChanged(int policy);
    void slotStorageWgtFinshed(const QList<CUIDeviceBean>& devices);

    QComboBox* m_policy;
    QComboBox* m_stream;
    WaitWidget* m_wait;
    CStorageDetailsDlg* m_details;
    CStorageSurvey m_survey;
    bool m_read = false;
    bool m_formatting = false;
};
