#pragma once

#include "resources/core/ResourceManager.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

class TextureLoader;

/// A 2D texture. `InstantiateSceneNode` returns the one texture that all users share; `TextureManager` owns it. The
/// platform decides whether the file is a bundle or a texture section of the token-stream format.
class TextureResource : public Resource {
public:
    explicit TextureResource(std::shared_ptr<ResInfo> row);
    ~TextureResource() override;

    bool Compress() const override;
    bool IsLoadAssetBundle() const override;
    bool IsLoadBytes() const override { return !IsLoadAssetBundle(); }
    bool IsSupportParallel() const override { return IsLoadBytes(); }
    bool IsLoaded() const override;
    /// Keeps the first 2D texture of the bundle.
    void SetSceneNode(runtime::Object* obj) override;
    /// Switches to the pink error texture.
    void UseError() override;
    bool LoadCustom() override;
    void LoadCustomByParallel(const runtime::Value& state) override;
    void OnLoaded(int32_t nUseData) override;

    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    void _DestoryRes() override;

    runtime::Ref<runtime::Texture2D> m_tex2;

private:
    bool ParseSection();

    std::unique_ptr<TextureLoader> m_textureLoader;  // Exists from the parse until `OnLoaded`.
};

/// A texture of the UI. Its bundle stays open, so that UI templates in other bundles can refer to it.
class UITextureResource : public TextureResource {
public:
    using TextureResource::TextureResource;

    void OnIOEnd() override {}
};

/// The manager of textures. A released texture is cached for a minute unless texture caching is off.
class TextureResourceManager : public ResourceManagerOf<TextureResource> {
public:
    TextureResourceManager();
};

/// The manager of UI textures, with the same cache time.
class UITextureResourceManager : public ResourceManagerOf<UITextureResource> {
public:
    UITextureResourceManager();
};

}  // namespace LightQz
