#pragma once

#include <cstdint>
#include <functional>

#include "resources/loaders/ResourceToken.h"

namespace runtime {
class Mesh;
class Node;
class Object;
class Renderer;
}  // namespace runtime

namespace LightQz {

class InstantiatedObjects;
class RelatedResources;
class RuvoStream;
class SceneNodeOption;
class SCENENODEOPTIONS;
enum class eCullLayerDefine : int32_t;

/// What the option component of an instance caches of a component.
enum class eSNOComponent : int32_t {
    eAnimation,
    eMeshRenderer,
    eSkinMeshRenderer,
    eParticleSystem,
    eCustomAnimation,
    eUnsupportComponent,  // nothing
};

/// One node of a new instance with its record in the option component, which the node's constructors fill.
struct OptionTarget {
    /// Stores the renderer and its material in the record. The material is the renderer's own copy, except for the
    /// particle materials of a template that the authoring tool combined.
    void StoreRenderer(runtime::Renderer& renderer) const;

    runtime::Node& node;
    SceneNodeOption& option;
    SCENENODEOPTIONS& record;
    bool isRoot;
    bool isNativeCombined;
};

/// The stored data of one component of a template. A template loader creates and fills it; `TemplateMaster` has it
/// create the component once, on the master copy, and then complete each clone. All instances share the constructor.
class IEngineObjectConstructor : public ResourceToken {
public:
    /// Resolves the resource ids in the data. Logs and returns false if one is missing.
    virtual bool LoadRelativeResource(const RelatedResources& /*resources*/) { return true; }
    /// Adds the component to a node of the master copy and returns it, or null if none was added.
    virtual runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                         const InstantiatedObjects& master) = 0;
    /// Applies what cloning does not carry over to a new instance.
    virtual void SetDataToInstantiate(const InstantiatedObjects& /*instance*/) {}

    virtual eSNOComponent SnoCompType() const { return eSNOComponent::eUnsupportComponent; }
    /// Enters the instance's component in the option component. It is not called for `eUnsupportComponent`.
    virtual void FillOption(const OptionTarget& /*target*/) const {}

    int32_t nObjectId = -1;
    int32_t nParentId = -1;  // The object id of the node's transform.
};

/// Returns a mesh of the template's inner mesh list by its index, or null.
using GetMeshFunc = std::function<runtime::Mesh*(int32_t)>;

/// A constructor that reads its own data from a nested stream. `OutterScriptHelper` maps tokens to the subclasses.
class IOutterConstructor : public IEngineObjectConstructor {
public:
    /// The loader behind `getMesh` lives as long as the constructor.
    void Init(GetMeshFunc getMesh) { m_fGetMesh = std::move(getMesh); }
    /// The template also fails if this reads past the end of the stream.
    virtual bool LoadData(RuvoStream& /*stream*/) { return true; }

protected:
    GetMeshFunc m_fGetMesh;
};

}  // namespace LightQz
