#pragma once

#include <memory>
#include <string>

#include "objects/engine/DynamicObject.h"
#include "objects/registry/ObjectFactory.h"
#include "objects/sound/video/EngineVideo.h"
#include "objects/sound/video/VideoSingleton.h"

namespace LightQz {

/// The engine object of a video resource, created by `VideoSingleton`. It has no node of its own: once the resource has
/// loaded, it creates an `EngineVideo` on the main camera. Until then, commands do nothing and queries return false or
/// 0.
class VideoObject : public DynamicObject {
public:
    using DynamicObject::DynamicObject;
    void Destroy() override;

    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const { return _video != nullptr && _video->IsPlaying(); }
    bool IsLooping() const { return _video != nullptr && _video->IsLooping(); }
    void SetIsLooping(bool looping);
    bool IsMute() const { return _video != nullptr && _video->IsMute(); }
    void SetIsMute(bool mute);
    float Volume() const { return _video != nullptr ? _video->Volume() : 0; }
    void SetVolume(float volume);

    VideoPlayEndCall PlayEndCall;
    std::string _strUrl;  // Empty if it plays a clip.

protected:
    void _GetSceneNodeByRes(Resource& resource) override;
    void _UpdateObjectInfo() override {}

private:
    void _VideoPlayEndCall(EngineVideo& video);

    std::unique_ptr<EngineVideo> _video;  // It outlives `Destroy`, which its end event may call.
};

class VideoObjectFactory : public ObjectFactory {
public:
    VideoObjectFactory() : ObjectFactory(eObjectType::eVideoObject, "videoobj") {}

protected:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

}  // namespace LightQz
