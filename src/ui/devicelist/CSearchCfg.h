#pragma once

#include "base/CProperties.h"
#include "model/Records.h"
#include "widgets/DialogEx.h"
#include "widgets/IpRangeWidget.h"

#include <memory>

namespace Ui
{
class CSearchCfg;
}

/// Search settings: where a search looks for devices, and the login it gives to those it finds. They are
/// kept in res/config.ini and res/IPRangeConfig.xml and change only with OK.
class CSearchCfg : public DialogEx
{
    Q_OBJECT

public:
    explicit CSearchCfg(QWidget* parent = nullptr);
    ~CSearchCfg() override;

    /// Shows the saved settings, or the defaults where there are none. Called before every exec().
    void loadSearchCfg(const CUISearchModeBean& defaults);
    /// The saved settings, whatever the dialog shows. What was never saved stays as the caller has it.
    void getSearchCfg(CUISearchModeBean& settings) const;

private slots:
    void slotOkBtn();
    void slotCancelBtn();
    void slotAddIpRange();
    void slotDeleteRange(int index);
    void slotIPRangeChanged(int index);
    void slotChangeSearchType();

private:
    using IpRangeList = QList<QPair<QString, QString>>;

    bool readStoredCfg(CUISearchModeBean& settings) const;
    bool saveCfg();
    bool saveRanges(const IpRangeList& ranges);
    void showError(const QString& text);

    bool isAutoSearchOnly() const;
    void showSingleEmptyRange();
    IpRangeWidget* row(int index) const;
    void showRow(int index);
    void appendIpRange();
    void syncIpRangeInfo();
    void refreshIpRangeTable();
    void fitHeights();
    bool getIpRangeList(IpRangeList& ranges);

    std::unique_ptr<Ui::CSearchCfg> ui;
    QList<stIpRangeInfo> m_lstIpRangeInfo; ///< what the rows show, in their order
    bool m_bShowTip = false;               ///< rows are higher and tell how many addresses they cover
    CProperties m_oProperties;
    QString m_strCfgPath;
    QString m_strIpRangePath;
};
