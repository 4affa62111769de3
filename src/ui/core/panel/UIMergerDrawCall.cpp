#include "ui/core/panel/UIMergerDrawCall.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "ui/core/WgtHelper.h"
#include "ui/core/panel/UIDrawCallMaterialCache.h"
#include "ui/core/panel/UIShaderProperties.h"

namespace LightQz {

using namespace runtime;

static const Described<UIMergerDrawCall> describedUIMergerDrawCall;
static const Described<UIMergerDrawCallT2> describedUIMergerDrawCallT2;

void UIMergerDrawNode::RegisterPool() {
    constexpr int32_t kCapacity = 512;
    PoolManager::Inst->RegObjectPool(kPoolType, MakePool<PoolOf<UIMergerDrawNode>>(kCapacity));
}

void UIMergerDrawNode::Initialize() {
    vertsNum = 0;
    defaultTan = {};
}

UIDrawCall* UIMergerDrawCall::Create(UIPanel& owner, UIWidget& widget, const UISurface& surface) {
    static constexpr Family kBySource[] = {
        {"Unlit/Transparent Colored", {"Hidden/Merger/Transparent Colored", 2}},
        {"GUI/Text Shader", {"Hidden/Merger/Transparent Colored", 2}},
        {"Unlit/Premultiplied Colored", {"Hidden/Merger/Premultiplied Colored", 2}},
        {"Unlit/Transparent Masked", {"Hidden/Merger/Transparent Masked", 2}},
        {"Unlit/Transparent Packed", {"Hidden/Merger/Transparent Packed", 2}},
        {"Unlit/Transparent Colored Add", {"Hidden/Merger/Transparent Colored Add", 2}},
    };
    static constexpr Families kFamilies{kBySource, {"Hidden/Merger/Transparent Colored (TextureClip)", 2}};
    return CreateMerged(TypeOf<UIMergerDrawCall>(), kFamilies, owner, widget, surface);
}

UIDrawCall* UIMergerDrawCallT2::Create(UIPanel& owner, UIWidget& widget, const UISurface& surface) {
    static constexpr Family kBySource[] = {
        {"Unlit/T2/Transparent Colored_T2", {"Hidden/Merger/Transparent ColoredT2", 2}},
        {"GUI/Text Shader", {"Hidden/Merger/Transparent ColoredT2", 2}},
        {"Unlit/T2/Premultiplied Colored_T2", {"Hidden/Merger/Premultiplied ColoredT2", 2}},
        {"Unlit/T2/Transparent Masked_T2", {"Hidden/Merger/Transparent MaskedT2", 1}},
        {"Unlit/T2/Transparent Packed_T2", {"Hidden/Merger/Transparent PackedT2", 2}},
        {"Unlit/T2/Transparent Colored Add_T2", {"Hidden/Merger/Transparent Colored AddT2", 2}},
    };
    static constexpr Families kFamilies{kBySource, {"Hidden/Merger/Transparent Colored (TextureClip)T2", 1}};
    return CreateMerged(TypeOf<UIMergerDrawCallT2>(), kFamilies, owner, widget, surface);
}

UIDrawCall* UIMergerDrawCallBase::CreateMerged(const Type& type, const Families& families, UIPanel& owner,
                                               UIWidget& widget, const UISurface& surface) {
    if (widget.GetVertsNum() >= s_MaxVertsNum) {
        LDebug::Error("UI超过顶点设置上限(" + std::to_string(s_MaxVertsNum) + "):" + widget.GetNode().Name() +
                      " 所需占用" + std::to_string(widget.GetVertsNum()) + "顶点");
        return nullptr;
    }
    const Family* family = FindFamily(families, GetShaderName(surface));
    auto* drawCall =
        static_cast<UIMergerDrawCallBase*>(CreateName(type, family != nullptr ? "mer_" : "un_support_mer_"));
    drawCall->Attach(owner, surface);
    if (family != nullptr) {
        const bool textureClip = owner.clipping() == UIEnum::eClipping::eTextureMask;
        drawCall->m_families = &families;
        drawCall->m_family = family;
        drawCall->m_mergedShader = textureClip ? families.textureClip : family->merged;
        drawCall->m_textureIndex.emplace_back(surface.texture);
        drawCall->AddMergerNode(widget, surface);
    }
    drawCall->UpdateBuffers(widget);
    return drawCall;
}

const std::string& UIMergerDrawCallBase::GetShaderName(const UISurface& surface) {
    static const std::string& none = *new std::string;
    const Shader* source = surface.shader != nullptr     ? surface.shader
                           : surface.material != nullptr ? surface.material->Shader()
                                                         : WgtHelper::DefaultShader();
    return source != nullptr ? source->Name() : none;
}

const UIMergerDrawCallBase::Family* UIMergerDrawCallBase::FindFamily(const Families& families,
                                                                     std::string_view shaderName) {
    const auto found = std::ranges::find(families.bySource, shaderName, &Family::source);
    return found != families.bySource.end() ? &*found : nullptr;
}

bool UIMergerDrawCallBase::FinEquailTexture(const Texture* texture) const {
    return std::find(m_textureIndex.begin(), m_textureIndex.end(), texture) != m_textureIndex.end();
}

bool UIMergerDrawCallBase::TryInsertToMerger(UIWidget& widget, const UISurface& surface) {
    if (m_family == nullptr) {
        return UIDrawCall::TryInsertToMerger(widget, surface);
    }
    if (!AddWidget(widget, surface)) {
        return false;
    }
    UpdateBuffers(widget);
    return true;
}

bool UIMergerDrawCallBase::AddWidget(UIWidget& widget, const UISurface& surface) {
    if (m_family == nullptr) {
        return UIDrawCall::AddWidget(widget, surface);
    }
    if (widget.GetVertsNum() >= s_MaxVertsNum - m_hasMergerVertsCount || surface.shader == nullptr ||
        surface.texture == nullptr) {
        return false;
    }
    const Family* family = FindFamily(*m_families, surface.shader->Name());
    if (family == nullptr || std::string_view(family->merged.name) != m_family->merged.name ||
        (!FinEquailTexture(surface.texture) && m_textureIndex.size() >= m_mergedShader.maxTextures)) {
        return false;
    }
    AddMergerNode(widget, surface);
    return true;
}

void UIMergerDrawCallBase::AddMergerNode(UIWidget& widget, const UISurface& surface) {
    const bool isText = surface.shader != nullptr && surface.shader->Name().find("Text") != std::string::npos;
    Pooled<UIMergerDrawNode> node = Take<UIMergerDrawNode>();
    node->vertsNum = widget.GetVertsNum();
    node->defaultTan = {TextureSlot(surface) != 0 ? 1.0f : 0.0f, isText ? 1.0f : 0.0f, 0, 0};
    m_hasMergerVertsCount += node->vertsNum;
    widget.mMergerIndex = ++m_mergerIndex;
    m_mergerNodeInfo.emplace(m_mergerIndex, std::move(node));
}

std::size_t UIMergerDrawCallBase::TextureSlot(const UISurface& surface) {
    if (surface.texture == nullptr) {
        return 0;
    }
    const auto found = std::find(m_textureIndex.begin(), m_textureIndex.end(), surface.texture);
    if (found != m_textureIndex.end()) {
        return static_cast<std::size_t>(found - m_textureIndex.begin());
    }
    const UIShaderProperties& ids = UIShaderProperties::Get();
    m_textureIndex.emplace_back(surface.texture);
    mBlock.SetTexture(ids.texture2, surface.texture);
    if (surface.material != nullptr && surface.material->Has(ids.threshold)) {
        mBlock.SetFloat(ids.threshold, surface.material->Float(ids.threshold));
    }
    return m_textureIndex.size() - 1;
}

void UIMergerDrawCallBase::RemoveWidget(const UIWidget* widget) {
    if (const auto entry = m_mergerNodeInfo.extract(widget->mMergerIndex)) {
        m_hasMergerVertsCount -= entry.mapped()->vertsNum;
    }
}

void UIMergerDrawCallBase::UpdateBuffers(UIWidget& widget) {
    if (m_family == nullptr) {
        UIDrawCall::UpdateBuffers(widget);
    } else if (const auto found = m_mergerNodeInfo.find(widget.mMergerIndex); found != m_mergerNodeInfo.end()) {
        UIMergerDrawNode& node = *found->second;
        m_hasMergerVertsCount += widget.GetVertsNum() - node.vertsNum;
        node.vertsNum = widget.GetVertsNum();
        widget.geometry.WriteToMergerBuffers(verts, uvs, cols, tans, node.defaultTan);
    }
}

void UIMergerDrawCallBase::UpdatePropertyBlock() {
    UIDrawCall::UpdatePropertyBlock();
    // A widget that is alone in its draw call sets its textures directly, which leaves the slots out of date.
    if (m_family != nullptr && panel) {
        panel->RebuildAllDrawCalls();
    }
}

Material* UIMergerDrawCallBase::CreateMaterial() {
    if (m_family == nullptr) {
        return UIDrawCall::CreateMaterial();
    }
    if (Material* parked = UIDrawCallCache::GetCacheMaterials(m_mergedShader.name)) {
        return parked;
    }
    Setshader(Shader::Find(m_mergedShader.name));
    if (shader() == nullptr) {
        LDebug::Error("Unknow UI Merger Shader:" + std::string(m_family->source) + "   " + m_mergedShader.name);
        return nullptr;
    }
    return Make<Material>(shader());
}

bool UIMergerDrawCallBase::CacheMaterial(Material* material) {
    return m_family != nullptr ? UIDrawCallCache::PushMaterialsToCache(material) : UIDrawCall::CacheMaterial(material);
}

void UIMergerDrawCallBase::OnDisable() {
    UIDrawCall::OnDisable();
    m_mergerNodeInfo.clear();
    m_textureIndex.clear();
    m_family = nullptr;
    m_mergerIndex = 0;
    m_hasMergerVertsCount = 0;
}

void UIMergerDrawCallBase::Describe(TypeInfo<UIMergerDrawCallBase>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Merger.UIMergerDrawCallBase").Base<UIDrawCall>();
}

void UIMergerDrawCall::Describe(TypeInfo<UIMergerDrawCall>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Merger.UIMergerDrawCall").Base<UIMergerDrawCallBase>();
}

void UIMergerDrawCallT2::Describe(TypeInfo<UIMergerDrawCallT2>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Merger.UIMergerDrawCallT2").Base<UIMergerDrawCallBase>();
}

}  // namespace LightQz
