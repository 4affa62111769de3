#pragma once

#include "resources/core/ResourceManager.h"
#include "resources/loaders/templates/SceneNodeTreeResource.h"
#include "ui/language/LanguageSingleton.h"

namespace runtime {
class Transform;
}

namespace LightQz {

/// A UI template that arrives as a bundle whose last asset is a tree of nodes. `UIObjectSingleton` instantiates it.
/// The first instance of any template becomes the UI root. Later ones are localised and put below it, inactive.
class UIResource : public SceneNodeTreeResource {
public:
    using SceneNodeTreeResource::SceneNodeTreeResource;

    /// The transform of the UI root, or null.
    static runtime::Ref<runtime::Transform>& uiroot();

    bool Compress() const override { return false; }
    bool IsLoadAssetBundle() const override { return true; }
    bool IsLoadBytes() const override { return false; }
    bool IsSupportTimeOutLoad() const override { return false; }
    void SetSceneNode(runtime::Object* obj) override;

    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ComBinScenenode1(runtime::Object* obj, eCullLayerDefine layer) override;
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

private:
    /// Adapts a new instance to the current language.
    void Localize(const runtime::Node& instance) const;

    const bool bUseUILabelMarkEnable = LanguageSingleton::s_UILabelStyleEnable;
};

/// The manager of the UI templates.
class UIResourceManager : public ResourceManagerOf<UIResource> {
public:
    UIResourceManager() : ResourceManagerOf(eResType::eWgtResource, "wgtResource", AutoUnload::Yes) {}
};

}  // namespace LightQz
