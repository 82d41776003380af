#pragma once

#include <QByteArray>
#include <QJsonObject>

// A device's configuration file: its settings with the model and a check sum. A key enciphers it.

QByteArray writeConfigFile(const QByteArray& model, const QJsonObject& settings, const QByteArray& key);

/// False for a damaged file, another model's, and a wrong or missing key.
bool readConfigFile(const QByteArray& file, const QByteArray& model, const QByteArray& key,
                    QJsonObject& settings);
