#pragma once

#include "SplitButton.h"

/// Starts a change of the addresses of the checked devices; its menu takes the changes from a file.
class CModifyIPWgt : public SplitButton
{
    Q_OBJECT

public:
    explicit CModifyIPWgt(QWidget* parent = nullptr);

signals:
    void sigMdfIPBtnClick();
    void sigImportClick();
};
