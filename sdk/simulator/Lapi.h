#pragma once

#include <QByteArray>

struct Device;

/// The reply to a LAPI request over a login, envelope included. Called with the site locked; settings that
/// are also configuration records are read and written as such (Configuration.h).
QByteArray answerLapi(Device& device, const QByteArray& path, int method, const QByteArray& body);
