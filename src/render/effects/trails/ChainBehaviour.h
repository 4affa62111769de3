#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/graphics/Material.h"

namespace runtime {
class Camera;
}  // namespace runtime

namespace LightQz {

/// Base of `ChainBehaviour`, with the world positions of the two ends.
class LinkBehaviourBase : public RuvoBehaviour {
public:
    void CloneTo(RuvoBehaviour* other) const override;
    static void Describe(runtime::TypeInfo<LinkBehaviourBase>& type);

    runtime::Vec3 srcPos, destPos;
};

/// Textured strips that face the camera and grow from the source to the destination each time the component is enabled.
/// Effect templates create it. It places and stretches its own node, and each strip is a child with its own material.
class ChainBehaviour final : public LinkBehaviourBase {
public:
    static constexpr int32_t MAX_SUB_CHAIN = 10;

    int GetTrueType() const override;
    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<ChainBehaviour>& type);

    // The strips are created once, when the component is first enabled.
    int32_t mSubChainNum = 1;
    std::vector<runtime::Ref<runtime::Material>> mMaterial = decltype(mMaterial)(MAX_SUB_CHAIN);
    float mWidth = 1;
    float mLinkTime = 0.3f;  // The seconds that the chain takes to reach the destination.
    // These two are only stored, because templates may set them.
    std::vector<runtime::Ref<runtime::Material>> materials;
    std::vector<runtime::Vec4> Params;

private:
    void OnEnable() override;
    void _CreateSubObjects(runtime::Material* material);
    /// The camera of the world that the node's layer belongs to, or null while there is none.
    runtime::Camera* FindCamera();
    void updateParams();

    runtime::Ref<runtime::Camera> mCamera;
    float mTime = 0;
    bool m_IsInited = false;
};

}  // namespace LightQz
