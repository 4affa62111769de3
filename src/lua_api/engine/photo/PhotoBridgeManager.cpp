// The Lua module through which scripts show displays and anchors on photo stages. An unknown display or anchor handle
// empties the place.

#include "lua_api/ui/IdPair.h"
#include "objects/photo/PhotoSingleton.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Texture.h"
#include "runtime/lua/Module.h"
#include "ui/core/image/UITexture.h"

namespace luaBridge {
namespace {

using runtime::Vec3;

LightQz::PhotoSingleton& Photos() {
    return runtime::Required(LightQz::PhotoSingleton::Inst);
}

/// The widget stops showing the stage's texture before that is destroyed.
void DeactiveStage(int32_t id, int32_t fatherId, int32_t componentId) {
    if (auto* widget = IdPair{fatherId, componentId}.Find<LightQz::UITexture>(Checked::Binder)) {
        widget->SetMainTexture(nullptr);
    }
    Photos().DeactiveStage(id);
}

void PlaceDisplay(int32_t stage, uint32_t handle, int32_t place) {
    Photos().SetDisplayObject(stage, runtime::Required(LightQz::ObjectSingleton::Inst).GetDisplayObject(handle), place);
}

void PlaceAnchor(int32_t stage, uint32_t handle, int32_t place) {
    Photos().SetEmptyDisplayObject(
        stage, runtime::Required(LightQz::ObjectSingleton::Inst).GetEmptyDisplayObject(handle), place);
}

const runtime::lua::Module kPhotoBridgeManager =
    runtime::lua::Module("luaBridge.manager.PhotoBridgeManager")
        .Function("ActiveStage", [](int32_t id) { Photos().ActiveStage(id); })
        .Function("DeactiveStage", &DeactiveStage)
        .Function("UseBackground", [](int32_t id, int32_t background) { Photos().UseBackground(id, background); })
        .Function("SetDirection",
                  [](int32_t id, int32_t place, float delta) { Photos().SetDirection(id, place, delta); })
        .Function("SetWorldRotation",
                  [](int32_t id, int32_t place, float x, float y, float z) {
                      Photos().SetWorldRotation(id, place, {x, y, z});
                  })
        .Function("SetStageCameraPosition",
                  [](int32_t id, Vec3 position) { Photos().SetStageCameraPosition(id, position); })
        .Function("GetStageCameraPosition", [](int32_t id) { return Photos().GetStageCameraPosition(id); })
        .Function("SetDisplayObject", &PlaceDisplay)
        .Function("SetEmptyDisplayObject", &PlaceAnchor)
        .Function("DeleteEmptyDisplayObject",
                  [](int32_t id, int32_t place) { Photos().SetEmptyDisplayObject(id, nullptr, place); })
        .Function("ResetDisplay", [](int32_t id, int32_t place) { Photos().ResetDisplay(id, place); })
        .Function("SetLayer", [](int32_t id, int32_t layer) { Photos().SetLayer(id, layer); })
        .Function("SetStagePosition", [](int32_t id, float x, float y) { Photos().SetStagePosition(id, x, y); })
        .Function("GetStageWorldType", [](int32_t id) { return Photos().GetStageWorldType(id); })
        .Function("GetTarget", [](int32_t id) { return Photos().GetTarget(id); })
        .Function("GetHeight", [](int32_t id) { return Photos().GetHeight(id); })
        .Function("GetWidth", [](int32_t id) { return Photos().GetWidth(id); })
        .Function("OnReSize", [](float width, float height) { Photos().OnReSize(width, height); });

const runtime::lua::Module kDisplayBridgePhotos =
    runtime::lua::Module("luaBridge.manager.DisplayBridgeManager").Function("SetDisplayObject", &PlaceDisplay);

}  // namespace
}  // namespace luaBridge
