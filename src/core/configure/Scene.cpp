#include "configure/Scene.h"

#include "base/CVTLogThread.h"
#include "configure/DeviceCalls.h"

#include <algorithm>

namespace
{

using Scene = KAVRIX_SCENE_TEMPLATE_S;
using Scenes = KAVRIX_SCENE_TEMPLATES_S;

struct ScenePart {
    SCENE_WRITE_E code;
    KAVRIX_COMMAND_E command;
    size_t offset; ///< in stSceneCfg
    size_t size;
    const char* marker;
    const char* failure;
};

#define PART(field) offsetof(stSceneCfg, field), sizeof(stSceneCfg::field)
const ScenePart parts[] = {
    {SCENE_WRITE_CURRENT, KAVRIX_SET_CURRENT_SCENE, PART(current), "%1 SCENE_CURRENT_ID",
     "%1 KAVRIX_SetCurrentScene failed,ErrorCode:%2"},
    {SCENE_WRITE_ALL_TEMPLATES, KAVRIX_SET_ALL_SCENE_TEMPLATE, PART(allTemplates),
     "%1 KAVRIX_SetAllSceneTemplate", "%1 KAVRIX_SetAllSceneTemplate failed,ErrorCode:%2"},
    {SCENE_WRITE_AUTO_SWITCH, KAVRIX_SET_SCENE_AUTO_SWITCH, PART(autoSwitch), "%1 KAVRIX_AutoSwitch",
     "%1 KAVRIX_SetSceneSwitch failed,ErrorCode:%2"},
    {SCENE_WRITE_DEFAULT, KAVRIX_SET_DEFAULT_SCENE, PART(defaultScene), "%1 KAVRIX_SetDefaultScene",
     "%1 KAVRIX_SetDefaultScene failed,ErrorCode:%2"},
    {SCENE_WRITE_TEMPLATE, KAVRIX_SET_SPECIFIC_SCENE, PART(oneTemplate), "%1 SCENE_QUERY_INFO",
     "%1 KAVRIX_SetSpecificScene failed,ErrorCode:%2"},
};
#undef PART

bool writePart(const CUIDeviceBean& dev, const stSceneCfg& scenes, const ScenePart& part)
{
    LOG_ERROR(QString(part.marker).arg(dev.m_strIp));
    // The SDK only reads what it is given here.
    void* const record = const_cast<char*>(reinterpret_cast<const char*>(&scenes)) + part.offset;
    return checked(dev,
                   KAVRIX_SetDevConfig(dev.m_lpUserID, int32_t(dev.m_lChannelId), part.command, record,
                                       int32_t(part.size)),
                   part.failure);
}

bool readTemplates(const CUIDeviceBean& dev, Scenes& held)
{
    return checked(dev, readConfig(dev, dev.m_lChannelId, KAVRIX_GET_ALL_SCENE_TEMPLATE, held),
                   "%1 KAVRIX_GetAllSceneTemplate failed,ErrorCode:%2");
}

/// All that the schedule has no field for belongs to the picture.
void takePicture(Scene& scene, const Scene& from)
{
    takeFields(scene, from, &Scene::reserved1, &Scene::reserved2, &Scene::reserved3, &Scene::reserved4);
}

/// Leaves the device its pictures of all scenes whose type stays the same. False when it doesn't tell them.
bool keepPictures(const CUIDeviceBean& dev, Scenes& scenes)
{
    Scenes held;
    if (!readTemplates(dev, held))
        return false;
    for (size_t i = 0; i < std::size(scenes.templates); ++i) {
        if (scenes.templates[i].sceneType == held.templates[i].sceneType)
            takePicture(scenes.templates[i], held.templates[i]);
    }
    takeFields(scenes, held, &Scenes::reserved1, &Scenes::reserved2);
    return true;
}

} // namespace

bool readPictures(const CUIDeviceBean& dev, KAVRIX_SCENE_TEMPLATES_S& scenes)
{
    Scenes held;
    if (!readTemplates(dev, held))
        return false;
    for (size_t i = 0; i < std::size(scenes.templates); ++i)
        takePicture(scenes.templates[i], held.templates[i]);
    return true;
}

DeviceOperation writeScenes(RecordCopy<stSceneCfg> scenes)
{
    return DeviceOperation([scenes](CUIDeviceBean& dev) {
        bool succeeded = true;
        const int count = std::min(scenes->writeNum, qint32(std::size(scenes->writes)));
        const auto own = std::make_unique<stSceneCfg>(*scenes);
        if (std::count(scenes->writes, scenes->writes + count, SCENE_WRITE_ALL_TEMPLATES) &&
            !keepPictures(dev, own->allTemplates))
            return settle(dev, false);
        for (int i = 0; i < count; ++i) {
            const auto part = std::find_if(std::begin(parts), std::end(parts), [&](const ScenePart& known) {
                return known.code == scenes->writes[i];
            });
            if (part == std::end(parts))
                continue;
            succeeded &= writePart(dev, *own, *part);
            settle(dev, succeeded);
        }
        return succeeded;
    });
}
