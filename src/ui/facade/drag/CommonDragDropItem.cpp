#include "ui/facade/drag/CommonDragDropItem.h"

#include "runtime/graphics/Camera.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/core/UISpace.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::CommonDragDropItem>();

namespace LightQz {

static const runtime::Described<CommonDragDropItem> describedCommonDragDropItem;

void CommonDragDropItem::Describe(runtime::TypeInfo<CommonDragDropItem>& type) {
    type.Name("ZUroz.UI.CommonDragDropItem")
        .Base<UIDragDropItem>()
        .Field("LuaObjID", &CommonDragDropItem::LuaObjID)
        .Field("LuaCallBackID", &CommonDragDropItem::LuaCallBackID)
        .Field("LuafailureCallbackID", &CommonDragDropItem::LuafailureCallbackID)
        .Field("cloneTemplete", &CommonDragDropItem::cloneTemplete)
        .Field("dragDelta", &CommonDragDropItem::dragDelta)
        .Field("triggerManual", &CommonDragDropItem::triggerManual)
        .Message("Trigger", &CommonDragDropItem::Trigger);
}

void CommonDragDropItem::Update() {
    if (IsHoldComplete() && mTouch != nullptr && Length(mTouch->totalDelta) > dragDelta) {
        StartDragging();
    }
}

void CommonDragDropItem::StartDragging() {
    if (!triggerManual) {
        Trigger();
    }
}

void CommonDragDropItem::Trigger() {
    if (!interactable || mTouch == nullptr || mTouch->pressed != &GetNode() || mDragging) {
        return;
    }
    if (!cloneOnDrag) {
        UIDragDropItem::StartDragging();
        return;
    }
    runtime::Node& original = cloneTemplete ? *cloneTemplete : GetNode();
    runtime::Node& copy = MakeCopy(original, UIDragDropRoot::root ? &UIDragDropRoot::root->GetNode() : nullptr);
    const runtime::Vec3 position = UISpace::PositionOf(original.Transform());
    UISpace::MoveTo(copy.Transform(), position);
    copy.SetActive(true);  // The template may be hidden. An inactive copy would never be dropped and destroyed.
    if (auto* sprite = copy.Get<UISprite>()) {
        sprite->SetAlpha(0.65f);
    }
    // The next drag step then covers the distance to the pointer, which centres the copy under it.
    if (const runtime::Camera* camera = UICamera::mainCamera()) {
        const runtime::Vec3 onScreen = camera->WorldToScreen(position);
        mTouch->pos = {onScreen.x, onScreen.y};
        // That distance includes the movement so far, which must not be applied a second time.
        mTouch->delta = {};
        if (!mTouch->dragStarted) {
            mTouch->totalDelta = {};
        }
    }
    StartDraggingCopy(*copy.GetOrAdd<CommonDragDropItem>());
}

void CommonDragDropItem::OnClone(runtime::Node& original) {
    UIDragDropItem::OnClone(original);
    if (const auto* source = original.Get<CommonDragDropItem>()) {
        cloneOnDrag = source->cloneOnDrag;
        LuaObjID = source->LuaObjID;
        LuaCallBackID = source->LuaCallBackID;
        LuafailureCallbackID = source->LuafailureCallbackID;
        OnDragCloneEndCallBack = source->OnDragCloneEndCallBack;
    }
}

void CommonDragDropItem::OnDragDropRelease(runtime::Node* surface) {
    UIDragDropItem::OnDragDropRelease(surface);
    if (OnDragCloneEndCallBack) {
        OnDragCloneEndCallBack(this, surface);
    }
}

}  // namespace LightQz
