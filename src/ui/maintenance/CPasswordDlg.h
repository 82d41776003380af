#pragma once

#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CPasswordDlg;
}

/// Asks for the password that protects a configuration file. Remembers it from one exec() to the next.
class CPasswordDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CPasswordDlg(QWidget* parent = nullptr);
    ~CPasswordDlg() override;

    QString getPassword() const;

public slots:
    void slotOkBtnClicked();
    void slotCancelBtnClicked();
    /// Forgets the password.
    void reject() override;

private:
    std::unique_ptr<Ui::CPasswordDlg> ui;
};
