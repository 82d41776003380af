#include "AddressText.h"

#include "Common.h"

#include <QStringList>

QString plainAddress(const QString& text)
{
    QStringList parts = text.trimmed().split('.');
    for (QString& part : parts) {
        bool isNumber = false;
        const int number = part.toInt(&isNumber);
        if (!isNumber)
            return text;
        part = QString::number(number);
    }
    return parts.join('.');
}

bool isMask(const QString& text)
{
    const quint32 mask = ipQStrToUint(text);
    return text == uintToIpStr(mask) && mask != 0 && (~mask & (~mask + 1)) == 0;
}

bool isHostAddress(const QString& address, const QString& mask)
{
    const quint32 hostBits = ~ipQStrToUint(mask);
    const quint32 host = ipQStrToUint(address) & hostBits;
    // A network of one or two addresses gives all of them to devices.
    return hostBits <= 1 || (host != 0 && host != hostBits);
}

bool isUsableAddress(const QString& address, const QString& mask, const QString& gateway)
{
    return isValidIPv4(address) && isMask(mask) && isHostAddress(address, mask) && isValidIPv4(gateway);
}
