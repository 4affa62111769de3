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

// `id` is the number of a stage in the table of photo stages, and `place` that of one of its places.
const runtime::lua::Module kPhotoBridgeManager =
    runtime::lua::Module("luaBridge.manager.PhotoBridgeManager")
        .Function("ActiveStage", [](int32_t id) { Photos().ActiveStage(id); })
        // The widget is the `UITexture` that shows the stage.
        .Function("DeactiveStage", &DeactiveStage)
        // -1 shows none.
        .Function("UseBackground", [](int32_t id, int32_t background) { Photos().UseBackground(id, background); })
        // Turns what stands on the place by `delta` radians.
        .Function("SetDirection",
                  [](int32_t id, int32_t place, float delta) { Photos().SetDirection(id, place, delta); })
        // Euler angles in degrees, in place of those of the table.
        .Function("SetWorldRotation",
                  [](int32_t id, int32_t place, float x, float y, float z) {
                      Photos().SetWorldRotation(id, place, {x, y, z});
                  })
        .Function("SetStageCameraPosition",
                  [](int32_t id, Vec3 position) { Photos().SetStageCameraPosition(id, position); })
        .Function("GetStageCameraPosition", [](int32_t id) { return Photos().GetStageCameraPosition(id); })
        // Puts a display on the place, or empties it for the handle 0.
        .Function("SetDisplayObject", &PlaceDisplay)
        .Function("SetEmptyDisplayObject", &PlaceAnchor)
        .Function("DeleteEmptyDisplayObject",
                  [](int32_t id, int32_t place) { Photos().SetEmptyDisplayObject(id, nullptr, place); })
        // Restores the position and the rotation of the table.
        .Function("ResetDisplay", [](int32_t id, int32_t place) { Photos().ResetDisplay(id, place); })
        // These two apply only to stages that draw to the screen.
        .Function("SetLayer", [](int32_t id, int32_t layer) { Photos().SetLayer(id, layer); })
        .Function("SetStagePosition", [](int32_t id, float x, float y) { Photos().SetStagePosition(id, x, y); })
        // The `world` with which displays for this stage are created. 33 means that the stage is not active.
        .Function("GetStageWorldType", [](int32_t id) { return Photos().GetStageWorldType(id); })
        // The texture of the stage, or nil. A `UITexture` shows it.
        .Function("GetTarget", [](int32_t id) { return Photos().GetTarget(id); })
        // In pixels.
        .Function("GetHeight", [](int32_t id) { return Photos().GetHeight(id); })
        .Function("GetWidth", [](int32_t id) { return Photos().GetWidth(id); })
        .Function("OnReSize", [](float width, float height) { Photos().OnReSize(width, height); });

const runtime::lua::Module kDisplayBridgePhotos =
    runtime::lua::Module("luaBridge.manager.DisplayBridgeManager").Function("SetDisplayObject", &PlaceDisplay);

}  // namespace
}  // namespace luaBridge
