#pragma once

#include "model/CUIDeviceBean.h"

#include <QObject>

#include <memory>

class QNetworkAccessManager;

/// Asks the maker's cloud whether there is a newer version of this program. Lives on the main thread.
class CUgdThread : public QObject
{
    Q_OBJECT

public:
    static CUgdThread* instance();
    ~CUgdThread() override;

    /// Called once at start, when the settings are loaded.
    void init();
    /// What the last check has found.
    const CUIDeviceBean& answer() const { return m_answer; }

public slots:
    /// Looks for the server that knows the versions.
    void onQueryUgdSvc();
    /// Asks that server about the program, described as a device: serial number, model, versions.
    void onCheckUpdate(CUIDeviceBean program);

signals:
    void sigQueryUgdSvcEnd(bool found);
    /// The check has ended. The record holds the new version and its download address, if there is one.
    void sigCheckUpdateRet(CUIDeviceBean answer);

private:
    CUgdThread();
    bool readServer(const QByteArray& reply);
    void readVersion(const QByteArray& reply);

    std::unique_ptr<QNetworkAccessManager> m_network;
    QString m_server; ///< empty until one is known
    CUIDeviceBean m_answer;
};
