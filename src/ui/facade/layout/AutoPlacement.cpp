/*
 * Rewrites positions and scales in every frame, so that movement or scaling of the ancestors does
 * not last. The first two components look up the UI root's node once, in Wake, and later compare
 * their parent with it to decide how to act. The third needs no root and just copies a position
 * from one node to another.
 */
#include "ui/facade/layout/AutoPlacement.h"

#include <cmath>

#include "runtime/scene/Node.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/UIShowFacade.h"

namespace luaBridge {

using namespace runtime;

static const Described<AutoUpdatePosition> describedAutoUpdatePosition;
static const Described<AutoUpdateScale> describedAutoUpdateScale;
static const Described<UIBindPosition> describedUIBindPosition;

namespace {

Node* FindUIRootNode() {
    const Ref<LightQz::UIRoot>& root = UIShowFacade::inst()->uirootComponent;
    return root ? &root->GetNode() : nullptr;
}

}  // namespace

void AutoUpdatePosition::Wake() {
    uiRoot = FindUIRootNode();
    // Recorded here too, because `isFixedPos` is a described field and can be set without
    // SetIsFixedPos.
    lastPos = LightQz::UISpace::PositionOf(Transform());
}

void AutoUpdatePosition::SetIsFixedPos(bool value) {
    isFixedPos = value;
    lastPos = LightQz::UISpace::PositionOf(Transform());
}

void AutoUpdatePosition::Update() {
    if (isWorld && target && GetNode().Parent() == uiRoot.Get()) {
        Transform().SetPosition(target->Position());
    } else if (!isWorld && isFixedPos) {
        // `lastPos` was read through UISpace, so it is written back through UISpace and not with
        // SetPosition as above.
        LightQz::UISpace::MoveTo(Transform(), lastPos);
    }
}

void AutoUpdatePosition::Describe(TypeInfo<AutoUpdatePosition>& type) {
    type.Name("ZUroz.UI.AutoUpdatePosition")
        .Base<StreamDataBehaviour>()
        .Field("isWorld", &AutoUpdatePosition::isWorld)
        .Field("isFixedPos", &AutoUpdatePosition::isFixedPos)
        .Field("target", &AutoUpdatePosition::target);
}

void AutoUpdateScale::Wake() {
    uiRoot = FindUIRootNode();
    if (uiRoot) {
        rootScale = uiRoot->Transform().Scale();
    }
}

void AutoUpdateScale::LateUpdate() {
    Vec3 inherited{1, 1, 1};
    if (const Node* parent = GetNode().Parent(); isWorld && parent != nullptr && parent != uiRoot.Get()) {
        // The ratio of the x scales stands for all axes. A parent at 0.004 under a root at 0.002
        // gives 2, so the node gets half of `fixScale`. Without a root, only the direct parent's
        // local scale counts.
        inherited =
            uiRoot ? inherited * (parent->Transform().Scale().x / rootScale.x) : parent->Transform().LocalScale();
    }
    // Under a parent scaled to almost zero the node keeps its last scale, since the division would
    // give huge or infinite values.
    if (std::abs(inherited.x) >= 0.000001f) {
        Transform().SetLocalScale({fixScale.x / inherited.x, fixScale.y / inherited.y, fixScale.z / inherited.z});
    }
}

void AutoUpdateScale::Describe(TypeInfo<AutoUpdateScale>& type) {
    type.Name("ZUroz.UI.AutoUpdateScale")
        .Base<StreamDataBehaviour>()
        .Field("isWorld", &AutoUpdateScale::isWorld)
        .Field("fixScale", &AutoUpdateScale::fixScale);
}

void UIBindPosition::Update() {
    // Only the position is copied, so `bindGO` keeps its own rotation and scale.
    if (bindGO && target) {
        bindGO->Transform().SetPosition(target->Transform().Position());
    }
}

void UIBindPosition::Describe(TypeInfo<UIBindPosition>& type) {
    type.Name("ZUroz.UI.UIBindPosition")
        .Base<Behaviour>()
        .Field("bindGO", &UIBindPosition::bindGO)
        .Field("target", &UIBindPosition::target);
}

}  // namespace luaBridge
