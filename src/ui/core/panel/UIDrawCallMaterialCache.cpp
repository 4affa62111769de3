/*
 * Lends out UI materials by shader name and takes them back, so that draw calls need not build a
 * new one each time. The Get functions take a parked material or make one from the matching shader
 * variant, and the Push functions clean a material and park it, or return false if there is no
 * room. Unclipped, soft clipped, texture clipped and merged materials have separate stores,
 * because their variants differ under the same base name. The UIDrawCallCache functions handle the
 * merged store, which only hands out what was parked there.
 */
#include "ui/core/panel/UIDrawCallMaterialCache.h"

#include <unordered_map>

#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "runtime/graphics/Material.h"
#include "ui/core/WgtHelper.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UIShaderProperties.h"

namespace LightQz {

using namespace runtime;

namespace {

constexpr int kMaxCachedClipCount = 3;

/// Stacks of parked materials by shader name, with a limit for each stack and one for all together.
class ParkedMaterials {
public:
    ParkedMaterials(std::size_t maxTotal, std::size_t maxPerShader)
        : m_maxTotal(maxTotal), m_maxPerShader(maxPerShader) {}

    // Returns the material parked last, or null if there is none. References whose material has
    // been destroyed meanwhile are dropped on the way; until then they count towards the limits.
    Material* Take(const std::string& shaderName) {
        std::vector<Ref<Material>>& stack = m_stacks[shaderName];
        Material* material = nullptr;
        while (material == nullptr && !stack.empty()) {
            material = stack.back().Get();
            stack.pop_back();
            --m_count;
        }
        return material;
    }

    /// Removes all values and keywords of the material, so that nothing of its last user shows in the next one.
    bool Park(Material* material, const std::string& shaderName) {
        // Both limits are checked before the material is touched. On false it is unchanged and
        // still belongs to the caller, who has to destroy it.
        if (material == nullptr || material->Shader() == nullptr || m_count >= m_maxTotal) {
            return false;
        }
        std::vector<Ref<Material>>& stack = m_stacks[shaderName];
        if (stack.size() >= m_maxPerShader) {
            return false;
        }
        stack.emplace_back(material);
        ++m_count;

        material->Values().Clear();
        // ReleaseMaterial in the draw call assumes this alpha of 1. With another value, a panel
        // with alpha 1 would skip its write and show the alpha of the last user.
        material->Values().SetVector(UIShaderProperties::Get().panelAlphaMix,
                                     {1, UIBasicSprite::UIPanelCheckAddUVVal, 0, 0});
        while (!material->Keywords().empty()) {
            // The name is copied because switching the keyword off takes it out of the set it is
            // read from. The loop ends only because the set shrinks.
            material->SetKeyword(std::string(*material->Keywords().begin()), false);
        }
        return true;
    }

    void Clear() {
        for (const auto& [name, stack] : m_stacks) {
            for (const Ref<Material>& material : stack) {
                WgtTools::DestroyImmediate(material.Get());
            }
        }
        m_stacks.clear();
        m_count = 0;
    }

private:
    std::unordered_map<std::string, std::vector<Ref<Material>>> m_stacks;
    std::size_t m_count = 0;
    std::size_t m_maxTotal;
    std::size_t m_maxPerShader;
};

struct MaterialCaches {
    static MaterialCaches& Get() {
        static MaterialCaches& caches = *new MaterialCaches;
        return caches;
    }

