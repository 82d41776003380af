#pragma once

#include "model/CUIDeviceBean.h"
#include "solution/CSolutionSettings.h"
#include "solution/SolutionVersions.h"

#include <QWidget>

class CCaseTitle;
class CUpgradeCaseTableView;
class QComboBox;
class QRadioButton;
class QTextEdit;

/// The first step of the wizard: mode, solution and version, and the matching table of that choice. A
/// confirmed mode is stored at once, solution and version by saveCaseSetting().
class CUpgradeCase : public QWidget
{
    Q_OBJECT

public:
    explicit CUpgradeCase(QWidget* parent = nullptr);

    void setProjectName(const QString& name);
    void renameProject(const QString& name) { m_settings = CSolutionSettings(name); }
    /// Offers these solutions. If the project's stored case is among them, it is chosen and reported.
    void updateSolutionList(const QList<stSolutionProfile>& profiles);
    /// Shows a case as chosen, without a signal. Without a case, the project starts in smart mode.
    void RecoverCaseInfo(const CUgdCaseDetailInfo& info);
    void setCaseDetails(const CUgdCaseDetailInfo& info);
    void setCaseRows(const QList<CUIDeviceBean>& rows);
    /// Shows a mode that was chosen and stored elsewhere, and reports it.
    void updateUgdMode(UpgradeMode mode);
    bool isFullMode() const;
    /// Type, name and version; incomplete as long as no version is chosen.
    CUgdCaseDetailInfo choice() const;

    /// False when the choice is incomplete or could not be written.
    bool saveCaseSetting();
    /// Remembers choice and mode for restoreCaseInfo().
    void backupCaseInfo();
    void restoreCaseInfo();

signals:
    /// The choice is complete, and its details are wanted.
    void sigGetCaseDetails(CUgdCaseDetailInfo& info);
    void sigUgdModeChanged();
    /// choice() may have changed, for whatever reason.
    void sigChoiceShown();

protected:
    void focusInEvent(QFocusEvent* event) override;

private:
    QLayout* makeChoices();
    void makeTableArea();

    void slotSmartModeToggled(bool checked);
    void slotFullModeTooggled(bool checked);
    void askForMode(UpgradeMode mode, const QString& question);
    void showMode(UpgradeMode mode);
    void refreshUgdMode();

    void slotCaseChanged();
    void slotCaseVerChanged();
    /// These two change a combo silently, and are false when it lacks the entry.
    bool selectSolution(const QString& title);
    bool selectVersion(const QString& version);
    void fillVersions();
    void showChoice();

    QRadioButton* m_smart;
    QRadioButton* m_full;
    QComboBox* m_solutions;
    QComboBox* m_versions;
    QTextEdit* m_description;
    QWidget* m_blank;
    QWidget* m_tableArea;
    CCaseTitle* m_title;
    CUpgradeCaseTableView* m_table;

    CSolutionSettings m_settings;
    QList<stSolutionProfile> m_lstSolutionProfile; ///< in the order of m_solutions
    CUgdCaseDetailInfo m_details;
    CUgdCaseDetailInfo m_oBackupCase;
    bool m_bBackupSmartMode = false;
};
