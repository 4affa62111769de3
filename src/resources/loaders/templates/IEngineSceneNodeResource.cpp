/*
 * Loads a template in time slices and then hands out instances of it. Each call of
 * `_LoadByCustomByTimeOut` goes on where the previous one stopped: it creates the loader if there
 * is none, lets it parse, wraps the parsed result in a master copy and builds that copy. A return
 * of false means that work is left, while true ends the loading, also after a failure. Only a
 * finished master copy sets `m_go`, and `InstantiateSceneNode` clones from that copy.
 */
#include "resources/loaders/templates/IEngineSceneNodeResource.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"
#include "resources/loaders/templates/CombineTemplateLoader.h"
#include "resources/loaders/templates/SplitTemplateLoader.h"
#include "resources/loaders/templates/TemplateMaster.h"

namespace LightQz {

IEngineSceneNodeResource::IEngineSceneNodeResource(std::shared_ptr<ResInfo> row)
    : SceneNodeTreeResource(std::move(row)) {}

IEngineSceneNodeResource::~IEngineSceneNodeResource() = default;

bool IEngineSceneNodeResource::Compress() const {
    const eEnginePlatform platform = PlatformDefine::EngineRuntimePlatform();
    return platform != eEnginePlatform::eAndroid && platform != eEnginePlatform::eIOS && Resource::Compress();
}

void IEngineSceneNodeResource::SetStream(std::shared_ptr<RuvoStream> stream) {
    // An unfinished loader reads the stream that is being replaced. A loaded template keeps its content, because its
    // instances use the meshes and materials.
    if (!IsLoaded()) {
        // The qualified name bypasses virtual dispatch, so this runs exactly the clean-up below
        // and not an override in a derived class.
        IEngineSceneNodeResource::_DestoryRes();
    }
    Resource::SetStream(std::move(stream));
    if (m_Streamdata != nullptr && !HasData()) {
        LDebug::Error("资源不存在 资源" + GetOrgName());
    }
}

bool IEngineSceneNodeResource::_LoadByCustomByTimeOut(double lastFrameTime, float timeOut) {
    if (IsLoaded() || !HasData()) {
        return true;
    }
    if (m_templateLoader == nullptr) {
        CreateLoader();
    }
    // A master copy exists only once parsing has succeeded, so later slices skip the parser and
    // just continue the building.
    if (m_master == nullptr) {
        if (!m_templateLoader->ProceedParsing(lastFrameTime, timeOut)) {
            return false;
        }
        if (!m_templateLoader->IsVaild() || !m_templateLoader->GetResult().IsTree()) {
            LDebug::Error("template加载失败 " + GetOrgName());
            // True without setting `m_go`: the work is over, though there is no content.
            return true;
        }
        m_master = std::make_unique<TemplateMaster>(GetOrgName(), m_templateLoader->GetResult());
    }
    if (!m_master->_TimeOutInstantiateTemplate(lastFrameTime, timeOut)) {
        return false;
    }
    m_go = m_master->Root();
    return true;
}

void IEngineSceneNodeResource::CreateLoader() {
    if (Row().m_ResExr == 1) {
        m_templateLoader = std::make_unique<CombineTemplateLoader>(GetOrgName(), m_Streamdata.get(), false);
    } else {
        m_templateLoader = std::make_unique<SplitTemplateLoader>(GetOrgName(), m_Streamdata.get(), false, false);
    }
    RelatedResources dependencies;
    dependencies.AddDependenciesOf(*this);
    m_templateLoader->SetRelatedResources(std::move(dependencies));
}

runtime::Object* IEngineSceneNodeResource::InstantiateSceneNode(eCullLayerDefine layer) {
    if (m_master == nullptr || !IsLoaded()) {
        throw runtime::NullReferenceError("The template " + name() + " is not loaded!");
    }
    runtime::Node* instance = m_master->Instantiate(layer);
    // Runs only after the clone exists, so an exception from `Instantiate` skips it. Its return
    // value is not used.
    Resource::InstantiateSceneNode(layer);
    return instance;
}

void IEngineSceneNodeResource::ComBinScenenode1(runtime::Object* obj, eCullLayerDefine /*layer*/) {
    auto* node = dynamic_cast<runtime::Node*>(obj);
    if (node == nullptr) {
        throw runtime::ArgumentError("An instance of the template " + name() + " must be a node");
    }
    node->SetActive(true);
}

void IEngineSceneNodeResource::_DestoryRes() {
    m_go = nullptr;
    // The master copy refers to the loader's result, so it has to go before the loader does.
    // Moving the loader into a local then empties the member, and a later load creates a fresh
    // one.
    m_master = nullptr;
    if (const std::unique_ptr<TemplateLoader> loader = std::move(m_templateLoader)) {
        loader->Destroy();
    }
}

}  // namespace LightQz
