#include "lua_api/engine/display/DisplayBridgeManager.h"

#include <array>
#include <optional>
#include <string>

#include "kernel/pool/PoolManager.h"
#include "lua_api/engine/Engine.h"
#include "lua_api/engine/elements/ElementBridgeManager.h"
#include "objects/animevent/AnimationEventLeaf.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/overlays/drops/DPItem.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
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

// The engine calls these. The callback id travels with the request.

void DisplayObjectInitedCallback(Display& display, int32_t callbackId, const Value& /*userData*/) {
    CallBackManager::CallOnInitedDisplayObject(callbackId, display.GetDisplayHandle());
}

void DisplayObjectMoveEndCallback(Vec3 position, int32_t /*useID*/, const Value& callbackId) {
    CallBackManager::CallOnMoveEnd(callbackId.As<int32_t>(), position);
}

void DisplayObjectDestroyCallback(Display& display, int32_t callbackId) {
    CallBackManager::CallOnDestroyDisplayObjectDic(callbackId, display.GetDisplayHandle());
}

// Creation and picking.

void SetPickResult(int32_t type, int32_t handleId, float x, float y, float z) {
    Bridge::Require(static_cast<uint32_t>(handleId))
        .SetPickResultObj(Value::Pack(std::make_shared<PickResultBridge>(type, handleId, Vec3{x, y, z})));
}

