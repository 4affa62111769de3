#include "lua_api/engine/display/DisplayBridgeManager.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "kernel/pool/PoolManager.h"
#include "lua_api/engine/Engine.h"
#include "lua_api/engine/elements/ElementBridgeManager.h"
#include "objects/animevent/AnimationEventLeaf.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/overlays/drops/DPItem.h"
#include "objects/registry/DisplayRef.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/lua/Module.h"
#include "scene/world3d/blocks/InteractiveData.h"
#include "script/callbacks/CallBackManager.h"
#include "script/debug/BridgeDebuger.h"

namespace luaBridge {

using LightQz::DisplayObjectQz;

DisplayObjectQz* DisplayBridgeManager::Find(uint32_t handle) {
    return Engine().GetDisplayObject(handle);
}

DisplayObjectQz& DisplayBridgeManager::Require(uint32_t handle) {
    DisplayObjectQz* display = Find(handle);
    if (display == nullptr) {
        throw runtime::NullReferenceError("No display has the handle " + std::to_string(handle) + ".");
    }
    return *display;
}

std::shared_ptr<PickResultBridge> DisplayBridgeManager::GetPickResult(float x, float y, float z) {
    const runtime::Value picked = Engine().RayCastPick({x, y, z}, LightQz::eWorldType::eTrueWorld);
    if (const auto* record = picked.If<std::shared_ptr<PickResultBridge>>()) {
        return *record;
    }
    if (const auto* item = dynamic_cast<LightQz::InteractiveItem*>(picked.AsObject())) {
        const auto record = std::make_shared<PickResultBridge>(PickResultBridge::INTERACTIVEITEM,
                                                               item->m_pickResult._EngineHandle, item->m_charPosition);
        record->animationID = item->m_animationID;
        record->index = item->m_index;
        return record;
    }
    if (const auto* item = dynamic_cast<const LightQz::DPItem*>(picked.AsObject())) {
        return std::make_shared<PickResultBridge>(PickResultBridge::DP_ITEM, item->ID(), item->Position());
    }
    return nullptr;
}

namespace display_bridge {
namespace {

using LightQz::eBoneName;
using LightQz::ObjectSingleton;
using runtime::Value;
using runtime::Vec3;
using Bridge = DisplayBridgeManager;
using Display = DisplayObjectQz;

/// Turns an operation of the display into a function that takes the handle first.
template <auto Method, class = decltype(Method)>
struct ByHandle;
template <auto Method, class Result, class... Arguments>
struct ByHandle<Method, Result (Display::*)(Arguments...)> {
    static Result IfKnown(uint32_t handle, Arguments... arguments) {
        Display* display = Bridge::Find(handle);
        return display != nullptr ? (display->*Method)(arguments...) : Result();
    }
    static Result OrError(uint32_t handle, Arguments... arguments) {
        return (Bridge::Require(handle).*Method)(arguments...);
    }
};
template <auto Method, class Result, class... Arguments>
struct ByHandle<Method, Result (Display::*)(Arguments...) const> : ByHandle<Method, Result (Display::*)(Arguments...)> {
};

/// For an unknown handle, the function does nothing and returns false or zero.
template <auto Method>
constexpr auto kIfKnown = &ByHandle<Method>::IfKnown;
/// For an unknown handle, the function raises a Lua error.
template <auto Method>
constexpr auto kOrError = &ByHandle<Method>::OrError;

void DisplayObjectInitedCallback(Display& display, CallbackId callbackId, const Value& /*userData*/) {
    CallBackManager::CallOnInitedDisplayObject(callbackId, display.GetDisplayHandle());
}

void DisplayObjectMoveEndCallback(Vec3 position, int32_t /*useID*/, CallbackId callbackId) {
    CallBackManager::CallOnMoveEnd(callbackId, position);
}

void DisplayObjectDestroyCallback(Display& display, CallbackId callbackId) {
    CallBackManager::CallOnDestroyDisplayObjectDic(callbackId, display.GetDisplayHandle());
}

// Creation and picking.

/// The displays that scripts have created, by handle.
std::vector<LightQz::DisplayRef>& CreatedDisplays() {
    static std::vector<LightQz::DisplayRef> displays(ObjectSingleton::kDisplaySlots);
    return displays;
}

void SetPickResult(int32_t type, int32_t handleId, float x, float y, float z) {
    Bridge::Require(static_cast<uint32_t>(handleId))
        .SetPickResultObj(Value::Pack(std::make_shared<PickResultBridge>(type, handleId, Vec3{x, y, z})));
}

uint32_t CreateDisplayObject(int32_t displayID, float posX, float posY, float direction, float size, bool important,
                             bool show, CallbackId okCallback, int32_t /*destoryCallback*/, CallbackId moveEndCallback,
                             int32_t type, LightQz::eWorldType world, bool needWaitAnime) {
    LightQz::EngineBridge& engine = Engine();
    LightQz::Pooled<LightQz::DisplayObjectInfo> request = LightQz::Take<LightQz::DisplayObjectInfo>();
    request->_displayID = displayID;
    request->_vPos = {posX, posY};
    request->_fDir = direction;
    request->_fSize = size;
    request->_ImportDisplayer = important;
    request->_bDefaultShow = show;
    request->_world = world;
    request->_bNeedWaitAnim = needWaitAnime;
    const auto onInited = [okCallback](Display& display, int32_t, const Value& userData) {
        DisplayObjectInitedCallback(display, okCallback, userData);
    };
    const auto onMoveEnd = [moveEndCallback](Vec3 position, int32_t useID, const Value&) {
        DisplayObjectMoveEndCallback(position, useID, moveEndCallback);
    };
    const uint32_t handle = engine.CreateDisplayObject(std::move(request), 0, {}, onInited, {}, onMoveEnd);
    if (Bridge::Find(handle) == nullptr) {
        runtime::Log::Error("GetDisplayObject 返回空 handler = " + std::to_string(handle));
    }
    CreatedDisplays().at(handle) = LightQz::DisplayRef(handle);
    SetPickResult(type, static_cast<int32_t>(handle), 0, 0, 0);
    return handle;
}

void DeleteDisplayObject(uint32_t handle) {
    Engine().DeleteDisplayObject(handle);
}

// Placement.

void GetPosValueRef(uint32_t handle, Vec3& position) {
    if (const Display* display = Bridge::Find(handle)) {
        display->GetPosValue(position);
    }
}

Vec3 GetPosValue(uint32_t handle, float x, float y, float z) {
    Vec3 position{x, y, z};
    GetPosValueRef(handle, position);
    return position;
}

void RotateTo(uint32_t handle, float x, float y, float z, float time) {
    kIfKnown<&Display::RotateTo>(handle, {x, y, z}, time);
}

void RotateByDir(uint32_t handle, float x, float y, float z, float time) {
    kIfKnown<&Display::RotateByDir>(handle, {x, y, z}, time);
}

float GetHeadNameHeight(uint32_t handle) {
    const Display* display = Bridge::Find(handle);
    return display != nullptr ? display->GetHeadNameHeight() : 2;
}

// Animation.

void PlayAnim(uint32_t handle, int32_t animID, float fadeTime, bool force) {
    kIfKnown<&Display::PlayAnim>(handle, animID, fadeTime, force, 0);
}

float GetAnimationRate(uint32_t handle) {
    const Display* display = Bridge::Find(handle);
    return display != nullptr ? display->GetAnimationRate() : 1;
}

void SetUseAnimationEventTree(uint32_t handle, bool use, int32_t treeID) {
    if (Display* display = Bridge::Find(handle)) {
        display->SetUseAnimationEventTree(use, treeID);
    } else {
        BridgeDebuger::LogError("DisplayObjectQz 为空,handleID：" + std::to_string(handle));
    }
}

int32_t GetCurAniEventLeaf(uint32_t handle) {
    const LightQz::AnimationEventLeaf* leaf = Bridge::Require(handle).GetCurAniEventLeaf();
    return leaf != nullptr ? leaf->m_nNodeID : 0;
}

LightQz::Pooled<LightQz::UseEventData> NewEvent(int32_t eventID, CallbackId onAnimEnd, float fadeTime, float endTime) {
    LightQz::Pooled<LightQz::UseEventData> event = LightQz::Take<LightQz::UseEventData>();
    event->nEvent = eventID;
    event->exrn = onAnimEnd;
    event->onAnimEnd = &ElementBridgeManager::ElementAEventEndCallback;
    event->fFadeTime = fadeTime;
    event->fEndTime = endTime;
    return event;
}

void PassEvent(uint32_t handle, int32_t eventID, CallbackId onAnimEnd, float fadeTime, int32_t /*onAnimInterrupt*/,
               float endTime) {
    Bridge::Require(handle).PassEvent(NewEvent(eventID, onAnimEnd, fadeTime, endTime));
}

void PassEventToBone(uint32_t handle, eBoneName bone, int32_t eventID, CallbackId onAnimEnd,
                     int32_t /*onAnimInterrupt*/) {
    Bridge::Require(handle).PassEventToBone(bone, NewEvent(eventID, onAnimEnd, -1, 0));
}

bool AttachByInfo(uint32_t handle, eBoneName bone, const std::string& resName, bool isDisplay, float scale, bool show,
                  float x, float y, float z, bool flash) {
    Display& display = Bridge::Require(handle);  // It comes first, so that an unknown handle does not lose a request.
    LightQz::DisplayAttachInfo* request = LightQz::DisplayAttachInfo::NewEmpty(bone, resName, isDisplay, 0, 0);
    request->fScale = scale;
    request->bDefaultShow = show;
    request->vpos = {x, y, z};
    request->bNeedFlash = flash;
    return display.AttachByInfo(request);
}

// Attachments and appearance.

bool DetachObject(uint32_t handle, eBoneName bone, const std::string& resName) {
    return Bridge::Require(handle).DetachObject(bone, resName, false);
}

void AddRefObject(uint32_t handle, uint32_t addHandle, eBoneName bone, bool flash) {
    Bridge::Require(handle).AddRefObject(Bridge::Require(addHandle), bone, flash);
}

// A script may release a display that it has deleted already, which has left the list by itself.
void RemoveRefObject(uint32_t handle, uint32_t addHandle) {
    Display& display = Bridge::Require(handle);
    if (Display* other = Bridge::Find(addHandle)) {
        display.RemoveRefObject(*other);
    }
}

// The scripts pass nil to remove a part.
bool ChangeEquipment(uint32_t handle, const std::optional<std::string>& suitName, eBoneName part, bool flash) {
    return Bridge::Require(handle).ChangeEquipment(suitName.value_or(""), part, flash);
}

void ChangeDisplayMaterial(uint32_t handle, eBoneName part, const std::string& resName) {
    kIfKnown<&Display::ChangeDisplayMaterial>(handle, resName, part);
}

void ChangeDisplayMaterialNoBone(uint32_t handle, const std::string& resName) {
    ChangeDisplayMaterial(handle, eBoneName::ePart_end, resName);
}

void SetMaterialProperty(uint32_t handle, std::optional<std::string_view> nodeName, std::string_view property, float x,
                         float y, float z, float w) {
    Bridge::Require(handle).SetMaterialProperty(nodeName, property, {x, y, z, w});
}

runtime::Color ToColor(const std::optional<std::vector<float>>& channels) {
    if (!channels || channels->size() < 4) {
        throw runtime::ArgumentError("A colour needs four numbers.");
    }
    return {(*channels)[0], (*channels)[1], (*channels)[2], (*channels)[3]};
}

void SetCastOutline(uint32_t handle, bool outline, const std::optional<std::vector<float>>& color1,
                    const std::optional<std::vector<float>>& color2, float size) {
    if (Display* display = Bridge::Find(handle)) {
        display->SetCastOutline(outline, ToColor(color1), ToColor(color2), size);
    }
}

// The body keeps the layer until it is instantiated, where an invalid one would fail far from the script.
void SetLayer(uint32_t handle, int32_t layer) {
    if (layer < 0 || layer > 31) {
        throw runtime::ArgumentError("A layer must be between 0 and 31.");
    }
    kIfKnown<&Display::SetLayer>(handle, static_cast<LightQz::eCullLayerDefine>(layer));
}

// Positions are in metres, angles in degrees and times in seconds. Bones and suit parts are numbers of `eBoneName`,
// layers of `eCullLayerDefine`, and `resName` is a name of the table `featureinfo`.
const auto kModule = runtime::lua::Module("luaBridge.manager.DisplayBridgeManager")
                         // `okCallback` receives the handle each time a body is ready, and `moveEndCallback` the
                         // position where a walk has ended. `destoryCallback` is never called. `type` is what a pick of
                         // the display reports. The limit of shown figures never hides an important display. `world` is
                         // a number of `eWorldType`, such as 0 for the game's world.
                         .Function("CreateDisplayObject", &CreateDisplayObject)
                         .Function("DeleteDisplayObject", &DeleteDisplayObject)
                         .Function("isNullObj", [](uint32_t handle) { return Bridge::Find(handle) == nullptr; })
                         .Function("IsInited", kOrError<&Display::IsInited>)
                         .Function("GetDisplayHandle", kIfKnown<&Display::GetDisplayHandle>)
                         .Function("IsShow", kIfKnown<&Display::IsShow>)
                         .Function("SetShow", kIfKnown<&Display::SetShow>)
                         .Function("SetLayer", &SetLayer)

