#pragma once

#include <memory>

#include "resources/loaders/templates/SceneNodeTreeResource.h"

namespace LightQz {

class TemplateLoader;
class TemplateMaster;

/// A resource whose file is an object template in the token-stream format. It parses the file and builds the master
/// copy in time slices. The resources of models, effects and 2D skeletons derive from it. An extra value of 1 in the
/// catalogue row marks a combined template; any other is a split one.
class IEngineSceneNodeResource : public SceneNodeTreeResource {
public:
    explicit IEngineSceneNodeResource(std::shared_ptr<ResInfo> row);
    ~IEngineSceneNodeResource() override;

    /// Templates are stored uncompressed on phones and on the web.
    bool Compress() const override;
    void SetStream(std::shared_ptr<RuvoStream> stream) override;

    /// Returns a new, inactive instance, which the caller passes to `DestroySceneNode` when it is done with it. Throws
    /// NullReferenceError unless the resource is loaded.
    runtime::Object* InstantiateSceneNode(eCullLayerDefine layer) override;
    /// Activates the instance.
    void ComBinScenenode1(runtime::Object* obj, eCullLayerDefine layer) override;
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    bool _LoadByCustomByTimeOut(double lastFrameTime, float timeOut) override;
    void _DestoryRes() override;

private:
    void CreateLoader();

    std::unique_ptr<TemplateLoader> m_templateLoader;
    std::unique_ptr<TemplateMaster> m_master;  // It refers to the loader's result.
};

}  // namespace LightQz
