/*
 * Creates, attaches and deletes the display objects of a cut through the object registry, and
 * copies poses between nodes. Creation is asynchronous: a request goes to the registry, the caller
 * gets the object at once, and the callback reports when it has loaded. Deletion needs that same
 * callback again, so a caller must be able to rebuild an equal delegate.
 */
#include "cutscenes/CutSceneDisplays.h"

#include "kernel/core/LDebug.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

constexpr int32_t kCutSceneShaderID = 8;

}  // namespace

NodePose NodePose::Of(const runtime::Node* node) {
    if (node == nullptr) {
        return {};
    }
    const runtime::Transform& transform = node->Transform();
    return {transform.Position(), transform.Rotation(), transform.LocalScale()};
}

void NodePose::ApplyTo(runtime::Node* node) const {
    if (node != nullptr) {
        // Position and rotation are set in world space but the scale is local, so under a scaled
        // parent the visible size can differ from that of the source node.
        node->Transform().SetPosition(position);
        node->Transform().SetRotation(rotation);
        node->Transform().SetLocalScale(scale);
    }
}

bool CutSceneDisplays::HasConfig(int32_t displayID) {
    return DisplayConfigCsv::FindDisplay(displayID) != nullptr;
}

int32_t CutSceneDisplays::ModelOf(int32_t displayID) {
    const DisplayConfigCsv::Row row = DisplayConfigCsv::FindDisplay(displayID);
    return row != nullptr ? row->_uResID : 0;
}

DisplayObjectQz* CutSceneDisplays::Create(int32_t displayID, eWorldType world, bool important,
                                          OnInitedDisplayObject loaded) {
    Pooled<DisplayObjectInfo> request = Take<DisplayObjectInfo>();
    request->_ShaderID = kCutSceneShaderID;
    request->_displayID = displayID;
    request->_ImportDisplayer = important;
    request->_world = world;
    ObjectSingleton& registry = *ObjectSingleton::Inst;
    // Creation yields a handle, which is then resolved to the object; a refused request ends as
    // null here.
    return registry.GetDisplayObject(
        registry.CreateDisplayObject(std::move(request), 0, {}, std::move(loaded), {}, {}));
}

DisplayObjectQz* CutSceneDisplays::CreateRole(int32_t displayID, eWorldType world, OnInitedDisplayObject loaded) {
    // The table is checked first, so an unknown id is logged as missing data and not as a failed
    // creation.
    if (!HasConfig(displayID)) {
        LDebug::Error("形象信息没找到 " + std::to_string(displayID));
        return nullptr;
    }
    DisplayObjectQz* display = Create(displayID, world, true, std::move(loaded));
    if (display == nullptr) {
        LDebug::Error("ObjectSceneItem._ResOnLoaded m_curObj = null!  mDisplayId = " + std::to_string(displayID));
    }
    return display;
}

void CutSceneDisplays::Delete(DisplayRef& display, const OnInitedDisplayObject& loaded) {
    if (display) {
        // Unhooking comes before deletion so that a load still under way cannot call into an owner
        // that has given the object up.
        display->RemoveCreatedCallBack(loaded);
        ObjectSingleton::Inst->DeleteDisplayObject(display.Handle());
    }
    display = nullptr;
}

bool CutSceneDisplays::Attach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay, eWorldType world) {
    DisplayAttachInfo* request = DisplayAttachInfo::NewEmpty_Engine(bone, id, isDisplay, 0);
    request->world = world;
    request->bTemporary = true;
    return display.AttachByInfo(request);
}

}  // namespace LightQz