                         // (handle, x, z): a position on the ground.
                         .Function("SetPos", kIfKnown<&Display::SetPos>)
                         // (handle, x, y, z): the display then ignores the height of the ground.
                         .Function("SetPosXYZ", kIfKnown<&Display::SetPosXYZ>)
                         // Returns the given position if the handle is unknown. For a rider or another attached
                         // display, the result is its offset from the bone.
                         .Function("GetPosValue", &GetPosValue)
                         .Function("GetPosValueRef", &GetPosValueRef)
                         // (handle, offset): the offset is added to the height of the ground.
                         .Function("SetHeightOffset", kIfKnown<&Display::SetHeightOffset>)
                         // (handle, size): the scale, 1 for the size of the model.
                         .Function("SetSize", kIfKnown<&Display::SetSize>)
                         // (handle, angle)
                         .Function("SetDirection", kIfKnown<&Display::SetDirection>)
                         // Returns the direction of the figure's right side, which is the angle above plus 90.
                         .Function("GetDirection", kIfKnown<&Display::GetDirection>)
                         // (handle, x, y, z): Euler angles, as for `SetEuler`.
                         .Function("SetDirectionXYZ", kIfKnown<&Display::SetEuler>)
                         // Returns the unit vector to the figure's right.
                         .Function("GetDirectionXYZ", kIfKnown<&Display::GetDirectionXYZ>)
                         // (handle, x, y, z): Euler angles.
                         .Function("SetEuler", kIfKnown<&Display::SetEuler>)
                         // Turns towards a position within the time.
                         .Function("RotateTo", &RotateTo)
                         // Turns to a direction, given as a vector, within the time.
                         .Function("RotateByDir", &RotateByDir)
                         .Function("StopRotate", kIfKnown<&Display::StopRotate>)
                         .Function("StopMove", kIfKnown<&Display::StopMove>)
                         // (handle, speed): in metres per second, for the walk in progress.
                         .Function("SetMoveSpeed", kOrError<&Display::SetMoveSpeed>)
                         // Whether the display is walking.
                         .Function("IsInPathing", kIfKnown<&Display::IsInPathing>)
                         // The height of the name above the ground.
                         .Function("GetHeadNameHeight", &GetHeadNameHeight)

