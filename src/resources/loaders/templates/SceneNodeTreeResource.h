#pragma once

#include <memory>

#include "resources/core/Resource.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// Base of the resources whose content is a tree of nodes. The resource keeps an inactive master copy in `m_go`, and
/// its subclass gives each user a clone of it.
class SceneNodeTreeResource : public Resource {
public:
    using Resource::Resource;

    bool IsSupportTimeOutLoad() const override { return true; }
    bool IsLoadBytes() const override;
    bool IsLoaded() const override { return static_cast<bool>(m_go); }
    /// Also destroys the instance.
    void DestroySceneNode(runtime::Object* obj) override;

    /// Sets the layer of the node and of all its descendants.
    static void SetSceneNodeToLayer(runtime::Node& node, eCullLayerDefine layer);

protected:
    bool _LoadByCustom() override { return IsLoaded(); }
    /// Destroys the master copy, except in development mode.
    void _DestoryRes() override;
};

}  // namespace LightQz
