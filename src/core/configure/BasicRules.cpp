#include "configure/BasicRules.h"

#include "device/RecordText.h"
#include "model/Codes.h"

#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSet>
#include <QStringList>

#include <iterator>

bool isValidHostAddress(const QString& address)
{
    const QStringList parts = address.split('.');
    return !address.isEmpty() && address != QLatin1String("0.0.0.0") && parts.first().toInt() <= 223 &&
           !address.startsWith(QLatin1String("127")) && parts.value(3).toInt() != 255;
}

QList<int> editableCards(const KAVRIX_NETWORK_CARDS_S& record)
{
    const auto most = uint32_t(std::size(record.cards));
    QList<int> positions;
    for (uint32_t i = 0; i < qMin(record.cardNum, most); ++i) {
        const KAVRIX_NETWORK_CARD_S& card = record.cards[i];
        if (card.cardSelector == record.cardSelector && card.cardId >= 1 && card.cardId <= most)
            positions.append(int(card.cardId) - 1);
    }
    return positions;
}

bool isReservedHttpPort(qint64 devType, uint port)
{
    static const QSet<uint> ofRecorders = {23,   82,   161,   162,  6060, 7070, 7100,
                                           3702, 1900, 60000, 7788, 3705, 3707, 20000};
    static const QSet<uint> ofCameras = {23,   81,    82,    85,   1902,  2048,  2049,  3702, 5060,
                                         7001, 20000, 54321, 7788, 33020, 40909, 59381, 53737};
    if (isRecorder(devType))
        return (port >= 20000 && port <= 20256 && port % 2 == 0) || ofRecorders.contains(port);
    return (port >= 10000 && port <= 30000) || (port >= 50505 && port <= 50605) || ofCameras.contains(port);
}

NtpAddress judgeNtpAddress(const QString& text)
{
    // Four numbers with any sign between them are meant as an address.
    static const QRegularExpression fourNumbers(R"(\A\s*([+-]?\d+)(\D\s*[+-]?\d+){3}\z)");
    static const QRegularExpression address(
        R"(\A((25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)\.){3}(25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)\z)");
    static const QRegularExpression domain(
        R"(\A((https|http|ftp|rstp|mms)?://)?(([0-9a-z_!~*'().&=+$%-]+: )?[0-9a-z_!~*'().&=+$%-]+@)?)"
        R"((([0-9a-z_!~*'()-]+.)*([0-9a-z][0-9a-z-]{0,61})?[0-9a-z].[a-z]{2,6}))"
        R"(((/?)|(/[0-9a-z_!~*'().;?:@&=+$,%#-]+)+/?)\z)");

    const QRegularExpressionMatch numbers = fourNumbers.match(text);
    if (numbers.hasMatch()) {
        const int first = numbers.captured(1).toInt();
        if (first < 1 || first > 223 || first == 127)
            return NtpAddress::BadFirstField;
        return address.match(text).hasMatch() ? NtpAddress::Ip : NtpAddress::BadIp;
    }
    const bool fits = text.toUtf8().size() < int(sizeof KAVRIX_NTP_CFG_S::domainName);
    return fits && domain.match(text).hasMatch() ? NtpAddress::Domain : NtpAddress::BadDomain;
}

int ntpIntervalIndex(int seconds)
{
    if (seconds < 30)
        return -1;
    int index = 0;
    while (index + 1 < int(std::size(NtpIntervals)) && NtpIntervals[index] < seconds)
        ++index;
    return index;
}

KAVRIX_SNMP_INFO_S snmpSwitchedOff(KAVRIX_SNMP_INFO_S record)
{
    const auto eightDigits = [] {
        return QString::number(QRandomGenerator::system()->bounded(100000000)).rightJustified(8, '0');
    };
    record.enabled = 0;
    setRecordText(record.authenticationPassword, eightDigits());
    setRecordText(record.encryptionPassword, eightDigits());
    return record;
}

bool isSnmpPlaceholder(const QString& password)
{
    return password == QLatin1String("60417385");
}
