#pragma once

#include <optional>
#include <vector>

#include "components/collision/ECCollider.h"
#include "objects/registry/PickResult.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

/// An invisible box on the map that a touch can pick, such as a seat, with the pose of a character that uses it. A pick
/// reports the item itself. It is a runtime object so that the last pick reads as none once the map is unloaded.
class InteractiveItem final : public runtime::Object {
public:
    void Fields(RecordArchive& field);
    bool IsHit(runtime::Vec3 origin, runtime::Vec3 direction) const;

    int32_t m_index = 0;  // Its position in the block.
    int32_t m_animationID = 0;
    runtime::Vec3 m_charPosition;
    runtime::Quat m_charRotation;
    runtime::Vec3 m_colliderPosition, m_colliderScale;
    runtime::Quat m_colliderRotation;
    PickResult m_pickResult;
    std::optional<StaticECBoxCollider> m_collider;  // `InteractiveManager` builds it.

private:
    bool IsAsset() const override { return false; }
    void OnDestroyed() override { m_pickResult._oCustom = {}; }
};

/// The block "InteractiveData". It owns its items.
class InteractiveData final : public VersionedSceneBlock {
public:
    InteractiveData();
    ~InteractiveData() override { DestroyItems(); }
    void Destroy() override;

    /// The first item that the ray hits, or null.
    InteractiveItem* Pick(const runtime::Ray& ray) const;

    std::vector<runtime::Ref<InteractiveItem>> m_items;

private:
    void Fields(RecordArchive& field) override;
    void DestroyItems();
};

}  // namespace LightQz
