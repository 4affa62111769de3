#pragma once

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/core/Object.h"

namespace LightQz {

enum class eCullLayerDefine : int32_t;

/// Base class of loaded resources, for callers that only need a resource's content.
class IResource : public LeakTracker {
public:
    /// Returns the resource's runtime object: a material, texture, mesh or font, or a node tree in the given layer.
    virtual runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) { throw AbstractMethodError(); }
};

}  // namespace LightQz
