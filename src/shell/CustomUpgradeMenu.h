#pragma once

#include <QWidget>

class CustomMenu;
class QFrame;
class QPushButton;

/// The "Upgrade Center" entry of the menu column, which folds out an entry for each of its two pages.
class CustomUpgradeMenu : public QWidget
{
    Q_OBJECT

public:
    enum ItemState {
        MainNormal = 0,
        MainHover = 1,
        MainChecked = 2,
        PagesNormal = 3,
        SolutionNormal = 4,
        SolutionHover = 5,
        SolutionChecked = 6,
        CustomNormal = 7,
        CustomHover = 8,
        CustomChecked = 9,
        AllNormal = 10,
    };

    explicit CustomUpgradeMenu(QWidget* parent = nullptr);

    CustomMenu* mainEntry() const { return m_main; }
    void setUnfolded(bool unfolded);
    void hideSolution();
    void setItemState(int state);
    QPoint iconGlobalPos() const;

signals:
    /// The chosen page: 1 "Solution Upgrade", 2 "Custom Upgrade".
    void sigBtnClicked(int page);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QFrame* addPage(const QString& name, const QString& text);

    CustomMenu* m_main;
    QPushButton* m_indicator;
    QFrame* m_pages;
    QFrame* m_solution;
    QFrame* m_custom;
};
