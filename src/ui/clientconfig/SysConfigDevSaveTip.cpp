#include "SysConfigDevSaveTip.h"

#include "ConfigPage.h"
#include "base/Common.h"

#include <QCheckBox>
#include <QGridLayout>

static const QString AskKey = QStringLiteral("IsAsk");

SysConfigDevSaveTip::SysConfigDevSaveTip(QWidget* parent)
    : QWidget(parent), m_askBox(new QCheckBox(tr("Ask Every Time")))
{
    m_askBox->setObjectName("cbxAskState");
    QGridLayout* grid = ConfigPage::addGroup(this, tr("Don't Show Again"));
    grid->addWidget(m_askBox, 0, 0, 1, -1, Qt::AlignLeft);
    ConfigPage::addNote(grid, 1,
                        tr("1.When enabled, you'll be asked whether to save the device(s) in the default "
                           "project each time before exiting."));
    ConfigPage::addNote(grid, 2,
                        tr("2.When disabled, you won't be asked, and the device(s) in the default project "
                           "won't be saved when exiting."));
    loadConfig();
}

void SysConfigDevSaveTip::loadConfig()
{
    m_askBox->setChecked(getConfigValue(AskKey).toBool());
}

int SysConfigDevSaveTip::saveConfig()
{
    return ConfigPage::store({{AskKey, m_askBox->isChecked()}});
}

#include "moc_SysConfigDevSaveTip.cpp"
