#pragma once

#include <memory>

#include "objects/overlays/quads/CombinePlaneObjectListBase.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

class BottomShadowObject;

/// The round shadows under display objects at low and mid quality. The object registry registers it for `eCT_Shadow`.
/// The position of a quad is its centre on the ground, as x and z. The first 100 are drawn, and the others wait.
class BottomShadowObjectList final : public CombinePlaneObjectListBase {
public:
    static constexpr int32_t S_MAX_COUNT_PER_OBJECT = 100;

    explicit BottomShadowObjectList(eCombineType type = eCombineType::eCT_Shadow);
    ~BottomShadowObjectList() override;

    void InitObjectList() override;
    /// The first quad starts the load of the shadow texture.
    int32_t CreateNewObject(float x, float z, float sizeX, float sizeZ) override;
    void Update() override;
    void SetVisible(bool show) override;

private:
    std::unique_ptr<BottomShadowObject> m_Shadow;
    ResourceUse m_texture;
};

}  // namespace LightQz
