#include "resources/core/VideoResource.h"

#include "kernel/config/GlobalConfig.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/video/VideoClip.h"

namespace LightQz {

bool VideoResource::IsLoadBytes() const {
    return !GlobalConfig::UseDevelop();
}

void VideoResource::LoadBytesAsset(runtime::Object& /*asset*/) {
    SetSceneNode(m_ab.Get());
}

void VideoResource::SetSceneNode(runtime::Object* obj) {
    if (_clip) {
        return;
    }
    if (GlobalConfig::UseDevelop()) {
        _clip = dynamic_cast<runtime::VideoClip*>(obj);
    } else if (auto* bundle = dynamic_cast<runtime::Bundle*>(obj)) {
        _clip = bundle->Load<runtime::VideoClip>(Row().name());
    }
    _bLoaded = static_cast<bool>(_clip);
}

bool VideoResource::_LoadByCustom() {
    _bLoaded = _bLoaded || IsUseUrl();
    return true;  // `OnLoaded` ends a video without a clip as `eNoFile`.
}

runtime::Object* VideoResource::InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) {
    return _clip && !GlobalConfig::UseDevelop() ? _clip->Copy() : _clip.Get();
}

void VideoResource::_DestoryRes() {
    if (!GlobalConfig::UseDevelop()) {
        runtime::Destroy(_clip.Get());
    }
    _clip = nullptr;
    _bLoaded = false;
}

}  // namespace LightQz
