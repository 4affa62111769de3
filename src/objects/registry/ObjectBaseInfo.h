#pragma once

#include <memory>
#include <string>
#include <vector>

#include "kernel/data/SoundGroup.h"
#include "kernel/data/WorldType.h"
#include "kernel/pool/PoolManager.h"
#include "objects/engine/ObjectTypes.h"
#include "resources/core/ResType.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class ColliderShapeParamsBase;
class LightmapInfo;
class ResInfo;
class RuvoStream;

/// Says which merged mesh a 3D scene object belongs to.
struct MergeObjectData {
    int32_t m_dataIndex = -1;
    bool m_merged = false;
    int32_t m_mergedGroup = 0;
};

/// The members of `ObjectBaseInfo` that the pool resets when it reuses a record.
struct ObjectBaseValues {
    eResType m_eResType = eResType::eModel;
    eObjectType m_eObjectType = eObjectType::eModelObject;  // It selects the factory.
    int32_t m_uResID = 0;
    std::string m_strName;
    int32_t m_uDownWeigth = 2;
    bool m_bStatic = true;
    bool m_bAutoUpdate = true;
    bool m_bAutoStart = false;
    bool m_bUseDefaultModel = false;
    bool m_bFullObject = false;  // The template contains its own clips.
    bool m_bEquiped = false;     // The model has suit parts.

    eWorldType m_worldType = eWorldType::eTrueWorld;
    eLayerDefine m_elayer = eLayerDefine::eDefault;
    eCullLayerDefine m_eCulllayer = eCullLayerDefine::eCL_Default;
    runtime::Vec3 m_vPos, m_vWorldPos;
    runtime::Vec3 m_vRotate;  // Euler angles in degrees; y is the facing.
    runtime::Vec3 m_vScale{1, 1, 1};
    runtime::Vec3 m_visibleBoundMin, m_visibleBoundMax{1, 1, 1};
    runtime::Vec3 m_physicBoundMin, m_physicBoundMax{1, 1, 1};

    // The object is drawn while it is active, visible and requested to show, and not shielded.
    bool m_bActive = true;
    bool m_bVisbile = true;
    bool m_bNeedShow = true;
    bool m_bShield = false;
    bool m_bNeedWaitAnim = false;  // The display stays hidden until its first animation plays.
    uint32_t m_uROV = 0;           // the mask of its render-visibility group
    bool m_bCanPick = false;
    bool m_bNeedCollider = false;
    std::shared_ptr<const ColliderShapeParamsBase> m_ColliderParams;

    bool m_bCastShadow = false;
    bool m_bReceShadow = false;
    bool m_bTransparent = false;
    int32_t m_uShaderID = 0;
    int32_t m_uMatId = 0;
    int32_t m_nSortingOrder = 0;
    runtime::Vec4 m_vColor{1, 1, 1, 1}, m_vColorScale{1, 1, 1, 1};
    runtime::Vec4 m_vScaledColor{1, 1, 1, 1};  // the product that reaches the materials
    float m_fAlpha = 1;
    int32_t m_nLightIndex0 = 0, m_nLightIndex1 = 0;
    std::vector<std::shared_ptr<LightmapInfo>> m_vLightMapInfos;  // Clones share the entries.

    bool m_bUseAnimTree = false;
    int32_t m_nAnimTree = 0;
    bool m_bNeedDelay = false;
    int32_t m_nDelayMin = 0, m_nDelayMax = 0;  // milliseconds

    // The creator's values. A display stores its table row, its virtual-point row and its display id here.
    runtime::Value m_UserObject, m_UserObject1;
    int32_t m_uUserData = 0, m_uUserData1 = 0;
    int32_t m_nUseID = 0;
    runtime::Value m_userData;
};

/// The record from which an engine object is created, and which the object then owns and keeps as its state. Get one
/// with `Take<ObjectBaseInfo>()`. Scene files store their placed objects as such records.
class ObjectBaseInfo final : public PoolObject, public ObjectBaseValues {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eObjectBaseInfo;
    static constexpr int32_t s_CurVersion = 1;
    /// The size of a stored record with empty strings and no light maps.
    static constexpr int32_t kMinStoredSize = 127;

    /// Unlike a reused record, a new one is transparent and has the light indexes -1.
    ObjectBaseInfo();
    void Initialize() override;

    /// Copies what describes the object, but not its colours, collider, delay, physical bounds or `m_userData`.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;
    Pooled<ObjectBaseInfo> CloneFromPool() const;

    /// Reads the stored form, and appends its light maps. Throws if the stream ends early.
    void Load(RuvoStream& stream);
    /// Writes the form that `Load` reads.
    void Save(RuvoStream& stream) const;
    void UpdateResInfo(const ResInfo& row);

    // A reused record keeps these from its previous use, so every creator that needs one of them sets it.
    int32_t m_nVersion = s_CurVersion;
    std::string m_strResName;
    bool m_bCastGray = false;
    bool m_bIsSwitchMesh = false;
    uint32_t m_XRayColor = 0xFFFFFF;
    eSoundGroup m_soundGroup = eSoundGroup::eSG_UnGroup;
    eSortingLayer m_sortingLayer = eSortingLayer::eDefault;
    std::shared_ptr<MergeObjectData> m_mergeData;
};

using ObjectBaseInfoPool = PoolOf<ObjectBaseInfo>;

}  // namespace LightQz
