#include "SysConfigDlg.h"

#include "ConfigPage.h"
#include "DevUpgradeCfg.h"
#include "SysConfigDevSaveTip.h"
#include "SysConfigFilePath.h"
#include "SysConfigTreeDelegate.h"
#include "ui_SysConfigDlg.h"
#include "widgets/TextRoom.h"
#include "widgets/TipInfo.h"

SysConfigDlg::SysConfigDlg(QWidget* parent)
    : DialogEx(parent), ui(std::make_unique<Ui::SysConfigDlg>()), m_upgradePage(new DevUpgradeCfg),
      m_pathPage(new SysConfigFilePath), m_promptPage(new SysConfigDevSaveTip)
{
    ui->setupUi(this);
    setWindowTitle(tr("Client Configuration"));
    setResizable(false);
    ui->SysConfigTree->setItemDelegate(new SysConfigTreeDelegate(this));
    ui->SysConfigTree->viewport()->setAttribute(Qt::WA_Hover);
    addPage(tr("Upgrade Config"), m_upgradePage);
    addPage(tr("Storage Path Config"), m_pathPage);
    addPage(tr("Device Save Prompt"), m_promptPage);
    ui->SysConfigTree->setCurrentItem(ui->SysConfigTree->topLevelItem(0));
    // The pages came last, but stand before the buttons.
    setTabOrder(ui->oCancelBtn, ui->SysConfigTree);
    QWidget* last = ui->SysConfigTree;
    for (QWidget* field : ui->SysConfigStackedWgt->findChildren<QWidget*>()) {
        if ((field->focusPolicy() & Qt::TabFocus) && !field->focusProxy())
            setTabOrder(std::exchange(last, field), field);
    }
    ui->SysConfigTree->setFocus();

    connect(ui->SysConfigTree, &QTreeWidget::currentItemChanged, this, &SysConfigDlg::slotShowSelectedView);
    connect(ui->oOkBtn, &QPushButton::clicked, this, &SysConfigDlg::slotOkBtn);
    connect(ui->oCancelBtn, &QPushButton::clicked, this, &SysConfigDlg::slotCancelBtn);
    connect(m_upgradePage, &DevUpgradeCfg::sigUpParamChanged, this, &SysConfigDlg::sigUpParamChanged);
}

SysConfigDlg::~SysConfigDlg() = default;

void SysConfigDlg::addPage(const QString& title, QWidget* page)
{
    // An item's type is the number of its page.
    new QTreeWidgetItem(ui->SysConfigTree, {title}, ui->SysConfigStackedWgt->addWidget(page));
    ui->SysConfigTree->setFixedWidth(
        qMax(ui->SysConfigTree->minimumWidth(), sidePageWidth(ui->SysConfigTree, title)));
}

void SysConfigDlg::slotShowSelectedView(QTreeWidgetItem* item)
{
    if (item)
        ui->SysConfigStackedWgt->setCurrentIndex(item->type());
}

int SysConfigDlg::saveConfig()
{
    int result = m_upgradePage->saveConfig();
    if (result == ConfigPage::Saved)
        result = m_pathPage->saveConfig();
    if (result == ConfigPage::Saved)
        result = m_promptPage->saveConfig();
    return result;
}

void SysConfigDlg::slotOkBtn()
{
    const int result = saveConfig();
    if (result == ConfigPage::NotWritten)
        TipInfo::getInstance()->showTip(TipInfo::Error, tr("Unable to save!"));
    if (result != ConfigPage::Saved)
        return;
    TipInfo::getInstance()->showTip(TipInfo::Success, tr("Client configurations saved successfully."));
    accept();
}

void SysConfigDlg::slotCancelBtn()
{
    close();
}

#include "moc_SysConfigDlg.cpp"
