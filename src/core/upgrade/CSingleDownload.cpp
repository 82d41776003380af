#include "CSingleDownload.h"

#include "base/CFileDownload.h"
#include "base/Common.h"

CSingleDownload::CSingleDownload(CPackageFolder& folder) : m_folder(folder)
{
}

CSingleDownload::~CSingleDownload() = default;

void CSingleDownload::fetch(CUIDeviceBean dev)
{
    if (dev.m_strDownloadUrl.isEmpty())
        return;
    if (m_download)
        return emit sigBusy(dev);

    const QString path =
        m_folder.pathFor(getAppDir() + "UpgradeBag", dev.m_strDownloadUrl, dev, dev.m_strTargetVersion);
    if (CPackageFolder::isPresent(path)) {
        dev.m_enUpgradeStatus = OPERATE_STATUS_DOWNLOAD_SUCCEED;
        emit sigArrived(path, dev);
    } else if (path.isEmpty() || !m_folder.note(path)) {
        dev.m_enUpgradeStatus = OPERATE_STATUS_DOWNLOAD_FAILED;
        emit sigResult(dev);
    } else {
        m_download = std::make_unique<CFileDownload>(QUrl(dev.m_strDownloadUrl), path);
        m_download->setKnownSize(dev.m_strFileSize.toLongLong());
        connect(m_download.get(), &CFileDownload::sigFinished, this, [=](bool whole) { finish(dev, whole); });
        m_download->start();
        dev.m_enUpgradeStatus = OPERATE_STATUS_DOWNLOADING;
        emit sigResult(dev);
    }
}

void CSingleDownload::finish(CUIDeviceBean dev, bool whole)
{
    const std::unique_ptr<CFileDownload> download = std::move(m_download);
    dev.m_enUpgradeStatus = whole ? OPERATE_STATUS_DOWNLOAD_SUCCEED : OPERATE_STATUS_DOWNLOAD_FAILED;
    emit sigResult(dev);
    if (whole)
        emit sigArrived(download->path(), dev);
    emit sigFree();
}

#include "moc_CSingleDownload.cpp"
