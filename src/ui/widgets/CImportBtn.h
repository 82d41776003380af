#pragma once

#include <QPushButton>

class QLineEdit;

/// The "Browse" button at the right end inside a path edit.
class CImportBtn : public QPushButton
{
    Q_OBJECT

public:
    explicit CImportBtn(QLineEdit* host);

    /// Makes it a narrow, upright button with a light border. No page uses this form.
    void setBorderStyle();
};
