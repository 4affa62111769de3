/*
 * Resets, copies and stores the records that describe engine objects. Load and Save walk the same
 * members in the same order, so a change to one needs the matching change in the other, or
 * everything after that point is read from the wrong place. Copying is a separate, explicit list:
 * a new member reaches clones only if it is added in CloneTo.
 */
#include "objects/registry/ObjectBaseInfo.h"

#include "data/light/LightmapInfo.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/CloneTarget.h"
#include "resources/core/ResInfo.h"

namespace LightQz {

ObjectBaseInfo::ObjectBaseInfo() : PoolObject(kPoolType) {
    m_bTransparent = true;
    m_nLightIndex0 = m_nLightIndex1 = -1;
}

void ObjectBaseInfo::Initialize() {
    // Assigning a fresh base part also empties the light maps. Load relies on that, because it
    // appends to the list.
    static_cast<ObjectBaseValues&>(*this) = {};
}

void ObjectBaseInfo::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    if (other == nullptr) {
        return;
    }
    PoolObject::CloneTo(other, bShallowCopy);
    ObjectBaseInfo& copy = CloneTarget<ObjectBaseInfo>(other);
    // Expands to one assignment per member pointer. The shallow flag plays no part here: shared
    // pointers such as the merge data are shared with the copy in either case.
    const auto copyMembers = [&](auto... members) { ((copy.*members = this->*members), ...); };
    using Info = ObjectBaseInfo;
    copyMembers(&Info::m_eResType, &Info::m_eObjectType, &Info::m_uResID, &Info::m_strName, &Info::m_strResName,
                &Info::m_uDownWeigth, &Info::m_bStatic, &Info::m_bAutoUpdate, &Info::m_bAutoStart, &Info::m_bEquiped,
                &Info::m_mergeData, &Info::m_bUseAnimTree, &Info::m_nAnimTree);
    copyMembers(&Info::m_worldType, &Info::m_elayer, &Info::m_eCulllayer, &Info::m_vPos, &Info::m_vWorldPos,
                &Info::m_vRotate, &Info::m_vScale, &Info::m_visibleBoundMin, &Info::m_visibleBoundMax);
    copyMembers(&Info::m_bActive, &Info::m_bVisbile, &Info::m_bNeedShow, &Info::m_bShield, &Info::m_uROV,
                &Info::m_bCanPick);
    copyMembers(&Info::m_bCastShadow, &Info::m_bReceShadow, &Info::m_bTransparent, &Info::m_uShaderID, &Info::m_uMatId,
                &Info::m_nSortingOrder, &Info::m_sortingLayer, &Info::m_fAlpha, &Info::m_nLightIndex0,
                &Info::m_nLightIndex1, &Info::m_vLightMapInfos);
    copyMembers(&Info::m_UserObject, &Info::m_UserObject1, &Info::m_uUserData, &Info::m_uUserData1, &Info::m_nUseID);
}

Pooled<ObjectBaseInfo> ObjectBaseInfo::CloneFromPool() const {
    Pooled<ObjectBaseInfo> copy = Take<ObjectBaseInfo>();
    // Members that CloneTo leaves out keep what the taken record holds.
    CloneTo(copy.get(), false);
    return copy;
}

void ObjectBaseInfo::Load(RuvoStream& stream) {
    // The version does not select a layout. It is kept so that Save writes the same number back.
    m_nVersion = stream.ReadInt();
    // The scale comes before the rotation here, unlike in the declaration.
    for (runtime::Vec3* vector : {&m_vPos, &m_vScale, &m_vRotate, &m_visibleBoundMin, &m_visibleBoundMax}) {
        *vector = stream.ReadVector3();
    }
    m_bCanPick = stream.ReadBool();
    // The shader id takes a single byte, although the member is an int32_t.
    m_uShaderID = stream.ReadOneByte();
    m_bAutoStart = stream.ReadBool();
    m_bCastShadow = stream.ReadBool();
    m_bVisbile = stream.ReadBool();
    m_uResID = stream.ReadInt();
    m_strResName = stream.ReadString();
    m_uUserData = stream.ReadInt();
    m_uUserData1 = stream.ReadInt();
    m_strName = stream.ReadString();
    m_eResType = ResType::IntToResType(stream.ReadInt());
    m_eObjectType = ObjectType::IntToObjectType(stream.ReadInt());
    m_elayer = LayerDefine::IntToType(stream.ReadInt());
    m_eCulllayer = CullLayerDefine::IntToType(stream.ReadInt());
    m_worldType = WorldType::IntToType(stream.ReadInt());
    m_bNeedShow = stream.ReadBool();
    m_bNeedDelay = stream.ReadBool();
    for (int32_t* number : {&m_nDelayMin, &m_nDelayMax, &m_nLightIndex0, &m_nLightIndex1}) {
        *number = stream.ReadInt();
    }
    for (int32_t remaining = stream.ReadInt(); remaining > 0; --remaining) {
        // The check precedes the allocation, so a count that is too large is caught at the first
        // entry that does not fit. A count of zero or less reads no entries.
        stream.CheckRest(LightmapInfo::Length());
        m_vLightMapInfos.emplace_back(std::make_shared<LightmapInfo>())->Read(stream);
    }
}

void ObjectBaseInfo::Save(RuvoStream& stream) const {
    stream.WriteInt(m_nVersion);
    for (const runtime::Vec3& vector : {m_vPos, m_vScale, m_vRotate, m_visibleBoundMin, m_visibleBoundMax}) {
        stream.WriteVector3(vector);
    }
    stream.WriteBool(m_bCanPick);
    stream.WriteOneByteByInt(m_uShaderID);
    stream.WriteBool(m_bAutoStart);
    stream.WriteBool(m_bCastShadow);
    stream.WriteBool(m_bVisbile);
    stream.WriteInt(m_uResID);
    stream.WriteString(m_strResName);
    stream.WriteInt(m_uUserData);
    stream.WriteInt(m_uUserData1);
    stream.WriteString(m_strName);
    stream.WriteInt(static_cast<int32_t>(m_eResType));
    stream.WriteInt(static_cast<int32_t>(m_eObjectType));
    stream.WriteInt(static_cast<int32_t>(m_elayer));
    stream.WriteInt(static_cast<int32_t>(m_eCulllayer));
    stream.WriteInt(static_cast<int32_t>(m_worldType));
    stream.WriteBool(m_bNeedShow);
    stream.WriteBool(m_bNeedDelay);
    for (const int32_t number : {m_nDelayMin, m_nDelayMax, m_nLightIndex0, m_nLightIndex1}) {
        stream.WriteInt(number);
    }
    // The count has to precede the entries, because Load uses it to know how many follow.
    stream.WriteInt(static_cast<int32_t>(m_vLightMapInfos.size()));
    for (const auto& lightMap : m_vLightMapInfos) {
        lightMap->Save(stream);
    }
}

void ObjectBaseInfo::UpdateResInfo(const ResInfo& row) {
    m_strResName = row.m_OrgName;
    m_uResID = row.m_ResID;
}

}  // namespace LightQz
