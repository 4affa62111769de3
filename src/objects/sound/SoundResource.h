#pragma once

#include <atomic>
#include <memory>

#include "resources/core/ResourceManager.h"
#include "runtime/core/Types.h"

namespace runtime {
class AudioClip;
class SoundBank;
}  // namespace runtime

namespace LightQz {

/// Base of the resources of the type `eSound`. `SoundData` and sound objects load them.
class SoundResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine layer) override {
        return InstantiateSceneNode(layer);
    }
    void DestroySceneNode(runtime::Object* obj) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

    /// Whether the samples are decoded as part of the load and dropped with the resource. A worker reads it.
    std::atomic<bool> m_bPreLoadSample = false;
};

/// The object that a bank resource instantiates.
class BankResourceWarpper final : public runtime::Object {
public:
    std::shared_ptr<runtime::SoundBank> bank;
};

/// A bank of the middleware. A worker loads it from the resource's bytes.
class MiddlewareSoundResource : public SoundResource {
public:
    using SoundResource::SoundResource;

    bool IsLoaded() const override { return m_bLoaded; }
    bool IsSupportParallel() const override { return true; }
    void LoadCustomByParallel(const runtime::Value& /*state*/) override { ProcessLoading(); }
    /// Returns whether the bank is loaded afterwards. Errors of the middleware are logged.
    bool ProcessLoading();
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;

protected:
    void _DestoryRes() override;

private:
    std::shared_ptr<runtime::SoundBank> m_bank;  // The main thread reads it only once `m_bLoaded` is set.
    runtime::Ref<BankResourceWarpper> m_bankWarpper;
    std::atomic<bool> m_bLoaded = false;
};

/// A bundle with one clip, for the native back end.
class NativeSoundResource : public SoundResource {
public:
    using SoundResource::SoundResource;

    bool IsLoaded() const override;
    bool IsLoadAssetBundle() const override { return true; }
    bool IsLoadBytes() const override { return false; }
    void SetSceneNode(runtime::Object* obj) override;
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;

protected:
    bool _LoadByCustom() override { return IsLoaded(); }
    void _DestoryRes() override;

private:
    runtime::Ref<runtime::AudioClip> m_audioclip;
};

/// The clip resource of the older sound layer, whose loader supplies both the raw file and the clip.
class FlashSoundResource : public SoundResource {
public:
    using SoundResource::SoundResource;

    bool IsLoaded() const override { return m_Streamdata != nullptr; }
    bool IsLoadBytes() const override { return false; }
    bool Compress() const override { return false; }
    std::string GetFullUrl() override;
    void SetSceneNode(runtime::Object* obj) override;
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine layer) override;

protected:
    bool _LoadByCustom() override { return false; }
    void _DestoryRes() override {}

private:
    runtime::Ref<runtime::AudioClip> m_cClip;
};

/// Creates the resources of the active back end, and caches released ones for 15 seconds.
class SoundResourceManager : public ResourceManager {
public:
    SoundResourceManager() : ResourceManager(eResType::eSound, "sound", AutoUnload::Yes, 15) {}

protected:
    std::shared_ptr<Resource> CreateResource(const std::shared_ptr<ResInfo>& resInfo) override;
};

}  // namespace LightQz