    // The first number limits the whole store, the second the stack of one key. Soft clipped keys
    // include the clip count, so there the 32 applies to each pair of shader and count.
    ParkedMaterials unclipped{256, 128};
    ParkedMaterials softClipped{128, 32};  // The keys come from SoftClipKey.
    ParkedMaterials textureClipped{64, 32};
    ParkedMaterials merged{128, 32};
    std::string softClipKey;
};

// Builds the name of a shader variant: "Unlit/Text" with 2 gives "Hidden/Unlit/Text 2".
// UIDrawCall::NormalizeShaderName undoes this.
std::string SoftClipVariant(const std::string& shaderName, int clipCount) {
    return "Hidden/" + shaderName + " " + std::to_string(clipCount);
}

bool IsCachedClipCount(int clipCount) {
    return clipCount >= 1 && clipCount <= kMaxCachedClipCount;
}

/// The result is valid until the next call. It reuses one buffer, because scrolling lists ask for it all the time.
const std::string& SoftClipKey(const std::string& shaderName, int clipCount) {
    std::string& key = MaterialCaches::Get().softClipKey;
    key = shaderName;
    // "Unlit/Text" with 2 gives "Unlit/Text2". A count above the limit shares the key of the
    // limit, so 5 also ends in 3 and the key always gains a single digit.
    key += static_cast<char>('0' + (IsCachedClipCount(clipCount) ? clipCount : kMaxCachedClipCount));
    return key;
}

/// If the variant is missing, it logs the error with the shader's name and uses the default UI shader.
Material* NewUIMaterial(const std::string& variant, const char* error, const std::string& shaderName) {
    Shader* shader = UIDrawCallMaterialCache::GetShaderByName(variant);
    if (shader == nullptr) {
        LDebug::Error(error, shaderName);
        shader = WgtHelper::DefaultShader();
    }
    return Make<Material>(shader);
}

}  // namespace

Material* UIDrawCallMaterialCache::GetDefaultMaterial(const std::string& shaderName) {
    if (Material* parked = MaterialCaches::Get().unclipped.Take(shaderName)) {
        return parked;
    }
    return NewUIMaterial(shaderName, "未知的ui shader类型!", shaderName);
}

Material* UIDrawCallMaterialCache::GeClipCountMaterial(const std::string& shaderName, int clipCount) {
    // Too high a count is only logged. The request is then served from the stack of the highest
    // cached count, or by a new material for the exact count.
    if (!IsCachedClipCount(clipCount)) {
        LDebug::Error("超过UI裁剪重数，最大上限，请联系引擎程序！", shaderName + "(" + std::to_string(clipCount));
    }
    if (Material* parked = MaterialCaches::Get().softClipped.Take(SoftClipKey(shaderName, clipCount))) {
        return parked;
    }
    return NewUIMaterial(SoftClipVariant(shaderName, clipCount), "未知的ui shader类型!无法支持贴图遮罩！", shaderName);
}

Material* UIDrawCallMaterialCache::GetTextureClipMaterial(const std::string& shaderName) {
    if (Material* parked = MaterialCaches::Get().textureClipped.Take(shaderName)) {
        return parked;
    }
    return NewUIMaterial("Hidden/" + shaderName + " (TextureClip)",
                         "未知的ui shader类型!无法支持贴图遮罩，请联系引擎程序！！", shaderName);
}

bool UIDrawCallMaterialCache::PushDeafultMaterial(Material* material, const std::string& shaderName) {
    return MaterialCaches::Get().unclipped.Park(material, shaderName);
}

bool UIDrawCallMaterialCache::PushClipCountMaterial(Material* material, const std::string& shaderName, int clipCount) {
    // Counts above the limit are refused, since SoftClipKey would file them among the materials of
    // the highest cached count.
    if (clipCount > kMaxCachedClipCount ||
        !MaterialCaches::Get().softClipped.Park(material, SoftClipKey(shaderName, clipCount))) {
        return false;
    }
    const UIShaderProperties& ids = UIShaderProperties::Get();
    // Park has just cleared the values, so the clip slots are filled after it. They get a
    // rectangle around 0 with half size 1 and hard edges until the next user writes its own.
    for (int i = 0; i < clipCount; ++i) {
        material->Values().SetVector(ids.ClipRange[i], {0, 0, 1, 1});
        material->Values().SetVector(ids.ClipArgs[i], UIShaderProperties::kHardEdge);
    }
    return true;
}

bool UIDrawCallMaterialCache::PushTextureClipMaterial(Material* material, const std::string& shaderName) {
    if (!MaterialCaches::Get().textureClipped.Park(material, shaderName)) {
        return false;
    }
    material->Values().SetVector(UIShaderProperties::Get().ClipRange[0], {0, 0, 1, 1});
    return true;
}

Shader* UIDrawCallMaterialCache::GetShaderByName(const std::string& shaderName) {
    ShaderManager* shaders = ShaderManager::Inst;
    // Without a shader manager the id is -1 as well, so both cases end in null and NewUIMaterial
    // falls back to the default shader.
    const int32_t id = shaders != nullptr ? shaders->GetShaderIdByName(shaderName) : -1;
    return id != -1 ? shaders->GetShader(id) : nullptr;
}

// Leaves the merged materials alone; UIDrawCallCache::ClearAll frees those.
void UIDrawCallMaterialCache::ClearAll() {
    MaterialCaches& caches = MaterialCaches::Get();
    caches.textureClipped.Clear();
    caches.softClipped.Clear();
    caches.unclipped.Clear();
}

Material* UIDrawCallCache::GetCacheMaterials(const std::string& shaderName) {
    return MaterialCaches::Get().merged.Take(shaderName);
}

bool UIDrawCallCache::PushMaterialsToCache(Material* material) {
    const Shader* shader = material != nullptr ? material->Shader() : nullptr;
    // The key is the shader's own full name, without normalising, so GetCacheMaterials has to be
    // asked for exactly that name.
    return shader != nullptr && !shader->Name().empty() && MaterialCaches::Get().merged.Park(material, shader->Name());
}

void UIDrawCallCache::ClearAll() {
    MaterialCaches::Get().merged.Clear();
}

}  // namespace LightQz
