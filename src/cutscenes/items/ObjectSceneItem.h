#pragma once

#include <optional>

#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/items/CutSceneItem.h"
#include "cutscenes/items/DynBindOriginInfo.h"
#include "objects/registry/DisplayRef.h"

namespace LightQz {

/// Puts one role on stage. Its display object is created from the display table; for the main player's role it is the
/// player's own display object or a copy of it. The keys move a placeholder until the display object has loaded.
class ObjectSceneItem final : public CutSceneItem {
public:
    using CutSceneItem::CutSceneItem;

    void Init() override;
    bool UpdateItem(float time) override;
    /// Deletes the display object, or restores the main player's.
    void Destroy() override;

    runtime::Node* ItemSceneNode() const override;
    DisplayObjectQz* displayObj() const override { return mDisplayObject.Get(); }
    int32_t RoleEditID() const { return Data().RoleEditID(); }

private:
    void Start(float time) override;
    const ObjectCutSceneData& Data() const { return static_cast<const ObjectCutSceneData&>(ItemData()); }
    bool BorrowsMVP() const { return Data().IsMVP() && !Data().IsUseClone(); }

    void DynamicBindMVP();
    void CopyMVP();
    void CreatePlaceholder();
    /// The created-callback of all three kinds of display object.
    void OnDisplayLoaded(DisplayObjectQz& display, int32_t useID, const runtime::Value& userData);
    void OnCopyLoaded(DisplayObjectQz& copy);
    void OnResLoaded(DisplayObjectQz& display);

    DisplayRef mDisplayObject;
    DisplayRef mCopiedMVP;
    runtime::Ref<runtime::Node> mPlaceholder;
    std::optional<DynBindOriginInfo> mDynBindOriginInfo;
};

}  // namespace LightQz
