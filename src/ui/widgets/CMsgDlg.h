#pragma once

#include "DialogEx.h"

#include <memory>

namespace Ui
{
class CMsgDlg;
}

/// The program's message box. exec() returns QDialog::Accepted for OK only; the box closes by itself as
/// soon as another window becomes active.
class CMsgDlg : public DialogEx
{
    Q_OBJECT

public:
    /// A question has two buttons, every other kind a single "Close".
    enum Kind { Question = 0, Note = 1, Warning = 2, Error = 3 };
    /// What sigDlgRet carries.
    enum Result { Ok = 0, Cancel = 1, ClosedByTitleBar = 2 };

    CMsgDlg(const QString& title, const QString& text, int kind, QWidget* parent = nullptr);
    ~CMsgDlg() override;

    void setBtnText(const QString& okText, const QString& cancelText);
    /// Offers to show the file of setFolderPath() in the file manager.
    void showFolderBtn();
    void setFolderPath(const QString& path);
    void setMsgText(const QString& text);
    void setMsgTitle(const QString& title);
    void setVisible(bool visible) override;

signals:
    void sigDlgRet(qlonglong result);

protected:
    bool event(QEvent* event) override;

private slots:
    void on_oOkBtn_clicked();
    void on_oCancelBtn_clicked();
    void onCloseWgt();
    void slotOpenFolder();

private:
    std::unique_ptr<Ui::CMsgDlg> ui;
    QString m_folderPath;
};
