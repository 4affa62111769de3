/*
 * Maps the item types and key types of a cut to concrete classes, in separate switches for stored
 * data, playback and preview. An item's record is made first, and its type then selects the
 * playback item and the preview. A key's class can also depend on its item, because cameras use
 * their own position and rotation keys. A new type needs a case in each switch where it should
 * have an effect; without one the result is null.
 */
#include "cutscenes/CutSceneFactory.h"

#include "cutscenes/data/CameraCutSceneData.h"
#include "cutscenes/data/CutSceneCameraKeys.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/items/CameraSceneItem.h"
#include "cutscenes/items/ElementItem.h"
#include "cutscenes/items/ObjectSceneItem.h"
#include "cutscenes/items/ShakeCutSceneItem.h"
#include "cutscenes/items/SoundItem.h"
#include "cutscenes/items/UIItem.h"
#include "cutscenes/keys/CameraKeyCallBacks.h"
#include "cutscenes/keys/DisplayKeyCallBacks.h"
#include "cutscenes/keys/NodeKeyCallBacks.h"
#include "cutscenes/preview/AnimKeyPreview.h"
#include "cutscenes/preview/CameraPreview.h"
#include "cutscenes/preview/EquipKeyPreview.h"
#include "cutscenes/preview/ObjectPreview.h"
#include "cutscenes/preview/UIPreview.h"

