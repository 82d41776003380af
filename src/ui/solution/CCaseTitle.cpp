/*
 * Shows a solution's title and version in one row, with a button that opens the description of its
 * changes. setCaseDetails() fills the texts and keeps the address, which is checked only when the
 * button is clicked.
 */
#include "CCaseTitle.h"

#include "SolutionParts.h"
#include "base/CVTLogThread.h"
#include "widgets/ElidedLabel.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QUrl>

CCaseTitle::CCaseTitle(QWidget* parent)
    : QWidget(parent), m_title(named<ElidedLabel>("oCaseDetailsLbl")),
      m_version(makeNote({}, "oCaseDetailVerLbl"))
{
    setFixedHeight(48);
    // Shows markup in a title as plain characters instead of interpreting it.
    m_title->setTextFormat(Qt::PlainText);
    QPushButton* const link = makeButton("oFolderBtn", tr("View Version Details"));
    link->setCursor(Qt::PointingHandCursor);
    connect(link, &QPushButton::clicked, this, &CCaseTitle::slotCaseDesBtnClicked);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(12);
    row->addWidget(m_title);
    row->addWidget(m_version);
    row->addStretch();
    row->addWidget(link);
}

void CCaseTitle::setCaseDetails(const CUgdCaseDetailInfo& info)
{
    m_title->setText(info.title());
    m_version->setText(info.version);
    // Replaces the address of the solution shown before. If it is empty, a click only writes to
    // the log.
    m_link = info.diffDescriptionFileUrl;
}

void CCaseTitle::slotCaseDesBtnClicked()
{
    if (m_link.isEmpty()) {
        LOG_INFO("slotCaseDesBtnClicked get case description url is empty");
        return;
    }
    LOG_INFO(QStringLiteral("slotCaseDesBtnClicked get case description url: %1").arg(m_link));
    // The address comes from the cloud. Any other scheme could make the desktop start a program.
    const QUrl url(m_link);
    if (url.scheme() == "http" || url.scheme() == "https")
        openInDesktop(url);
    else
        LOG_ERROR("slotCaseDesBtnClicked refused a case description url that is neither http nor https");
}

#include "moc_CCaseTitle.cpp"
