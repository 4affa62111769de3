#pragma once

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/core/Object.h"

namespace LightQz {

enum class eCullLayerDefine : int32_t;

/// Base of loaded resources, for those who only want what is in one.
class IResource : public LeakTracker {
public:
    /// What the resource is used as: a material, texture, mesh or font, or a node with its content in the given layer.
    virtual runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine /*layer*/) { throw AbstractMethodError(); }
};

}  // namespace LightQz
