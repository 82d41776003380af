/*
 * Builds the page that sets what the storage cards record, has them formatted and shows how full
 * they are. The policy comes in through load(), and enterPage() tries again after a failed read.
 * Consent to a format leaves as a signal, and getStorageCfg() hands the choices to the caller. A
 * survey runs from startStorageInfoTask() to slotStorageWgtFinshed(), which fills the details
 * dialog and takes the overlay down.
 */
#include "CStorageCfgWgt.h"

#include "CStorageDetailsDlg.h"
#include "configure/CDeviceReads.h"
#include "widgets/CGroupHeading.h"
#include "widgets/FormGrid.h"
#include "widgets/Messages.h"
#include "widgets/WaitWidget.h"

#include <QComboBox>
#include <QGridLayout>
#include <QPushButton>

CStorageCfgWgt::CStorageCfgWgt(QWidget* parent)
    : CBasicPage("CStorageCfgWgt", parent),
      m_policy(makeCombo("comboBox_Strategy",
                         {tr("Manual Recording & Alarm Recording"),
                          tr("Scheduled Recording & Alarm Recording"), tr("Alarm Recording Only")})),
      m_stream(makeCombo("comboBox_Stream", {tr("Main Stream"), tr("Sub Stream")})),
      m_wait(new WaitWidget(false, false, false, false)), m_details(new CStorageDetailsDlg(this))
{
    const auto addButton = [this](const QString& label, const QString& text) {
        auto* button = new QPushButton(text);
        button->setObjectName("oFormatBtn");
        button->setFixedSize(FormGrid::FieldWidth, FormGrid::FieldHeight);
        addRow(label, button);
        return button;
    };
    connect(addButton(tr("Format Storage Card"), tr("Format")), &QPushButton::clicked, this,
            &CStorageCfgWgt::slotFormatBtnClicked);
    // The dialog is made once and kept, so it opens with the rows of the last finished survey, or
    // with none before the first.
    connect(addButton(tr("Storage Resource Status"), tr("View Details")), &QPushButton::clicked, m_details,
            &QDialog::exec);
    grid()->addWidget(new CGroupHeading(tr("Video Storage Configuration")), grid()->rowCount(), 0, 1, -1);
    addWideRow(tr("Storage Policy"), m_policy);
    addWideRow(tr("Storage Stream"), m_stream);
    m_wait->setParentWidget(this);

    connect(m_policy, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CStorageCfgWgt::slotStrategyChanged);
    connect(&m_survey, &CStorageSurvey::sigFinished, this, &CStorageCfgWgt::slotStorageWgtFinshed);
}

void CStorageCfgWgt::load(CDeviceReads& reads)
{
    const std::optional<StoragePolicy> now = readStoragePolicy(reads);
    m_read = now.has_value();
    // A save without a choice writes nothing.
    m_policy->setCurrentIndex(now ? now->policy : -1);
    m_stream->setCurrentIndex(now ? now->stream : -1);
}

bool CStorageCfgWgt::enterPage()
{
    // Only a failed read is repeated. Reading again after a success would overwrite choices that
    // aren't saved yet.
    if (!m_read) {
        CDeviceReads reads(m_dev);
        load(reads);
    }
    return true;
}

StoragePolicy CStorageCfgWgt::getStorageCfg() const
{
    // An index is -1 where nothing is chosen. The stream is returned even while its box is
    // disabled.
    return {m_policy->currentIndex(), m_stream->currentIndex()};
}

void CStorageCfgWgt::slotStrategyChanged(int policy)
{
    m_stream->setEnabled(policy != StoragePolicy::AlarmOnly);
}

void CStorageCfgWgt::slotFormatBtnClicked()
{
    if (!confirm(window(), tr("Are you sure you want to format the storage card?")))
        return;
    // Set before the signal, so that a slot called directly by it already finds getFormatFlag()
    // true. Only setFormatFlag() clears it.
    m_formatting = true;
    emit sigFormatBtnClicked();
}

void CStorageCfgWgt::showWaitWidget()
{
    m_wait->show();
    m_wait->raise();
}

void CStorageCfgWgt::hideWaitWidget()
{
    m_wait->hide();
}

void CStorageCfgWgt::startStorageInfoTask(const QList<CUIDeviceBean>& devices)
{
    m_survey.start(devices);
}

void CStorageCfgWgt::slotStorageWgtFinshed(const QList<CUIDeviceBean>& devices)
{
    // The model has to come first, because setStorageList() can refresh the table only through a
    // model that exists.
    m_details->setStorageModel();
    m_details->setStorageList(devices);
    hideWaitWidget();
}

#include "moc_CStorageCfgWgt.cpp"
