#pragma once

#include "model/CUIDeviceBean.h"

#include <QHash>
#include <QObject>

/// Reads a building template and finds out, for each of the chosen stations, where it stands and which
/// stations belong with it. Lives on a thread of its own.
class ImportBackground : public QObject
{
    Q_OBJECT
public:
    enum Failure { NoDevices = 0, Unreadable = 1, NoMatch = 2 };

    /// Whether a device of this type can be in a template.
    static bool isStation(qint64 type);
    /// Whether a line can move its station to another address.
    static bool hasUsableAddresses(const CUIDeviceBean& row);
    /// Writes the template without stations. False when the file is not whole.
    static bool writeTemplate(const QString& path);

    /// The stations for the next import, and all devices that are listed. Not while one runs.
    void setDevList(const QList<CUIDeviceBean>& stations, const QList<CUIDeviceBean>& listed = {});

public slots:
    /// Answers with either sigImportFaild() or sigStartConfig().
    void slotImportFile(const QString& path);

signals:
    void sigImportFaild(int failure);
    /// The stations that have a line, each with the values of that line and its related stations. They were
    /// found by their serial numbers, or by their addresses when the template names no serial number.
    /// "unmatched" counts the lines that no listed station has, chosen or not, or for which it has another
    /// line. "unreachable" counts the others whose station nobody can call, for want of a proper address.
    void sigStartConfig(QList<CUIDeviceBean>& stations, int byIp, int unmatched, int unreachable);
    void sigSetProcessValue(int percent);

private:
    using Rows = QVector<CUIDeviceBean>;

    bool readTemplate(const QString& path);
    void addRow(const CUIDeviceBean& row);
    bool hasSerialNumbers() const;
    QList<CUIDeviceBean> match(bool byIp);
    QString addressOf(const CUIDeviceBean& row) const;
    void countFailures(const QSet<const CUIDeviceBean*>& matched);
    CUIDeviceBean buildRelationDev(CUIDeviceBean dev, const CUIDeviceBean& row) const;

    QList<CUIDeviceBean> m_lstDev;
    QList<CUIDeviceBean> m_listed; ///< all stations, chosen or not
    int m_unmatched = 0;
    int m_unreachable = 0;
    QHash<QString, QString> m_keptAddresses; ///< of the stations that can't move, by serial number
    Rows m_vecDoorStation;
    Rows m_vecIndoorStation;
    Rows m_vecZoneStation;
    Rows m_vecManageStation;
};
