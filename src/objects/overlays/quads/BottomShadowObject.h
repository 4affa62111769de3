#pragma once

#include <span>

#include "data/render/ScreenCombineQuad.h"
#include "objects/overlays/OverlayNode.h"
#include "objects/overlays/quads/CombinePlaneInfo.h"

namespace LightQz {

/// Unit squares in the horizontal plane, each with its index as its height. It has only the position array.
class BottomShadowQuad final : public ScreenCombineQuad {
public:
    explicit BottomShadowQuad(int32_t count) : ScreenCombineQuad(count, "BottomShadow") {}

protected:
    void InitQuad() override;
};

/// The node that draws all ground shadows, at the height of the ground. It draws nothing until it has its texture and
/// the scene has loaded.
class BottomShadowObject {
public:
    static constexpr int32_t kMaxCount = 100;
    static constexpr float S_BOTTON_SHADOW_BOUND_SIZE = 225;

    void SetText(runtime::Texture* texture);
    /// While the object is hidden, the shadows stay as they were last drawn.
    void SetVisible(bool visible) { m_visible = visible; }
    /// Draws the slots, which are at most `kMaxCount`.
    void Update(std::span<CombinePlaneInfo* const> slots);

private:
    void Fresh();
    void UploadPositions();

    OverlayNode m_node{"BottomShadowObject"};
    runtime::Ref<runtime::Texture> m_texture;
    ScreenCombineQuad* m_geometry = nullptr;  // `m_node` owns it.
    bool m_visible = true;
};

}  // namespace LightQz
