#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "components/option/SceneNodeOption.h"
#include "data/render/MeshEx.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// The node with which an overlay draws, together with its mesh and its material, all of which it owns. The overlay
/// places its quads through vector arrays of the material, so the mesh never changes.
class OverlayNode {
public:
    explicit OverlayNode(std::string_view name);
    ~OverlayNode();
    OverlayNode(const OverlayNode&) = delete;
    OverlayNode& operator=(const OverlayNode&) = delete;

    /// Starts to draw the mesh with a new material on this shader of the shader table. It is called once.
    void Build(std::unique_ptr<MeshEx> mesh, int32_t shaderId);
    bool IsBuilt() const { return m_geometry != nullptr; }
    /// Takes over the main texture and, while `GlobalConfig::s_bUIDrawCallUseT2` is set, the alpha texture.
    void CopyTextures(const runtime::Material& source);

    void SetVisible(bool visible);
    /// Moves the node to the main player, if there is one. Cameras sort by that position.
    void MoveToMainPlayer();

    runtime::Node& GetNode() const { return *m_object; }
    runtime::Renderer& GetRenderer() const { return *m_renderer; }
    SceneNodeOption& Option() const { return *m_voz; }
    /// Throws NullReferenceError before `Build`.
    runtime::Material& GetMaterial() const { return *m_material; }

    // The ids of the vectors or vector arrays that the overlay shaders read.
    static int32_t PosOffsetId();
    static int32_t UVOffsetId();
    static int32_t ColorId();

private:
    runtime::Ref<runtime::Node> m_object;
    runtime::Ref<SceneNodeOption> m_voz;
    runtime::Ref<runtime::Renderer> m_renderer;
    runtime::Ref<runtime::Material> m_material;
    std::unique_ptr<MeshEx> m_geometry;
};

}  // namespace LightQz
