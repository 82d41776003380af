#pragma once

#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CExitDlg;
}

/// Asks at the end whether to save the devices of the default project first. exec() returns
/// QDialog::Accepted for "Save" only.
class CExitDlg : public DialogEx
{
    Q_OBJECT

public:
    /// What sigDlgRet() carries.
    enum Result { DoNotSave = 2 };

    explicit CExitDlg(QWidget* parent = nullptr);
    ~CExitDlg() override;

signals:
    void sigDlgRet(qlonglong result);

private slots:
    void slotCloseBtnClick();
    void slotSaveBtnClick();
    /// Stores "Don't show again" at once, also when the dialog is then closed without an answer.
    void slotNoTipClicked(bool checked);

private:
    std::unique_ptr<Ui::CExitDlg> ui;
};
