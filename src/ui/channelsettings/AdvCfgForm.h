#pragma once

#include "channelsettings/ChannelSave.h"

#include <QCoreApplication>
#include <QMap>

class CResultBanner;
class QButtonGroup;
class QComboBox;
class QFrame;
class QLineEdit;
class QPushButton;
class QStackedWidget;
class QWidget;
class WaitWidget;

/// The widgets around the pages of CAdvCfgDlg. They belong to the dialog.
struct AdvCfgForm {
    Q_DECLARE_TR_FUNCTIONS(CAdvCfgDlg)

public:
    explicit AdvCfgForm(QWidget* dialog);

    /// The page scrolls where the screen is too small for it.
    void addPage(ADV_MENU_TYPE_E type, QWidget* page);
    void showPage(ADV_MENU_TYPE_E type);
    void setOffered(ADV_MENU_TYPE_E type, bool offered);

    QButtonGroup* pageButtons; ///< their ids are ADV_MENU_TYPE_E
    QFrame* oChannelFrame;
    QComboBox* oIDCmb;
    QWidget* oNameFrame;
    QLineEdit* oNameEdt;
    CResultBanner* banner;
    QPushButton* oCopyBtn;
    QPushButton* oGetParBtn;
    QPushButton* oRedefaultBtn;
    QPushButton* oSaveBtn;
    WaitWidget* overlay;

private:
    QWidget* makeMenu(QWidget* dialog);
    QWidget* makeChannelRow();
    QWidget* makeButtonBar();

    QStackedWidget* m_stack;
    QMap<ADV_MENU_TYPE_E, QWidget*> m_pages;
};
