/*
 * Gives the previews of a cut's items their common life cycle: key previews are built from the
 * item's tracks, pointed at one node and run for a given time. The list must exist before the node
 * is set, because the node is handed to the key previews present at that moment. Destroying an
 * item empties the list and drops the node, and a later initialisation builds the list again from
 * the current record.
 */
#include "cutscenes/preview/BaseItemPreview.h"

#include "cutscenes/CutSceneFactory.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void BaseItemPreview::SetItemData(CutSceneItemBaseData& data) {
    // Subclasses cast the record to their own type without a check, so a mismatch must be stopped
    // before the pointer changes.
    if (data.ItemType() != ItemType()) {
        throw runtime::ArgumentError("A preview of " + MemberName(ItemType()) + " cannot show " +
                                     MemberName(data.ItemType()) + "!");
    }
    itemData = &data;
}

void BaseItemPreview::InitItem() {
    isInTrueWorld = csData->IsTrueWold();
    itemData->SetReSortRequest(false);
    itemData->SetAnalyseRequestFalse();
    CreateKeyList();
}

void BaseItemPreview::Destroy() {
    for (const auto& key : keyList) {
        key->DestroyData();
    }
    keyList.clear();
    _innerObj = nullptr;
}

runtime::Node* BaseItemPreview::InnerObj() const {
    return _innerObj.Get();
}

KeyPreview* BaseItemPreview::GetKeyPreview(eCutScenePreviewKeyType type) const {
    for (const auto& key : keyList) {
        if (key->PreviewKeyType() == type) {
            return key.get();
        }
    }
    return nullptr;
}

void BaseItemPreview::CreateKeyList() {
    for (const eCutSceneKeyType type : itemData->KeyTypeList()) {
        // A camera clip is shown through the position and rotation previews. If the item has those
        // tracks too, `AddKeyPreview` drops the second preview of a type.
        if (type == eCutSceneKeyType::eCamClip) {
            AddKeyPreview(eCutSceneKeyType::ePosition);
            AddKeyPreview(eCutSceneKeyType::eRotation);
        } else {
            AddKeyPreview(type);
        }
    }
}

void BaseItemPreview::AddKeyPreview(eCutSceneKeyType type) {
    std::unique_ptr<KeyPreview> key = CutSceneFactory::CreateKeyPreview(type, *itemData, *csData);
    if (key != nullptr && GetKeyPreview(key->PreviewKeyType()) == nullptr) {
        key->SetRoleManager(&commanderPreview.RoleManager());
        keyList.push_back(std::move(key));
    }
}

void BaseItemPreview::SetInnerObj(runtime::Node* node) {
    _innerObj = node;
    for (const auto& key : keyList) {
        key->SetInnerObject(node);
    }
}

void BaseItemPreview::MainpulateKeys(float time) {
    for (const auto& key : keyList) {
        key->MainpulateKey(time);
    }
}

bool BaseItemPreview::IsSuspended() const {
    return commanderPreview.mbActive || commanderPreview.mbPause;
}

}  // namespace LightQz
