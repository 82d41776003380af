/*
 * Finds, unscrambles and parses the table that lists version ranges for each model.
 * loadCaseCsvFile() has decryptCaseCsvFile() write a plain copy beside the table, reads that copy
 * back as GBK text, deletes it and passes the text to parseTable().
 */
#include "MatchingTable.h"

#include "base/CFileDownload.h"
#include "base/CVTLogThread.h"
#include "base/Common.h"
#include "base/LocalText.h"

#include <QFile>
#include <QFileInfo>

#include <algorithm>

namespace
{

enum Cell { ModelCell = 1, LowestCell = 3, HighestCell = 4, CellCount = 5 };

const QByteArray ScrambledMark = QByteArrayLiteral("KXMT");
constexpr qint64 LargestTable = 16 << 20;

/// Behind the mark, each byte has a mask that follows from its position.
QByteArray unscrambled(QByteArray bytes)
{
    // The cast keeps the low 8 bits, so the masks run 0x5A, 0x61, 0x68 and at position 24 wrap
    // from 0x102 to 0x02. XOR undoes itself, so the same step would scramble plain text.
    for (int position = 0; position < bytes.size(); ++position)
        bytes[position] = char(bytes.at(position) ^ (0x5A + 7 * position));
    return bytes;
}

MatchingTable parseTable(const QString& text)
{
    // The first line is dropped unread as the heading.
    const QStringList lines = text.section('\n', 1).split('\n', Qt::SkipEmptyParts);
    LOG_INFO(
        QStringLiteral("loadCaseCsvFile::Reading solution csv file start, line size[%1]").arg(lines.size()));
    MatchingTable table;
    int rows = 0;
    for (int line = 0; line < lines.size(); ++line) {
        const QStringList cells = lines[line].split(',');
        // Of "a,M,b,V1,V2", the cells M, V1 and V2 are used. A shorter row is skipped and the rest
        // still counts, so a file without a usable row gives an empty table, not a failure.
        if (cells.size() < CellCount || cells[ModelCell].isEmpty()) {
            LOG_INFO(QStringLiteral("loadCaseCsvFile read csv file is invalid.lineCnt is %1, lineSizeis %2")
                         .arg(line)
                         .arg(cells.size()));
            continue;
        }
        stCaseVerInfo range;
        range.m_strMinCaseVer = cells[LowestCell];
        range.m_strMaxCaseVer = cells[HighestCell];
        table[cells[ModelCell]].append(range);
        ++rows;
    }
    // The file's last row counts first.
    for (auto& ranges : table)
        std::reverse(ranges.begin(), ranges.end());
    LOG_INFO(QStringLiteral("loadCaseCsvFile::Reading solution csv file end, m_oSolutionCaseMap size [%1]")
                 .arg(rows));
    return table;
}

} // namespace

QString caseCsvPath(const CUgdCaseDetailInfo& info)
{
    const QString folder = getConfigValue("UpgradeOnlinePath").toString();
    if (folder.isEmpty() || !isSafePathPart(info.type) || !isSafePathPart(info.name) ||
        !isSafePathPart(info.version))
        return {};
    return folder + '/' + info.title() + '/' + info.version + ".csv";
}

QString decryptCaseCsvFile(const QString& path)
{
    QFile stored(path);
    // The size is checked before anything is loaded. Reading the mark also moves the file position
    // past it, so readAll() starts at mask position 0.
    if (!path.isEmpty() && stored.open(QIODevice::ReadOnly) && stored.size() <= LargestTable &&
        stored.read(ScrambledMark.size()) == ScrambledMark) {
        const QByteArray text = unscrambled(stored.readAll());
        QFile plain(QFileInfo(path).absolutePath() + "/decryptfile.csv");
        // flush() brings out write errors that buffering would hide. A partly written copy is
        // removed below.
        if (plain.open(QIODevice::WriteOnly) && plain.write(text) == text.size() && plain.flush())
            return plain.fileName();
        plain.remove();
    }
    LOG_ERROR("Decrypt read open file failed!");
    return {};
}

std::optional<MatchingTable> loadCaseCsvFile(const QString& path)
{
    QFile plain(decryptCaseCsvFile(path));
    // Text mode takes the "\r" away, which would otherwise become a part of the highest version.
    if (plain.fileName().isEmpty() || !plain.open(QIODevice::ReadOnly | QIODevice::Text))
        return {};
    const QString text = fromGbk(plain.readAll());
    plain.remove();
    return parseTable(text);
}
