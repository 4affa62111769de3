#pragma once

#include <span>
#include <unordered_map>

#include "kernel/pool/PoolManager.h"
#include "ui/core/panel/UIDrawCall.h"

namespace LightQz {

/// The record of one widget in a merged draw call.
class UIMergerDrawNode : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eUIMergerDrawNode;
    /// Registers the pool of these records with the pool manager. The engine calls it at start-up.
    static void RegisterPool();

    UIMergerDrawNode() : PoolObject(kPoolType) {}
    void Initialize() override;

    int vertsNum = 0;
    /// The tangent of each of the widget's vertices: x is 1 for the second texture, and y is 1 for text.
    runtime::Vec4 defaultTan;
};

/// Base of the draw calls that draw consecutive widgets with up to two textures in one material, provided that their
/// shaders belong to one merge family. For any other shader it behaves like a plain draw call. The subclasses differ
/// only in their families.
class UIMergerDrawCallBase : public UIDrawCall {
public:
    /// Returns the name of the shader, or else of the material's shader, or else of the default UI shader.
    static const std::string& GetShaderName(const UISurface& surface);

    bool SupportMergerState() const override { return m_family != nullptr; }
    bool TryInsertToMerger(UIWidget& widget, const UISurface& surface) override;
    bool AddWidget(UIWidget& widget, const UISurface& surface) override;
    /// The widget's texture keeps its slot until the draw call is parked.
    void RemoveWidget(const UIWidget* widget) override;
    void UpdateBuffers(UIWidget& widget) override;
    /// Returns whether the texture has a slot.
    bool FinEquailTexture(const runtime::Texture* texture) const;

    static void Describe(runtime::TypeInfo<UIMergerDrawCallBase>& type);

protected:
    struct MergedShader {
        const char* name;
        std::size_t maxTextures;
    };
    /// Widgets whose shaders have the same merged shader may share a draw call.
    struct Family {
        std::string_view source;
        MergedShader merged;
    };
    struct Families {
        std::span<const Family> bySource;
        /// It replaces the merged shader of every family in a panel that clips with a texture.
        MergedShader textureClip;
    };

    static UIDrawCall* CreateMerged(const runtime::Type& type, const Families& families, UIPanel& owner,
                                    UIWidget& widget, const UISurface& surface);

    void OnDisable() override;
    runtime::Material* CreateMaterial() override;
    bool CacheMaterial(runtime::Material* material) override;
    void UpdatePropertyBlock() override;

private:
    static const Family* FindFamily(const Families& families, std::string_view shaderName);
    void AddMergerNode(UIWidget& widget, const UISurface& surface);
    /// Returns the slot of the surface's texture, and gives it one if it has none.
    std::size_t TextureSlot(const UISurface& surface);

    const Families* m_families = nullptr;
    /// It is null while the draw call does not merge.
    const Family* m_family = nullptr;
    MergedShader m_mergedShader{};
    /// The textures by slot. The first is the main texture.
    std::vector<runtime::Ref<runtime::Texture>> m_textureIndex;
    /// The keys are the widgets' merge indices.
    std::unordered_map<int, Pooled<UIMergerDrawNode>> m_mergerNodeInfo;
    int m_mergerIndex = 0;
    int m_hasMergerVertsCount = 0;
};

/// The merged draw call that panels build while GlobalConfig::s_bMergerUIDrawCall is set.
class UIMergerDrawCall final : public UIMergerDrawCallBase {
public:
    /// Returns a draw call whose buffers hold the widget. A widget that alone reaches the vertex limit is logged and
    /// gives null.
    static UIDrawCall* Create(UIPanel& owner, UIWidget& widget, const UISurface& surface);
    static void Describe(runtime::TypeInfo<UIMergerDrawCall>& type);
};

/// The merged draw call for the "T2" shaders. Panels do not build it themselves.
class UIMergerDrawCallT2 final : public UIMergerDrawCallBase {
public:
    static UIDrawCall* Create(UIPanel& owner, UIWidget& widget, const UISurface& surface);
    static void Describe(runtime::TypeInfo<UIMergerDrawCallT2>& type);
};

}  // namespace LightQz
