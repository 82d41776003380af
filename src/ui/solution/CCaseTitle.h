#pragma once

#include "solution/SolutionCase.h"

#include <QWidget>

class QLabel;

/// The line above a matching table: the solution, its version and the link to what has changed.
class CCaseTitle : public QWidget
{
    Q_OBJECT

public:
    explicit CCaseTitle(QWidget* parent = nullptr);

    void setCaseDetails(const CUgdCaseDetailInfo& info);

private:
    void slotCaseDesBtnClicked();

    QLabel* m_title;
    QLabel* m_version;
    QString m_link;
};