namespace LightQz {

// The record receives its owning cut by reference. The type passed here must lead to the same
// family as in CreateItem, which later chooses by the record's own ItemType.
std::unique_ptr<CutSceneItemBaseData> CutSceneFactory::CreateItemData(eCutSceneItemsType type, CutSceneData& owner) {
    using enum eCutSceneItemsType;
    switch (type) {
        case eCSI_Camera: return std::make_unique<CameraCutSceneData>(owner);
        case eCSI_Object: return std::make_unique<ObjectCutSceneData>(owner);
        case eCSI_Element: return std::make_unique<ElementCutSceneData>(owner);
        case eCSI_UI: return std::make_unique<UICutSceneData>(owner);
        case eCSI_Env: return std::make_unique<EnvCutSceneData>(owner);
        case eCSI_Sound: return std::make_unique<SoundCutSceneData>(owner);
        case eCSI_Shake: return std::make_unique<ShakeCutSceneData>(owner);
        default: LDebug::Error("未识别的类型资源 " + MemberName(type)); return nullptr;
    }
}

// Pairs a record with the item that plays it. CreateKeyCallBack later recognises cameras by the
// class chosen here, so camera records must keep giving a CameraSceneItem or a class derived from
// it.
std::shared_ptr<CutSceneItem> CutSceneFactory::CreateItem(CutScenes& timeline, CutSceneItemBaseData& data) {
    using enum eCutSceneItemsType;
    std::shared_ptr<CutSceneItem> item;
    switch (data.ItemType()) {
        case eCSI_Camera: item = std::make_shared<CameraSceneItem>(timeline, data); break;
        case eCSI_Object: item = std::make_shared<ObjectSceneItem>(timeline, data); break;
        case eCSI_Element: item = std::make_shared<ElementItem>(timeline, data); break;
        case eCSI_UI: item = std::make_shared<UIItem>(timeline, data); break;
        case eCSI_Env: item = std::make_shared<EnvCutSceneItem>(timeline, data); break;
        case eCSI_Sound: item = std::make_shared<SoundItem>(timeline, data); break;
        case eCSI_Shake: item = std::make_shared<ShakeCutSceneItem>(timeline, data); break;
        default: LDebug::Error("未识别的类型资源 " + MemberName(data.ItemType())); return nullptr;
    }
    // Init runs once the item is fully constructed and held by a shared_ptr, so every item
    // returned from here has been initialised. The default case returns earlier and never reaches
    // it.
    item->Init();
    return item;
}

std::unique_ptr<CutSceneKeyBase> CutSceneFactory::CreateKeyData(eCutSceneKeyType type,
                                                                const CutSceneItemBaseData* data) {
    using enum eCutSceneKeyType;
    // Null data is allowed and counts as not being a camera, so a position key without an item
    // becomes a plain CutScenePositionKey.
    const bool camera = data != nullptr && data->ItemType() == eCutSceneItemsType::eCSI_Camera;
    switch (type) {
        // Both branches must convert to one unique_ptr type, so one of the two key classes has to
        // derive from the other.
        case ePosition: return camera ? std::make_unique<CutSceneCamPosKey>() : std::make_unique<CutScenePositionKey>();
        case eRotation: return camera ? std::make_unique<CutSceneCamRotKey>() : std::make_unique<CutSceneRotateKey>();
        case eScale: return std::make_unique<CutSceneScaleKey>();
        case eColor: return std::make_unique<CutSceneColorKey>();
        case eAnim: return std::make_unique<CutSceneAnimKey>();
        case eEquip: return std::make_unique<CutSceneEquipKey>();
        case eCamClip: return std::make_unique<CutSceneCamAnimClipKey>();
        // Both text types share one key class, so the class alone does not tell them apart.
        case eUIText1:
        case eUIText2: return std::make_unique<CutSceneUITextKey>();
        default: LDebug::Error("CutSceneFactory.CreateKeyData Invalid Type : " + MemberName(type)); return nullptr;
    }
}

// Chooses what carries out a key during playback. The camera test uses the item's class, whereas
// CreateKeyData uses the record's type; the two agree because CreateItem builds camera items from
// camera records.
std::unique_ptr<IKeyCallBack> CutSceneFactory::CreateKeyCallBack(eCutSceneKeyType type, CutSceneItem& item) {
    using enum eCutSceneKeyType;
    // The pointer form of the cast gives null for other items, which selects the general callbacks
    // for position and rotation.
    auto* camera = dynamic_cast<CameraSceneItem*>(&item);
    switch (type) {
        case ePosition:
            return camera != nullptr ? std::make_unique<CamPosKeyCallBack>(*camera)
                                     : std::make_unique<PosKeyCallBack>(item);
        case eRotation:
            return camera != nullptr ? std::make_unique<CamRotKeyCallBack>(*camera)
                                     : std::make_unique<RotKeyCallBack>(item);
        case eScale: return std::make_unique<ScaleKeyCallBack>(item);
        case eColor: return std::make_unique<ColorKeyCallBack>(item);
        case eAnim: return std::make_unique<AnimKeyCallBack>(item);
        case eEquip: return std::make_unique<EquipKeyCallBack>(item);
        // A reference cast throws std::bad_cast if the item is not a camera, so this key type may
        // be requested only for camera items.
        case eCamClip: return std::make_unique<CamAnimClipKeyCallBack>(dynamic_cast<CameraSceneItem&>(item));
        case eUIText1:
        case eUIText2: return std::make_unique<UITextKeyCallBack>(item);
        default: LDebug::Error("CutSceneFactory.CreateKeyCallBack Invalid Type : " + MemberName(type)); return nullptr;
    }
}

std::unique_ptr<BaseItemPreview> CutSceneFactory::CreateItemPreview(CutSceneItemBaseData& data, CutSceneData& cut,
                                                                    CutScenePreview& preview) {
    using enum eCutSceneItemsType;
    switch (data.ItemType()) {
        case eCSI_Camera: return std::make_unique<CameraPreview>(data, cut, preview);
        case eCSI_Object: return std::make_unique<ObjectPreview>(data, cut, preview);
        case eCSI_Element: return std::make_unique<ElementPreview>(data, cut, preview);
        case eCSI_UI: return std::make_unique<UIPreview>(data, cut, preview);
        // Environment, sound and shake items have no preview object, so null is an ordinary result
        // here and callers must check for it.
        default: return nullptr;
    }
}

// Unlike the data and callback functions, this one makes no distinction for cameras: their
// position and rotation keys get the same preview classes as those of other items.
std::unique_ptr<KeyPreview> CutSceneFactory::CreateKeyPreview(eCutSceneKeyType type, CutSceneItemBaseData& data,
                                                              CutSceneData& cut) {
    using enum eCutSceneKeyType;
    switch (type) {
        case ePosition: return std::make_unique<PosKeyPreview>(data, cut);
        case eScale: return std::make_unique<ScaleKeyPreview>(data, cut);
        case eRotation: return std::make_unique<RotKeyPreview>(data, cut);
        case eAnim: return std::make_unique<AnimKeyPreview>(data, cut);
        case eEquip: return std::make_unique<EquipKeyPreview>(data, cut);
        // Colour, camera clip and text keys end here, so null does not mean that the key is
        // invalid.
        default: return nullptr;
    }
}

}  // namespace LightQz
