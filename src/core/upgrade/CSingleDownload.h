#pragma once

#include "CPackageFolder.h"

#include <QObject>

#include <memory>

class CFileDownload;

/// Fetches one package at a time into the program's own package folder.
class CSingleDownload : public QObject
{
    Q_OBJECT

public:
    explicit CSingleDownload(CPackageFolder& folder);
    ~CSingleDownload() override;

    void fetch(CUIDeviceBean dev);

signals:
    void sigResult(const CUIDeviceBean& dev);
    void sigArrived(const QString& path, const CUIDeviceBean& dev);
    /// The request was not taken, because another download runs.
    void sigBusy(const CUIDeviceBean& dev);
    void sigFree();

private:
    void finish(CUIDeviceBean dev, bool whole);

    CPackageFolder& m_folder;
    std::unique_ptr<CFileDownload> m_download;
};