uint32_t CreateDisplayObject(int32_t displayID, float posX, float posY, float direction, float size, bool important,
                             bool show, int32_t okCallback, int32_t /*destoryCallback*/, int32_t moveEndCallback,
                             int32_t type, LightQz::eWorldType world, bool needWaitAnime) {
    LightQz::EngineBridge& engine = Engine();
    auto* request = LightQz::Take<LightQz::DisplayObjectInfo>();
    request->_displayID = displayID;
    request->_vPos = {posX, posY};
    request->_fDir = direction;
    request->_fSize = size;
    request->_ImportDisplayer = important;
    request->_bDefaultShow = show;
    request->_world = world;
    request->_bNeedWaitAnim = needWaitAnime;
    const uint32_t handle = engine.CreateDisplayObject(request, okCallback, moveEndCallback,
                                                       &DisplayObjectInitedCallback, {}, &DisplayObjectMoveEndCallback);
    if (Bridge::Find(handle) == nullptr) {
        runtime::Log::Error("GetDisplayObject 返回空 handler = " + std::to_string(handle));
    }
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

LightQz::UseEventData* NewEvent(int32_t eventID, int32_t onAnimEnd, float fadeTime, float endTime) {
    auto* event = LightQz::Take<LightQz::UseEventData>();
    event->nEvent = eventID;
    event->exrn = onAnimEnd;
    event->onAnimEnd = &ElementBridgeManager::ElementAEventEndCallback;
    event->fFadeTime = fadeTime;
    event->fEndTime = endTime;
    return event;
}

// These look the display up first, so that an unknown handle does not lose a pooled record.

void PassEvent(uint32_t handle, int32_t eventID, int32_t onAnimEnd, float fadeTime, int32_t /*onAnimInterrupt*/,
               float endTime) {
    Display& display = Bridge::Require(handle);
    display.PassEvent(NewEvent(eventID, onAnimEnd, fadeTime, endTime));
}

void PassEventToBone(uint32_t handle, eBoneName bone, int32_t eventID, int32_t onAnimEnd, int32_t /*onAnimInterrupt*/) {
    Display& display = Bridge::Require(handle);
    display.PassEventToBone(bone, NewEvent(eventID, onAnimEnd, -1, 0));
}

bool AttachByInfo(uint32_t handle, eBoneName bone, const std::string& resName, bool isDisplay, float scale, bool show,
                  float x, float y, float z, bool flash) {
    Display& display = Bridge::Require(handle);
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

const auto kModule = runtime::lua::Module("luaBridge.manager.DisplayBridgeManager")
                         .Function("CreateDisplayObject", &CreateDisplayObject)
                         .Function("DeleteDisplayObject", &DeleteDisplayObject)
                         .Function("isNullObj", [](uint32_t handle) { return Bridge::Find(handle) == nullptr; })
                         .Function("IsInited", kOrError<&Display::IsInited>)
                         .Function("GetDisplayHandle", kIfKnown<&Display::GetDisplayHandle>)
                         .Function("IsShow", kIfKnown<&Display::IsShow>)
                         .Function("SetShow", kIfKnown<&Display::SetShow>)
                         .Function("SetLayer", &SetLayer)

                         .Function("SetPos", kIfKnown<&Display::SetPos>)
                         .Function("SetPosXYZ", kIfKnown<&Display::SetPosXYZ>)
                         .Function("GetPosValue", &GetPosValue)
                         .Function("GetPosValueRef", &GetPosValueRef)
                         .Function("SetHeightOffset", kIfKnown<&Display::SetHeightOffset>)
                         .Function("SetSize", kIfKnown<&Display::SetSize>)
                         .Function("SetDirection", kIfKnown<&Display::SetDirection>)
                         .Function("GetDirection", kIfKnown<&Display::GetDirection>)
                         .Function("SetDirectionXYZ", kIfKnown<&Display::SetEuler>)
                         .Function("GetDirectionXYZ", kIfKnown<&Display::GetDirectionXYZ>)
                         .Function("SetEuler", kIfKnown<&Display::SetEuler>)
                         .Function("RotateTo", &RotateTo)
                         .Function("RotateByDir", &RotateByDir)
                         .Function("StopRotate", kIfKnown<&Display::StopRotate>)
                         .Function("StopMove", kIfKnown<&Display::StopMove>)
                         .Function("SetMoveSpeed", kOrError<&Display::SetMoveSpeed>)
                         .Function("IsInPathing", kIfKnown<&Display::IsInPathing>)
                         .Function("GetHeadNameHeight", &GetHeadNameHeight)

                         .Function("PlayAnim", &PlayAnim)
                         .Function("SetRootAnimClip", kIfKnown<&Display::SetRootAnimClip>)
                         .Function("SetAnimationRate", kIfKnown<&Display::SetAnimationRate>)
                         .Function("GetAnimationRate", &GetAnimationRate)
                         .Function("SetAnimationPercent", kIfKnown<&Display::SetAnimPercentByAnimId>)
                         .Function("GetAnimationProcess", kOrError<&Display::GetAnimationProcess>)
                         .Function("GetAnimLifeTime", kOrError<&Display::GetAnimLifeTime>)
                         .Function("SetUseAnimationEventTree", &SetUseAnimationEventTree)
                         .Function("GetCurAniEventLeaf", &GetCurAniEventLeaf)
                         .Function("PassEvent", &PassEvent)
                         .Function("PassEventToBone", &PassEventToBone)
                         .Function("ReSetEvent", kIfKnown<&Display::ReSetEvent>)

                         .Function("AttachByInfo", &AttachByInfo)
                         .Function("DetachObject", &DetachObject)
                         .Function("SetAttachVisible", kIfKnown<&Display::SetAttachVisible>)
                         .Function("AddRefObject", &AddRefObject)
                         .Function("RemoveRefObject", &RemoveRefObject)
                         .Function("ChangeEquipment", &ChangeEquipment)
                         .Function("RemoveEquipment", kIfKnown<&Display::RemoveEquipment>)

                         .Function("ChangeDisplayMaterial", &ChangeDisplayMaterial)
                         .Function("ChangeDisplayMaterialNoBone", &ChangeDisplayMaterialNoBone)
                         .Function("SetMaterialProperty", &SetMaterialProperty)
                         .Function("SetColor", kIfKnown<&Display::SetColor>)
                         .Function("SetVecColor", kIfKnown<&Display::SetVecColor>)
                         .Function("SetAttachObjectColor", kIfKnown<&Display::SetAttachObjectColor>)
                         .Function("SetAttachDisplayColor", [](uint32_t, float, float, float) {})  // It has no effect.
                         .Function("ForceSetAlpha", kIfKnown<&Display::ForceSetAlpha>)
                         .Function("SetCastOutline", &SetCastOutline)
                         .Function("SetCastShadow", kIfKnown<&Display::SetCastShadow>)
                         .Function("DisableShadow", kOrError<&Display::DisableShadow>)
                         .Function("SetPhotoShadowHeight", kOrError<&Display::SetPhotoShadowHeight>)

                         .Function("SetPickWeight", kIfKnown<&Display::SetPickWeight>)
                         .Function("GetPickResult", &Bridge::GetPickResult)
                         .Function("SetPickResult", &SetPickResult)

                         .Function("DisplayObjectInitedCallback", &DisplayObjectInitedCallback)
                         .Function("DisplayObjectMoveEndCallback",
                                   [](Vec3 position, int32_t useID, int32_t callbackId) {
                                       DisplayObjectMoveEndCallback(position, useID, callbackId);
                                   })
                         .Function("DisplayObjectDestroyCallback", &DisplayObjectDestroyCallback);

}  // namespace
}  // namespace display_bridge

}  // namespace luaBridge
