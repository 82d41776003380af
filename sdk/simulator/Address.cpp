/*
 * Converts IPv4 addresses between dotted text and numbers in host byte order, swapping from and to
 * network order.
 */
#include "Address.h"

#include <arpa/inet.h>

quint32 addressNumber(const QByteArray& text)
{
    in_addr address;
    return inet_pton(AF_INET, text.constData(), &address) == 1 ? ntohl(address.s_addr) : 0;
}

QByteArray addressText(quint32 address)
{
    char text[INET_ADDRSTRLEN];
    const in_addr number{htonl(address)};
    return inet_ntop(AF_INET, &number, text, sizeof text);
}
