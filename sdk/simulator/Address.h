#pragma once

#include <QByteArray>

// IPv4 addresses as numbers in host byte order; 0 stands for "none".

/// 0 for a text that is no dotted address.
quint32 addressNumber(const QByteArray& text);
QByteArray addressText(quint32 address);
