#pragma once

#include <map>
#include <memory>
#include <string>

#include "render/post/PostEffectType.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Value.h"

namespace runtime {
class Node;
class Texture;
}  // namespace runtime

namespace LightQz {

class CameraWorld;
class PostEffectsBase;

/// One effect of a `PostEffectGroup`. It adds the component of its type to the camera's node, sets that component's
/// fields by name, and holds the texture resources that it has requested for it. It has no component, and then does
/// nothing, if there is no camera world, if the type has no component or no table row, or if the node already had one.
class PostEffect {
public:
    PostEffect(ePostEffectType type, std::shared_ptr<CameraWorld> camera);
    PostEffect(const PostEffect&) = delete;
    PostEffect& operator=(const PostEffect&) = delete;

    /// Adds the component and gives it the parameters of the table row.
    void LoadPostEffect();
    /// Destroys the node's component of this type, whoever added it, and the distortion camera.
    void RemoveEffectScript();

    ePostEffectType Type() const { return m_uId; }
    PostEffectsBase* Script() const;

    void SetEnable(bool bEnable);
    /// An unknown name is ignored. An integer field receives the truncated value.
    void SetFloat(const std::string& name, float value);
    /// Replaces also a texture that is still loading. Logs an error for an unknown name.
    void SetTexture(const std::string& name, runtime::Texture* texture);
    /// Sets the texture of a resource. The field is null while that is loading.
    void SetCusTexture(const std::string& name, int32_t resourceId);

    bool isKept = false;  // A user that is not temporary has added it.

private:
    void AddEffectScript();
    void InitEffectCamera();
    /// Returns false if the component has no such field, or the value does not fit it.
    bool SetField(const std::string& name, const runtime::Value& value);

    ePostEffectType m_uId;
    std::shared_ptr<CameraWorld> m_cam;
    runtime::Ref<PostEffectsBase> m_script;
    runtime::Ref<runtime::Node> m_distortionCamera;
    std::map<std::string, ResourceUse> m_textures;  // by the name of the field
};

}  // namespace LightQz
