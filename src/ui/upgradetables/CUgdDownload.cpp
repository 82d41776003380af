#include "CUgdDownload.h"

#include "ButtonBar.h"
#include "widgets/FormGrid.h"
#include "widgets/WidgetHelpers.h"

#include <QBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>

namespace
{

constexpr int IconSize = 36;
constexpr int WidestPath = 300;
constexpr int CutPathWidth = 290;

QLabel* makeCaption(const QString& text = {})
{
    auto* label = new QLabel(text);
    label->setProperty("caption", true);
    return label;
}

} // namespace

CUgdDownload::CUgdDownload(QWidget* parent)
    : DialogEx(parent), m_icon(new QLabel), m_title(new QLabel), m_counts(makeCaption()),
      m_pathRow(new QWidget), m_pathBtn(new QPushButton), m_upgradeBtn(makeButton("oOkBtn", tr("Upgrade")))
{
    setWindowTitle(tr("Download Result"));
    setResizable(false);
    setFixedSize(500, 225);

    m_icon->setFixedSize(IconSize, IconSize);
    m_title->setObjectName("oResultLbl");
    m_counts->setObjectName("oTiplbl");
    m_pathBtn->setObjectName("oFolderBtn");
    m_pathBtn->setFixedHeight(20);
    m_pathBtn->setCursor(Qt::PointingHandCursor);
    m_pathBtn->setAutoDefault(false);
    auto* path = new QHBoxLayout(m_pathRow);
    path->setContentsMargins(0, 0, 0, 0);
    path->addWidget(makeCaption(tr("Saved To:")));
    path->addWidget(m_pathBtn);
    path->addStretch();
    QLabel* note = makeCaption(tr("Note: The upgrade configuration file will also be downloaded."));
    note->setWordWrap(true);

    auto* texts = new QVBoxLayout;
    texts->setSpacing(FormGrid::RowGap);
    for (QWidget* line : QWidgetList{m_title, m_counts, m_pathRow, note})
        texts->addWidget(line);
    texts->addStretch();
    auto* content = new QHBoxLayout;
    content->setContentsMargins(FormGrid::SideMargin, 24, FormGrid::SideMargin, 0);
    content->setSpacing(12);
    content->addWidget(m_icon, 0, Qt::AlignTop);
    content->addLayout(texts, 1);

    QPushButton* closeBtn = makeButton("oCancelBtn", tr("Close"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(content, 1);
    layout->addWidget(makeButtonBar({closeBtn, m_upgradeBtn}));
    setDownloadResult({}, {});

    connect(m_pathBtn, &QPushButton::clicked, this, &CUgdDownload::slotDwnFilePathBtnClicked);
    connect(closeBtn, &QPushButton::clicked, this, &CUgdDownload::slotCloseBtn);
    connect(m_upgradeBtn, &QPushButton::clicked, this, &CUgdDownload::slotUpgradeBtnClicked);
}

void CUgdDownload::setDownloadResult(const QString& path, const QList<CUIDeviceBean>& devices)
{
    m_strFolder = path;
    m_downloaded.clear();
    for (const CUIDeviceBean& dev : devices) {
        if (dev.m_enUpgradeStatus == OPERATE_STATUS_DOWNLOAD_SUCCEED)
            m_downloaded.append(dev);
    }
    const int failed = devices.size() - m_downloaded.size();
    m_counts->setText(tr("Download: %1 succeed, %2 failed.").arg(m_downloaded.size()).arg(failed));
    m_title->setText(failed == 0 ? tr("Succeeded!") : tr("Failed!"));
    m_icon->setPixmap(
        QIcon(failed == 0 ? ":/images/msg_cfg_succeed.png" : ":/images/msg_cfg_failed.png").pixmap(IconSize));
    m_upgradeBtn->setHidden(m_downloaded.isEmpty());
    m_pathRow->setHidden(m_downloaded.isEmpty());

    m_pathBtn->ensurePolished();
    const QFontMetrics metrics = m_pathBtn->fontMetrics();
    QString shown = metrics.horizontalAdvance(path) <= WidestPath
                        ? path
                        : metrics.elidedText(path, Qt::ElideRight, CutPathWidth);
    m_pathBtn->setText(shown.replace('&', "&&"));
    m_pathBtn->setToolTip(plainToolTip(path));
}

void CUgdDownload::slotCloseBtn()
{
    close();
}

void CUgdDownload::slotUpgradeBtnClicked()
{
    emit sigUpgrade(m_downloaded);
    accept();
}

void CUgdDownload::slotDwnFilePathBtnClicked()
{
    if (!m_strFolder.isEmpty())
        revealFile(m_strFolder);
}

#include "moc_CUgdDownload.cpp"
