#pragma once

#include "model/CUIDeviceBean.h"
#include "solution/SolutionVersions.h"

#include <QWidget>

class CSolutionDevTableView;
class CSolutionRows;
class CSolutionSettings;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QTextEdit;

/// The solution page of a project that has its solution: the choice, the filters, the buttons and the table
/// of what was ordered. It exports that table itself; all other wishes of the user leave as signals.
class CSolutionMainView : public QWidget
{
    Q_OBJECT

public:
    explicit CSolutionMainView(CSolutionRows& rows, QWidget* parent = nullptr);

    /// Shows the stored solution, its description and the mode.
    void showChoice(const CSolutionSettings& settings);
    /// Solution and mode can't be changed while packages are fetched or installed.
    void setLocked(bool locked);
    /// Shows the rows and their counts as they are now.
    void refreshTable();
    CSolutionDevTableView* table() const { return m_table; }

signals:
    /// The user has confirmed the other mode.
    void sigModeChosen(UpgradeMode mode);
    void sigGetLatest();
    void sigChangeSolution();
    void sigCheckForUpdates();
    void sigRetryDownload(const QList<CUIDeviceBean>& rows);
    void sigRetryUpgrade(const QList<CUIDeviceBean>& rows);

private:
    enum StatusFilter { AllRows, FailedDownloads, FailedUpgrades };

    QWidget* makeSolutionBand();
    QLayout* makeFilterRow();
    QLayout* makeToolbar();
    void showMode(UpgradeMode mode);
    void slotUgdModeChanged(int index);
    void slotUpgradeStatusChanged(int filter);
    void slotGetFilterDevList(QList<CUIDeviceBean>& rows);
    void slotBatchReDownload();
    void slotBatchReUpgrade();
    QList<CUIDeviceBean> checkedFailures(bool (*isFailure)(const CUIDeviceBean&), const QString& caller);
    QList<CUIDeviceBean> rowAt(int row) const;
    void slotExportBtnClicked();

    CSolutionRows& m_rows;
    QComboBox* m_mode;
    QLabel* m_solution;
    QTextEdit* m_description;
    QComboBox* m_statusFilter;
    QLineEdit* m_search;
    QPushButton* m_retryDownload = nullptr;
    QPushButton* m_retryUpgrade = nullptr;
    QLabel* m_counts;
    CSolutionDevTableView* m_table;
    QWidgetList m_lockable;
};
