#pragma once

#include <memory>
#include <vector>

#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/preview/KeyPreview.h"

namespace LightQz {

class CutScenePreview;

/// Base of the previews of a cut's items. Unlike the player's items it has no clock: each update computes the item's
/// state from the given time alone, so the times may come in any order.
class BaseItemPreview {
public:
    BaseItemPreview(CutSceneItemBaseData& item, CutSceneData& cut, CutScenePreview& preview)
        : itemData(&item), csData(&cut), commanderPreview(preview) {}
    virtual ~BaseItemPreview() = default;
    BaseItemPreview(const BaseItemPreview&) = delete;
    BaseItemPreview& operator=(const BaseItemPreview&) = delete;

    // The new records apply from the next `InitItem` on. A record of another kind of item throws ArgumentError.
    void SetItemData(CutSceneItemBaseData& data);
    void SetCutSceneData(CutSceneData& data) { csData = &data; }

    /// Creates the key previews and the item's entity.
    virtual void InitItem();
    virtual void UpDate(float /*currentTime*/) {}
    /// Destroys the entity and the key previews. `InitItem` brings them back. It must be called before deletion.
    virtual void Destroy();
    virtual void SetItemActive(bool /*isActive*/, float /*curTime*/) {}

    eCutSceneItemsType ItemType() const { return itemData->ItemType(); }
    const CutSceneItemBaseData::Keys& GetKeyByType(eCutSceneKeyType type) const { return itemData->GetKeys(type); }
    /// The node that shows the item, or null.
    runtime::Node* InnerObj() const;
    /// Null if the item has no such track.
    KeyPreview* GetKeyPreview(eCutScenePreviewKeyType type) const;
    int32_t EditID() const { return editID; }

    /// The authoring tool assigns it.
    int32_t editID = 0;

protected:
    void CreateKeyList();
    /// Also makes the node the target of all key previews.
    void SetInnerObj(runtime::Node* node);
    void MainpulateKeys(float time);
    /// Whether the player has taken over from the preview.
    bool IsSuspended() const;
    bool IsInWindow(float time) const { return time >= itemData->BeginTime() && time <= itemData->EndTime(); }

    CutSceneItemBaseData* itemData;
    CutSceneData* csData;
    CutScenePreview& commanderPreview;
    std::vector<std::unique_ptr<KeyPreview>> keyList;  // At most one of each type.
    bool isInTrueWorld = false;                        // As of the last `InitItem`.

private:
    void AddKeyPreview(eCutSceneKeyType type);

    runtime::Ref<runtime::Node> _innerObj;
};

/// An element item is not shown. Its preview only names the roles that must be updated before it.
class ElementPreview final : public BaseItemPreview {
public:
    using BaseItemPreview::BaseItemPreview;

    int32_t SrcRoleID() const { return static_cast<const ElementCutSceneData*>(itemData)->SrcRoleID(); }
    int32_t DestRoleID() const { return static_cast<const ElementCutSceneData*>(itemData)->DestRoleID(); }
};

}  // namespace LightQz
