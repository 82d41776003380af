#include "SysConfigFilePath.h"

#include "ConfigPage.h"
#include "base/Common.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>

static const QString PathKey = QStringLiteral("AbnormalFilePath");

SysConfigFilePath::SysConfigFilePath(QWidget* parent) : QWidget(parent)
{
    QGridLayout* grid = ConfigPage::addGroup(this, tr("Exception File Storage Path"));
    const ConfigPage::FolderRow row = ConfigPage::addFolderRow(grid, tr("File Path:"), tr("Browse"));
    m_pathEdit = row.edit;
    connect(row.browseBtn, &QPushButton::clicked, this, &SysConfigFilePath::slotChooseFilePath);
    loadConfig();
}

void SysConfigFilePath::loadConfig()
{
    const QString path = getConfigValue(PathKey).toString();
    m_pathEdit->setText(path.isEmpty() ? getAppDir() : path);
}

int SysConfigFilePath::saveConfig()
{
    return ConfigPage::store({{PathKey, m_pathEdit->text()}});
}

void SysConfigFilePath::slotChooseFilePath()
{
    const QString folder = QFileDialog::getExistingDirectory(this, tr("Select folder"), m_pathEdit->text());
    if (!folder.isEmpty())
        m_pathEdit->setText(folder);
}

#include "moc_SysConfigFilePath.cpp"