                         // `fadeTime` is in seconds. Without `force`, an animation that plays already does not start
                         // again.
                         .Function("PlayAnim", &PlayAnim)
                         // (handle, eventID): the animations of this event replace those of the standing figure.
                         .Function("SetRootAnimClip", kIfKnown<&Display::SetRootAnimClip>)
                         // (handle, rate): the speed of all animations, 1 for normal.
                         .Function("SetAnimationRate", kIfKnown<&Display::SetAnimationRate>)
                         .Function("GetAnimationRate", &GetAnimationRate)
                         // (handle, animID, fraction): shows the pose at this part of the animation, from 0 to 1.
                         .Function("SetAnimationPercent", kIfKnown<&Display::SetAnimPercentByAnimId>)
                         // Returns how much of the current event has passed, from 0 to 1, or 2 for an event that does
                         // not end.
                         .Function("GetAnimationProcess", kOrError<&Display::GetAnimationProcess>)
                         // (handle, animID): returns the length of the animation in seconds, at least 0.1.
                         .Function("GetAnimLifeTime", kOrError<&Display::GetAnimLifeTime>)
                         // `treeID` is the event tree that answers `PassEvent`.
                         .Function("SetUseAnimationEventTree", &SetUseAnimationEventTree)
                         // Returns the number of the event tree's current node, or 0.
                         .Function("GetCurAniEventLeaf", &GetCurAniEventLeaf)
                         // `onAnimEnd` is called when the event has ended. `fadeTime` has no effect, because the data
                         // of the events decides, and `onAnimInterrupt` is never called. With an `endTime` other than
                         // 0, an event that nothing follows keeps its last pose. Without any notice, the event is
                         // refused while one of a higher level plays, and in the first fifth of a skill. Skills have
                         // the level 2, and the data of the events gives the others. `ReSetEvent` makes way for any.
                         .Function("PassEvent", &PassEvent)
                         // Does the same for the display that hangs on the bone.
                         .Function("PassEventToBone", &PassEventToBone)
                         // (handle, fadeTime): ends the event, so that the figure stands again. The time has no effect.
                         .Function("ReSetEvent", kIfKnown<&Display::ReSetEvent>)

