#pragma once

#include <cstdint>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Material;
class Mesh;
class Node;
class SkinnedRenderer;
}  // namespace runtime

namespace LightQz {

/// Takes ghost copies of a body's skinned meshes at intervals, and draws them where they were taken while they fade.
/// Ghosts have no scene nodes, and retired ones are reused. `AfterImageFeature` owns it.
class AfterImageCollection {
public:
    /// Sets the body's node. The ghosts of an earlier body are destroyed.
    void Initialization(runtime::Node* core);
    /// Takes, fades and draws ghosts while `m_enable` is set.
    void Update();
    /// Takes a ghost of the skinned renderers in the body's active subtree.
    void Active();
    /// Retires all ghosts.
    void Clear();
    /// Destroys all ghosts with their meshes and materials.
    void Destroy();
    /// Copies the settings, except for the alpha of the colour.
    void CloneTo(AfterImageCollection& other) const;

    bool m_enable = false;
    runtime::Color m_mixedColor{0.7f, 0.7f, 0.7f, 1};  // Its alpha is that of a new ghost.
    float m_duration = 1;                              // the seconds that a ghost lives
    float m_interval = 0.2f;                           // the seconds between two ghosts

private:
    /// One baked mesh of a ghost.
    struct AfterImageData {
        runtime::Ref<runtime::Mesh> mesh;
        runtime::Ref<runtime::Material> material;
        runtime::Mat4 matrix;
    };
    struct AfterImageObject {
        std::vector<AfterImageData> data;
        std::size_t used = 0;    // the entries of `data` that were baked last
        runtime::Color color;    // with the current alpha
        runtime::Vec3 position;  // of the body when the ghost was taken
        double startTime = 0;    // in real time
        float duration = 0;
        int32_t layer = 0;
    };

    AfterImageObject TakeRetiredOrNew();
    static void Bake(const runtime::SkinnedRenderer& renderer, AfterImageData& data);
    /// Returns false when the ghost's life is over.
    bool FadeAndDraw(AfterImageObject& ghost, double now) const;

    runtime::Ref<runtime::Node> m_core;
    float m_time = 0;                               // since the last ghost was taken
    std::vector<AfterImageObject> m_open, m_close;  // living and retired
};

}  // namespace LightQz
