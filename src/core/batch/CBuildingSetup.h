#pragma once

#include "CChangeRun.h"
#include "model/Records.h"

#include <QHash>
#include <QThread>

#include <optional>

class CCfgCenterThread;
class ImportBackground;

/// Sets up the intercom stations of a building from a template: first their relations, then, when the
/// template names serial numbers, their addresses. One import at a time.
///
/// An import goes on through a change of the project: stations that know each other by addresses which they
/// never got would be worse off than before.
class CBuildingSetup : public QObject
{
    Q_OBJECT
public:
    /// The page hands the engine's sigFinishedResult() to the runner.
    CBuildingSetup(CBatchRunner& runner, CCfgCenterThread* engine);
    ~CBuildingSetup() override;

    /// Either sigImportFaild() or sigFinished() follows.
    void start(const QString& path, const QList<CUIDeviceBean>& stations);
    bool isRunning() const { return m_running; }
    /// Takes the engine's result of an address change.
    void takeAddressResult(const CBatchEditNetAddrBean& row);

signals:
    void sigProgress(int percent);
    /// A station has a new status that no result of the engine tells.
    void sigUpdateDevState(const CUIDeviceBean& dev);
    /// Nothing was sent. The failure is an ImportBackground::Failure.
    void sigImportFaild(int failure);
    /// Without serial numbers in the template there is no tally of addresses.
    void sigFinished(const ChangeTally& relations, const std::optional<ChangeTally>& addresses);

    // To the reader and the engine
    void sigImportFile(const QString& path);
    void sigMtnRelation(CUIDeviceBean& dev);
    void sigMdfIp(QList<CBatchEditNetAddrBean>& rows, bool byNetworkCard);

private slots:
    void slotStartConfig(QList<CUIDeviceBean>& stations, int byIp, int unmatched, int unreachable);

private:
    void onRelationResult(const CUIDeviceBean& station, int total);
    void changeAddresses();
    void end();

    CBatchRunner& m_runner;
    QThread m_importThread;
    std::unique_ptr<ImportBackground> m_pImportBackground;
    bool m_running = false;
    std::weak_ptr<DeviceBatch> m_run;
    ChangeTally m_relations;
    std::optional<ChangeTally> m_addresses;
    QList<CUIDeviceBean> m_stations;       ///< that are to get new addresses
    QHash<qint64, CUIDeviceBean> m_moving; ///< stations whose address change has no result yet
};
