/*
 * Loads the records of a cut's roles, element combines, UI panels, weather, sounds and camera
 * shakes, and lists the resources they need. Load first lets the base read its part, then takes
 * the record's own fields in file order; the version or a field just read decides whether some
 * later ones are present. GetResList works from the loaded fields, so it has to run after Load.
 * Roles also register with the owner's role manager, from both Load and CloneTo, and the checks of
 * role ids depend on that.
 */
#include "cutscenes/data/CutSceneItemData.h"

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/data/CutSceneLog.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/stream/RuvoStream.h"
#include "elements/ElementCombineSingleton.h"
#include "elements/records/ElementCombineResource.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

ObjectCutSceneData::ObjectCutSceneData(CutSceneData& owner)
    : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Object,
                           {eCutSceneKeyType::eAnim, eCutSceneKeyType::ePosition, eCutSceneKeyType::eRotation,
                            eCutSceneKeyType::eScale, eCutSceneKeyType::eEquip}) {}

void ObjectCutSceneData::GetResList(CutSceneResList& list, CutSceneResCount* count) const {
    const auto need = [&](int32_t id) {
        // Ids below 1 stand for "no resource", so callers can pass a failed lookup or a plain 0
        // without testing it.
        if (id >= 1) {
            AddResource(list, count, id);
        }
    };
    const int32_t model = mDisplayId >= 1 ? CutSceneDisplays::ModelOf(mDisplayId) : 0;
    // A role without a model lists nothing at all, not even its mounts and equipment.
    if (model < 1) {
        return;
    }
    need(model);

    const Keys& animKeys = GetKeys(eCutSceneKeyType::eAnim);
    const auto table = CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID);
    // Clips are listed only outside develop mode and only if the table has a row for this model.
    // An animation below 1 becomes 0, which the lambda drops.
    if (const auto clips = table != nullptr && !GlobalConfig::UseDevelop() ? table->Find(model) : nullptr) {
        for (const auto& key : animKeys) {
            const int32_t animation = static_cast<const CutSceneAnimKey&>(*key).mAnim;
            need(animation >= 1 ? clips->ResIDOf(animation) : 0);
        }
    }
    // This is a second loop because mounts are needed even when the clip lookup above found
    // nothing.
    for (const auto& key : animKeys) {
        if (const int32_t mount = static_cast<const CutSceneAnimKey&>(*key).mHouseID; mount != 0) {
            need(CutSceneDisplays::ModelOf(mount));
        }
    }

    for (const auto& key : GetKeys(eCutSceneKeyType::eEquip)) {
        for (const CutSceneEquipKeyData& entry : static_cast<const CutSceneEquipKey&>(*key).mEquipKeyDatas) {
            // The action decides what the id means: these two hold a resource id, while an
            // attached display holds a display id that must first be turned into its model. Other
            // actions add nothing.
            if (entry.mType == eCutSceneEquipType::eAttachRes || entry.mType == eCutSceneEquipType::eChangePart) {
                need(entry.mID);
            } else if (entry.mType == eCutSceneEquipType::eAttachDisplay) {
                need(CutSceneDisplays::ModelOf(entry.mID));
            }
        }
    }
}

void ObjectCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    mRoleEditId = lf.ReadInt();
    mDisplayId = lf.ReadInt();
    mDisplayName = lf.ReadString();
    // Older files do not contain this flag. Reading it anyway would shift every field after it.
    if (version >= eCutSceneVersion::eCutVer9_ClonseUse) {
        m_useClone = lf.ReadBool();
    }
    // The test comes after all reads, so the stream stands at the end of the record even when the
    // role is refused. The record keeps its data but is not registered.
    if (mRoleEditId == 0) {
        LDebug::Error("ObjectCutSceneData：：Load Error， 未设置 mCutSceneRoleId");
        return;
    }
    mCutSceneData->RoleManager().AddRole(*this);
}

void ObjectCutSceneData::CloneTo(CutSceneItemBaseData& other) const {
    // The assignment leaves the target's owner alone, so the copy is registered in the role table
    // of its own cut, not in that of the source. As in Load, a role id of 0 is not registered.
    const ObjectCutSceneData& copy = dynamic_cast<ObjectCutSceneData&>(other) = *this;
    if (mRoleEditId != 0) {
        copy.mCutSceneData->RoleManager().AddRole(copy);
    }
}

bool ObjectCutSceneData::IsMVP() const {
    return mRoleEditId != 0 && mCutSceneData->RoleManager().IsMVP(mRoleEditId);
}

void ElementCutSceneData::GetResList(CutSceneResList& list, CutSceneResCount* count) const {
    // Without the element table the item adds no resources and reports no error.
    if (const ElementCombineResource* elements = ElementCombineSingleton::Inst->GetElementResource()) {
        for (const int32_t id : elements->GetElementRefResID(mElementCombineID)) {
            AddResource(list, count, id);
        }
    }
}

void ElementCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    mElementCombineID = lf.ReadInt();
    mElementName = lf.ReadString();
    mSrcRoleID = lf.ReadInt();
    mDestRoleID = lf.ReadInt();
    // A position is in the file only for an end that has no role. The two ends are independent:
    // with source role 7 and target role 0, only the target position follows.
    if (mSrcRoleID == 0) {
        mSrcPos = lf.ReadVector3();
    }
    if (mDestRoleID == 0) {
        mDestPos = lf.ReadVector3();
    }
}

// Only fixed ends are moved, by the same test as in Load. An end tied to a role has no position of
// its own here.
void ElementCutSceneData::Modify(const CutSceneCtrlData& ctrlData) {
    if (mSrcRoleID == 0) {
        ctrlData.ModifyPos(mSrcPos);
    }
    if (mDestRoleID == 0) {
        ctrlData.ModifyPos(mDestPos);
    }
}

// Only the setters pass through this check; Load stores the ids from the file directly.
int32_t ElementCutSceneData::CheckedRole(int32_t id) const {
    if (id != 0) {
        mCutSceneData->RoleManager().CheckRoleEditID(id);
    }
    return id;
}

UICutSceneData::UICutSceneData(CutSceneData& owner)
    : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_UI,
                           {eCutSceneKeyType::ePosition, eCutSceneKeyType::eRotation, eCutSceneKeyType::eScale,
                            eCutSceneKeyType::eColor, eCutSceneKeyType::eUIText1, eCutSceneKeyType::eUIText2}) {}

void UICutSceneData::GetResList(CutSceneResList& list, CutSceneResCount* count) const {
    if (mUIResID != 0) {
        AddResource(list, count, mUIResID);
    }
}

void UICutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    mUIResID = lf.ReadInt();
    mUIName = lf.ReadString();
    if (version >= eCutSceneVersion::eCutVer4_UIUserDefID) {
        mUserDefID = lf.ReadInt();
    }
    // Both faults are only logged, after the whole record has been read. A record with resource id
    // 0 is later skipped by GetResList.
    if (mUIName.empty()) {
        LDebug::Error("UICutSceneData.Load  mUIName 为空！");
    }
    if (mUIResID == 0) {
        LDebug::Error("UICutSceneData.Load  mUIResID=0 , UIName = " + mUIName);
    }
}

void EnvCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    mWeatherType = WeatherType::IntToType(lf.ReadInt());
}

void SoundCutSceneData::GetResList(CutSceneResList& list, CutSceneResCount* count) const {
    if (_mSoundName.empty()) {
        return;
    }
    const int32_t bank = SoundSingleton::Inst->GetBankResIdByName(_mSoundName);
    // The bank is listed as relied on, so the cut waits for it before it starts. A bank that the
    // resource system does not know is left out, so the start does not depend on it.
    if (bank >= 1 && ResourceSingleton::Inst->HasResource(bank)) {
        AddResource(list, count, bank, true);
    }
}

void SoundCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    _mSoundName = lf.ReadString();
    _mSoundVolume = lf.ReadFloat();
    mb2D = lf.ReadBool();
    // The flags must be read before the fades, because they decide which fades exist. A looping 2D
    // sound has both, a 2D sound played once has only the fade-in, and a sound that is not 2D has
    // no loop flag and only the fade-out.
    if (mb2D) {
        _mbLoop = lf.ReadBool();
        _mFadeInTime = lf.ReadFloat();
    }
    if (!bForcePlayOnceIgnoreEndTime()) {
        _mFadeOutTime = lf.ReadFloat();
    }
}

void ShakeCutSceneData::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneItemBaseData::Load(lf, version);
    for (float* value : {&mShakeData._fXSpeed, &mShakeData._fYSpeed, &mShakeData._fZSpeed, &mShakeData._fXDecay,
                         &mShakeData._fYDecay, &mShakeData._fZDecay}) {
        *value = lf.ReadFloat();
    }
}

// The assignment copies the source's scale factor too, so the reset has to come after it.
void ShakeCutSceneData::CloneTo(CutSceneItemBaseData& other) const {
    (dynamic_cast<ShakeCutSceneData&>(other) = *this).mfElementUpdateScaleFactor = 1;
}

void ShakeCutSceneData::SetupdateScaleFactor(float value) {
    constexpr float kSmallest = 0.1f;
    // For example, 0.05 is raised to 0.1 with a warning, while 0.1 itself passes silently.
    if (value < kSmallest) {
        CutSceneWarning("ShakeCutSceneData.updateScaleFactor.set 最小取值 0.1f.");
        value = kSmallest;
    }
    mfElementUpdateScaleFactor = value;
}

}  // namespace LightQz
