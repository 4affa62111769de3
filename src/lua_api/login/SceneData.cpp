/*
 * Moves thirteen render settings between the runtime's current settings and the fields of a
 * template. `SerilizeData` fills the fields while a template is made, and `ApplyData` writes them
 * back when the scene is loaded. A further setting needs an entry in the description and in both
 * methods, or it is lost on the way.
 */
#include "lua_api/login/SceneData.h"

namespace OriginLoad {

static const runtime::Described<SceneData> describedSceneData;

void SceneData::Describe(runtime::TypeInfo<SceneData>& type) {
    type.Name("OriginLoad.SceneData")
        .Base<runtime::Behaviour>()
        .Field("_skybox", &SceneData::_skybox)
        .Field("_cubeMap", &SceneData::_cubeMap)
        .Field("_fog", &SceneData::_fog)
        .Field("_ambientColor", &SceneData::_ambientColor)
        .Field("_ambientEquatorColor", &SceneData::_ambientEquatorColor)
        .Field("_ambientGroundColor", &SceneData::_ambientGroundColor)
        .Field("_ambientIntensity", &SceneData::_ambientIntensity)
        .Field("_fogColor", &SceneData::_fogColor)
        .Field("_fogDensity", &SceneData::_fogDensity)
        .Field("_fogEndDistance", &SceneData::_fogEndDistance)
        .Field("_fogStartDistance", &SceneData::_fogStartDistance)
        .Field("_fogMode", &SceneData::_fogMode)
        .Field("_ambientMode", &SceneData::_ambientMode);
}

// Every field is written, even one still at its initial value: an `_ambientIntensity` of 0 sets
// the intensity to 0. The earlier settings are not kept, so nothing here can restore them.
void SceneData::ApplyData() const {
    runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    settings.skyBox = _skybox;
    settings.reflection = _cubeMap;
    settings.fog = _fog;
    settings.ambientLight = _ambientColor;
    settings.ambientEquator = _ambientEquatorColor;
    settings.ambientGround = _ambientGroundColor;
    settings.ambientIntensity = _ambientIntensity;
    settings.fogColor = _fogColor;
    settings.fogDensity = _fogDensity;
    settings.fogEnd = _fogEndDistance;
    settings.fogStart = _fogStartDistance;
    settings.fogMode = _fogMode;
    settings.ambientMode = _ambientMode;
}

// The exact reverse of `ApplyData`, so calling that next with the fields unchanged leaves the
// settings as they were.
void SceneData::SerilizeData() {
    const runtime::RenderSettings& settings = runtime::RenderSettings::Current();
    _skybox = settings.skyBox;
    _cubeMap = settings.reflection;
    _fog = settings.fog;
    _ambientColor = settings.ambientLight;
    _ambientEquatorColor = settings.ambientEquator;
    _ambientGroundColor = settings.ambientGround;
    _ambientIntensity = settings.ambientIntensity;
    _fogColor = settings.fogColor;
    _fogDensity = settings.fogDensity;
    _fogEndDistance = settings.fogEnd;
    _fogStartDistance = settings.fogStart;
    _fogMode = settings.fogMode;
    _ambientMode = settings.ambientMode;
}

}  // namespace OriginLoad
