#pragma once

#include <memory>
#include <vector>

#include "objects/overlays/quads/CombinePlaneObjectListBase.h"
#include "objects/overlays/quads/UICombineObject.h"

namespace LightQz {

/// Any number of image quads on the screen, cut from one source material, for `eCT_ImageTrans` or `eCT_ImageUnTrans`.
/// Meshes are added as they are needed. Spare ones are hidden, and destroyed once 500 frames have not needed them.
class UICombineObjectList final : public CombinePlaneObjectListBase {
public:
    static constexpr int32_t S_MAX_COUNT_PER_OBJECT = 80, S_MAX_COUNT_PER_UNTRANS_OBJECT = 120;
    static constexpr int32_t S_MAX_COUNT_DESTROY_OBJECT = 500;  // frames

    explicit UICombineObjectList(eCombineType type);

    /// Nothing is drawn until the list has its source material.
    void SetTexture(runtime::Material* source);
    void Update() override;
    /// The next `Update` shows the meshes that are in use again.
    void SetVisible(bool show) override;

private:
    std::vector<std::unique_ptr<UICombineObject>> vList;
    runtime::Ref<runtime::Material> m_texture;
    float mPreFrame = 0;         // the frame count at the last pruning
    std::size_t mMaxObject = 0;  // the most meshes that a frame has needed since then
};

}  // namespace LightQz
