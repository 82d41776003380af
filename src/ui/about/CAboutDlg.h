#pragma once

#include "widgets/DialogEx.h"

/// Product name and versions, and the new version if the cloud offers one.
class CAboutDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CAboutDlg(QWidget* parent = nullptr);
};
