#pragma once

#include <cstdint>
#include <vector>

#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/SceneQuadTreeCuller.h"

namespace LightQz {

/// Shows one of a map's scene groups at a time, by having the objects of its entities created and destroyed.
class SceneGroupProcess {
public:
    /// The collection must outlive the process. Null has no groups.
    SceneGroupProcess(SceneGroupCollection* collection, CreateSceneObject create, DestroySceneObject destroy);

    /// Releases the current group first, even if no group has the id. Of several with the id, the last one counts.
    void SwitchGroup(int32_t identity);
    void ReleaseGroup();

private:
    const SceneGroup* FindGroup(int32_t identity) const;

    SceneGroupCollection* m_collection;
    CreateSceneObject m_creator;
    DestroySceneObject m_destroier;
    std::vector<SceneEntity> m_entities;
};

}  // namespace LightQz
