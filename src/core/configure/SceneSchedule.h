#pragma once

#include "configure/Scene.h"

#include <QTime>

#include <array>
#include <optional>

/// The five scene templates of a channel as rows of a schedule, and the writes that each change asks for.
/// `batch` says that further devices are to follow the first.
namespace SceneSchedule
{

constexpr int RowCount = 5;
constexpr int CustomType = 0;
constexpr char TimeFormat[] = "hh:mm:ss";

/// The untranslated name that a template of this type is stored with; empty for an unknown type.
const char* sceneTypeName(int type);

struct Range {
    int start = 0;
    int end = 0;
};

struct Row {
    bool enabled = false;
    std::optional<int> type; ///< without one, type and name of the template stay as they are
    QString customName;      ///< counts for CustomType only
    QTime start;
    QTime end;
    Range illumination;
    Range elevation;
};
using Rows = std::array<Row, RowCount>;

/// What besides the time may switch scenes.
struct Conditions {
    bool illumination = false;
    bool elevation = false;
};
Conditions conditions(const KAVRIX_IMAGE_CAP_S& capability);

/// The elevation is left out where it is no condition.
Row rowOf(const KAVRIX_SCENE_TEMPLATE_S& scene, Conditions conditions);
/// The type of the template in force; nothing when the device names none of the five.
std::optional<int> currentType(const stSceneCfg& scenes);
/// Why the row can't be used, in words for the user; empty when it can. Rows may overlap.
QString refusal(const Row& row);

/// Replaces the template in force by one of this type.
void planSingleScene(stSceneCfg& scenes, int type, bool batch);
/// Follows the block's auto-switch value. The rows reach the device only when the schedule is on.
void planSchedule(stSceneCfg& scenes, const Rows& rows, Conditions conditions, bool batch);
void planRowInUse(stSceneCfg& scenes, int row);

} // namespace SceneSchedule
