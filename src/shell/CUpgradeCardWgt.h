#pragma once

#include <QWidget>

class QButtonGroup;
class QPushButton;
class QTimer;

/// Pops out beside the "Upgrade Center" icon of the collapsed menu and offers its two pages.
class CUpgradeCardWgt : public QWidget
{
    Q_OBJECT

public:
    explicit CUpgradeCardWgt(QWidget* parent = nullptr);

    /// Shows the card with page 1 or 2 checked. Any other value leaves the checks as they are.
    void showCard(int page);
    void clearChecked();
    void hideSolution();
    /// Starts or stops the timer that hides the card when the mouse is not over it.
    void setTimerActive(bool active);

signals:
    void sigBtnClicked(int page);

public slots:
    void slotTimeout();

protected:
    void enterEvent(QEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    QPushButton* addPage(const QString& name, const QString& text, int page);

    QButtonGroup* m_pages;
    QPushButton* m_solution;
    QPushButton* m_custom;
    QTimer* m_hideTimer;
    bool m_hovered = false;
};
