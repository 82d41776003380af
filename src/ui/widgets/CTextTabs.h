#pragma once

#include <QTabBar>

/// Chooses among the sub-pages of a page: words on a rule line, the current one underlined.
class CTextTabs : public QTabBar
{
    Q_OBJECT

public:
    explicit CTextTabs(QWidget* parent = nullptr);

protected:
    /// Leaves every tab the width that its text needs in bold, so that none moves when it is chosen.
    QSize tabSizeHint(int index) const override;
    /// Gives the tab its text as tooltip.
    void tabInserted(int index) override;
    void paintEvent(QPaintEvent* event) override;
};
