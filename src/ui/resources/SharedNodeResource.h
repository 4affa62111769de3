#pragma once

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// A bundle whose content is one node with a certain component, which all users share. The bundle stays open, because
/// the templates that depend on the resource refer to its assets by name.
class SharedNodeResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadAssetBundle() const override { return true; }
    bool Compress() const override { return false; }
    bool IsLoaded() const override { return bool(m_go); }
    /// Keeps the first node that has the component.
    void SetSceneNode(runtime::Object* obj) override;
    void OnIOEnd() override {}
    bool LoadCustom() override { return IsLoaded(); }

    /// Returns the node itself, not a copy.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    virtual const runtime::Type& ComponentType() const = 0;
    void _DestoryRes() override;
};

/// A node with a `UIAtlas`.
class UIAtlasResource : public SharedNodeResource {
public:
    using SharedNodeResource::SharedNodeResource;

protected:
    const runtime::Type& ComponentType() const override;
};

/// A node with a `UIFont`.
class UIFontResource : public SharedNodeResource {
public:
    using SharedNodeResource::SharedNodeResource;

protected:
    const runtime::Type& ComponentType() const override;
};

/// The manager of UI atlases.
class AtlasResourceManager : public ResourceManagerOf<UIAtlasResource> {
public:
    AtlasResourceManager() : ResourceManagerOf(eResType::eUIAtlas, "uiatlas", AutoUnload::Yes) {}
};

/// The manager of UI fonts.
class UIFontResourceManager : public ResourceManagerOf<UIFontResource> {
public:
    UIFontResourceManager() : ResourceManagerOf(eResType::eUIFont, "uifont", AutoUnload::Yes) {}
};

}  // namespace LightQz