                         // Hangs a model or an effect on the bone, at the offset x, y, z. `isDisplay` must be false,
                         // because no display id is passed. `show` has no effect; use `SetAttachVisible`. `flash` makes
                         // it light up for a moment.
                         .Function("AttachByInfo", &AttachByInfo)
                         .Function("DetachObject", &DetachObject)
                         // (handle, bone, resName, visible)
                         .Function("SetAttachVisible", kIfKnown<&Display::SetAttachVisible>)
                         // Hangs the display `addHandle` on the bone, such as a rider on a saddle. Deleting `handle`
                         // deletes it too.
                         .Function("AddRefObject", &AddRefObject)
                         .Function("RemoveRefObject", &RemoveRefObject)
                         // `suitName` is the model with the part, or nil to take the part off. Returns false for a
                         // removal, and for a change that has to wait until the body is ready.
                         .Function("ChangeEquipment", &ChangeEquipment)
                         // (handle, part)
                         .Function("RemoveEquipment", kIfKnown<&Display::RemoveEquipment>)

                         // Gives the body the material that this part of the named suit has.
                         .Function("ChangeDisplayMaterial", &ChangeDisplayMaterial)
                         .Function("ChangeDisplayMaterialNoBone", &ChangeDisplayMaterialNoBone)
                         // `nodeName` is the node of the model whose material changes, or nil for the root.
                         .Function("SetMaterialProperty", &SetMaterialProperty)
                         // (handle, color): 0xRRGGBB.
                         .Function("SetColor", kIfKnown<&Display::SetColor>)
                         // (handle, r, g, b): from 0 to 1.
                         .Function("SetVecColor", kIfKnown<&Display::SetVecColor>)
                         // (handle, bone, resName, r, g, b): from 0 to 1.
                         .Function("SetAttachObjectColor", kIfKnown<&Display::SetAttachObjectColor>)
                         .Function("SetAttachDisplayColor", [](uint32_t, float, float, float) {})  // It has no effect.
                         // (handle, alpha): from 0 to 1.
                         .Function("ForceSetAlpha", kIfKnown<&Display::ForceSetAlpha>)
                         // Each colour is an array {r, g, b, a} with values from 0 to 1.
                         .Function("SetCastOutline", &SetCastOutline)
                         // (handle, cast)
                         .Function("SetCastShadow", kIfKnown<&Display::SetCastShadow>)
                         .Function("DisableShadow", kOrError<&Display::DisableShadow>)
                         // (handle, height): of the plane that receives the shadow.
                         .Function("SetPhotoShadowHeight", kOrError<&Display::SetPhotoShadowHeight>)

