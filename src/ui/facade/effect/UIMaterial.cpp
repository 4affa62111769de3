/*
 * Looks up the renderer on the component's node and its materials on first use, and keeps the
 * references. Texture offsets are written to the renderer's own material. A fade either changes
 * the shared material or goes into the renderer's property block. Each operation runs the lookup
 * first, and a null result ends it without effect.
 */
#include "ui/facade/effect/UIMaterial.h"

#include "runtime/graphics/Renderer.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIMaterial>();

namespace LightQz {

static const runtime::Described<UIMaterial> describedUIMaterial;

void UIMaterial::Describe(runtime::TypeInfo<UIMaterial>& type) {
    type.Name("ZUroz.UI.UIMaterial").Base<runtime::Behaviour>();
}

runtime::Renderer* UIMaterial::mRenderer() {
    if (!_renderer) {
        _renderer = GetNode().Get<runtime::Renderer>();
    }
    return _renderer.Get();
}

runtime::Material* UIMaterial::mMaterial() {
    // The mRenderer() call also fills `_renderer`, so it must come before the direct uses of that
    // pointer. If there is no shared material yet, nothing is kept and the next call tries again.
    if (!_material && mRenderer() != nullptr && _renderer->SharedMaterial() != nullptr) {
        _material = _renderer->OwnMaterial();
    }
    return _material.Get();
}

runtime::Material* UIMaterial::mSharedMaterial() {
    if (!_sharedMaterial && mRenderer() != nullptr) {
        _sharedMaterial = _renderer->SharedMaterial();
    }
    return _sharedMaterial.Get();
}

void UIMaterial::SetTextureOffset(const std::string& texName, float x, float y) {
    if (runtime::Material* material = mMaterial()) {
        material->Values().SetTextureOffset(runtime::Shader::Id(texName), {x, y});
    }
}

runtime::Vec2 UIMaterial::GetTextureOffset(const std::string& name) {
    const runtime::Material* material = mMaterial();
    return material != nullptr ? material->TextureOffset(runtime::Shader::Id(name)) : runtime::Vec2{};
}

void UIMaterial::SetMainTexAlpha(float a) {
    if (runtime::Material* shared = mSharedMaterial()) {
        const runtime::Color color = shared->Color();
        shared->SetColor({color.r, color.g, color.b, a});
    }
}

void UIMaterial::SetAlphaPropertyBlock(float a) {
    if (mRenderer() == nullptr || mSharedMaterial() == nullptr) {
        return;
    }
    const runtime::PropertyBlock* current = _renderer->GetPropertyBlock();
    // Starting from a copy keeps the values already in the block, since the whole block is set
    // again below.
    runtime::PropertyBlock block = current != nullptr ? *current : runtime::PropertyBlock();
    const runtime::Color color = _sharedMaterial->Color();
    block.SetColor(runtime::Shader::Id("_Color"), {color.r, color.g, color.b, a});
    _renderer->SetPropertyBlock(&block);
}

}  // namespace LightQz
