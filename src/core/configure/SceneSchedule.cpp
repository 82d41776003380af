#include "configure/SceneSchedule.h"

#include "device/RecordText.h"

#include <QCoreApplication>

#include <algorithm>

namespace SceneSchedule
{
namespace
{

struct Texts {
    Q_DECLARE_TR_FUNCTIONS(CAdvImageWgt)
};

void setWrites(stSceneCfg& scenes, std::initializer_list<SCENE_WRITE_E> writes)
{
    std::fill(std::begin(scenes.writes), std::end(scenes.writes), 0);
    std::copy(writes.begin(), writes.end(), scenes.writes);
    scenes.writeNum = qint32(writes.size());
}

void setType(KAVRIX_SCENE_TEMPLATE_S& scene, int type, const QString& customName = {})
{
    scene.sceneType = uint32_t(type);
    setRecordText(scene.name, type == CustomType && !customName.isEmpty() ? customName : sceneTypeName(type));
}

void applyRow(KAVRIX_SCENE_TEMPLATE_S& scene, const Row& row, Conditions conditions)
{
    scene.enabled = row.enabled;
    if (row.type)
        setType(scene, *row.type, row.customName);
    setRecordText(scene.startTime, row.start.toString(TimeFormat));
    setRecordText(scene.endTime, row.end.toString(TimeFormat));
    if (conditions.illumination) {
        scene.illuminationStart = uint32_t(row.illumination.start);
        scene.illuminationEnd = uint32_t(row.illumination.end);
    }
    if (conditions.elevation) {
        scene.elevationStart = uint32_t(row.elevation.start);
        scene.elevationEnd = uint32_t(row.elevation.end);
    }
}

} // namespace

const char* sceneTypeName(int type)
{
    static const char* const names[] = {
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Custom"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Indoor"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Common"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "License Plate"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Starlight"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Test"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "High Photographic"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Road Highlight Compensation(HLC)"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "WDR"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Standard"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Bright"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Vivid"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Park Highlight Compensation(HLC)"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Face"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Clarity"),
        QT_TRANSLATE_NOOP("CAdvImageWgt", "Person And Vehicle"),
    };
    return size_t(type) < std::size(names) ? names[type] : "";
}

Conditions conditions(const KAVRIX_IMAGE_CAP_S& capability)
{
    const int32_t* const first = capability.sceneConds;
    const int32_t* const end =
        first + std::min<size_t>(capability.sceneCondNum, std::size(capability.sceneConds));
    return {std::find(first, end, 0) != end, capability.sceneCondNum == 2};
}

Row rowOf(const KAVRIX_SCENE_TEMPLATE_S& scene, Conditions conditions)
{
    Row row;
    row.enabled = scene.enabled != 0;
    row.type = int(scene.sceneType);
    if (row.type == CustomType)
        row.customName = recordText(scene.name);
    row.start = QTime::fromString(recordText(scene.startTime), TimeFormat);
    row.end = QTime::fromString(recordText(scene.endTime), TimeFormat);
    row.illumination = {int(scene.illuminationStart), int(scene.illuminationEnd)};
    if (conditions.elevation)
        row.elevation = {int(scene.elevationStart), int(scene.elevationEnd)};
    return row;
}

std::optional<int> currentType(const stSceneCfg& scenes)
{
    const int current = scenes.current.value;
    if (current < 0 || current >= RowCount)
        return {};
    return int(scenes.allTemplates.templates[current].sceneType);
}

QString refusal(const Row& row)
{
    if (row.start >= row.end)
        return Texts::tr("Invalid time setting,The End time must be greater than the start time.");
    if (row.illumination.start > row.illumination.end)
        return Texts::tr("Invalid lighting setting,The start value must be less than the end value.");
    if (row.elevation.start > row.elevation.end)
        return Texts::tr(
            "Invalid setting for PTZ elevation,The start value must be less than the end value.");
    return {};
}

void planSingleScene(stSceneCfg& scenes, int type, bool batch)
{
    setType(scenes.oneTemplate, type);
    if (batch) {
        scenes.autoSwitch.value = 0;
        setWrites(scenes, {SCENE_WRITE_TEMPLATE, SCENE_WRITE_CURRENT, SCENE_WRITE_AUTO_SWITCH});
    } else {
        setWrites(scenes, {SCENE_WRITE_TEMPLATE});
    }
}

void planSchedule(stSceneCfg& scenes, const Rows& rows, Conditions conditions, bool batch)
{
    scenes.autoSwitch.value = scenes.autoSwitch.value != 0;
    if (!scenes.autoSwitch.value)
        setWrites(scenes, {SCENE_WRITE_AUTO_SWITCH});
    else if (batch)
        setWrites(scenes, {SCENE_WRITE_ALL_TEMPLATES, SCENE_WRITE_AUTO_SWITCH, SCENE_WRITE_DEFAULT});
    else
        setWrites(scenes, {SCENE_WRITE_ALL_TEMPLATES, SCENE_WRITE_AUTO_SWITCH});
    for (size_t i = 0; i < rows.size(); ++i)
        applyRow(scenes.allTemplates.templates[i], rows[i], conditions);
}

void planRowInUse(stSceneCfg& scenes, int row)
{
    scenes.defaultScene.value = row;
    setWrites(scenes, {SCENE_WRITE_DEFAULT});
}

} // namespace SceneSchedule