                         // (handle, weight): where several things are under the finger, a pick reports the one with the
                         // highest weight.
                         .Function("SetPickWeight", kIfKnown<&Display::SetPickWeight>)
                         // Takes a screen position and returns what is there, with the fields of PickResultBridge.h, or
                         // nil.
                         .Function("GetPickResult", &Bridge::GetPickResult)
                         // Changes what a pick of the display `handleId` reports.
                         .Function("SetPickResult", &SetPickResult)

                         // The client calls these three itself.
                         .Function("DisplayObjectInitedCallback", &DisplayObjectInitedCallback)
                         .Function("DisplayObjectMoveEndCallback", &DisplayObjectMoveEndCallback)
                         .Function("DisplayObjectDestroyCallback", &DisplayObjectDestroyCallback);

}  // namespace
}  // namespace display_bridge

void DisplayBridgeManager::DeleteAll() {
    LightQz::ObjectSingleton& registry = runtime::Required(LightQz::ObjectSingleton::Inst);
    for (const LightQz::DisplayRef& display : display_bridge::CreatedDisplays()) {
        registry.DeleteDisplayObject(display.Handle());
    }
    for (uint32_t handle = 1; handle < LightQz::ObjectSingleton::kEmptyDisplaySlots; ++handle) {
        registry.DeleteEmptyDisplayObject(handle);
    }
}

}  // namespace luaBridge
