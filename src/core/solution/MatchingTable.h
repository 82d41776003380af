#pragma once

#include "SolutionCase.h"
#include "model/stCaseVerInfo.h"

#include <QHash>
#include <QVector>

#include <optional>

// The file in which a solution gives each model its lowest and highest version. It is stored as the service
// delivers it: scrambled.

/// The ranges of each model, from the file's last row to its first.
using MatchingTable = QHash<QString, QVector<stCaseVerInfo>>;

/// Where the table of a case is stored. Empty when its type, name or version would lead into another folder.
QString caseCsvPath(const CUgdCaseDetailInfo& info);
/// Writes the plain text to "decryptfile.csv" beside the table and returns that path. Empty when the file
/// can't be read or is no matching table.
QString decryptCaseCsvFile(const QString& path);
/// Nothing when the file can't be read or is no matching table. Leaves no plain text behind.
std::optional<MatchingTable> loadCaseCsvFile(const QString& path);
