#pragma once

#include <string>

#include "resources/core/ResourceManager.h"

namespace runtime {
class VideoClip;
}

namespace LightQz {

/// A bundle with a video clip that is named like the resource.
class VideoResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override;
    bool IsLoadAssetBundle() const override { return _bLocalClip; }
    bool IsLoaded() const override { return _bLoaded; }
    /// Whether the video plays from `strVidePath` instead of a clip.
    bool IsUseUrl() const { return !_bLocalClip; }
    /// Receives the bundle, or in development mode the clip itself. Anything else is ignored.
    void SetSceneNode(runtime::Object* obj) override;
    /// Returns a copy of the clip, or in development mode the clip itself.
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine layer) override;

    std::string strVidePath;
    bool _bLocalClip = true;

protected:
    void LoadBytesAsset(runtime::Object& asset) override;
    bool _LoadByCustom() override;
    void _DestoryRes() override;

private:
    runtime::Ref<runtime::VideoClip> _clip;
    bool _bLoaded = false;
};

class VideoResourceManager : public ResourceManagerOf<VideoResource> {
public:
    VideoResourceManager() : ResourceManagerOf(eResType::eVideo, "video", AutoUnload::Yes, 5) {}
};

}  // namespace LightQz
