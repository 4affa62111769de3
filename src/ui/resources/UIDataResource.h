#pragma once

#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "resources/core/ResourceManager.h"
#include "resources/loaders/templates/SceneNodeTreeResource.h"

namespace LightQz {

class ResourceSingleton;
class TemplateMaster;
struct TemplateDataBundle;

/// One built UI of the UI data. Its user resolves the resource ids with `UIData->LoadRelativeResource` and then makes
/// instances with `UIInstantiates->Instantiate`. The pointers are valid until the resource is destroyed.
struct UIInstBundle {
    const TemplateMaster* UIInstantiates = nullptr;
    TemplateDataBundle* UIData = nullptr;
};

/// The file that holds the templates of all UIs in the token-stream format, by UI id. The resource service loads it on
/// the web platforms. A UI is parsed and built in time slices, and only once it is requested or listed for
/// pre-building. A damaged UI is logged and never built, and does not affect the others.
class UIDataResource : public SceneNodeTreeResource {
public:
    /// The number of requests that can wait at a time.
    static constexpr std::size_t c_nMaxFirstLoadNum = 5;

    explicit UIDataResource(std::shared_ptr<ResInfo> row);
    ~UIDataResource() override;

    /// Fills the bundle and returns true if the UI is built. Otherwise it queues the UI if there is room, and the
    /// caller asks again in a later frame.
    bool TryGetUIInstBundle(int32_t uiId, UIInstBundle& bundle);
    /// The bundles of the UI ids from 0 to the number of UIs. Those that are not built are empty.
    std::vector<UIInstBundle> GetAllBundles() const;
    /// Has the UI built whenever no request is waiting.
    void AddPreBuildUI(int32_t uiId) { m_vPreBuildUIs.push_back(uiId); }
    /// Sets the seconds that the resource may take in one frame, in place of the service's budget.
    void SetLoadTimeOut(float seconds) { m_fLoadTimeOut = seconds; }
    float UIDataLoadProgress() const { return IsLoaded() ? 1.0f : 0.0f; }

    /// Reads the table of UIs. A table that has been read is kept, because bundles point into it.
    void SetStream(std::shared_ptr<RuvoStream> stream) override;
    /// Whether every UI is built.
    bool IsLoaded() const override { return m_bHasStream && m_nLoadedUINum == m_uis.size(); }
    bool LoadCustomByTimeOut(double lastFrameTime, float timeOut) override;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}

protected:
    /// Returns true when no UI is left to build.
    bool _LoadByCustomByTimeOut(double lastFrameTime, float timeOut) override;
    void _DestoryRes() override;

private:
    struct StoredUI;

    /// Logs an unknown id and returns null.
    StoredUI* FindUI(int32_t uiId) const;
    /// Returns false if the time ran out before the UI was built or found to be damaged.
    bool Build(StoredUI& ui, double lastFrameTime, float timeOut);

    /// Each UI keeps its own progress, so a request can interrupt a UI that is being pre-built.
    std::unordered_map<int32_t, std::unique_ptr<StoredUI>> m_uis;
    std::deque<int32_t> m_vFirstLoadUIs;  // The requests, which are served first.
    std::deque<int32_t> m_vPreBuildUIs;
    std::size_t m_nLoadedUINum = 0;
    std::size_t m_damagedCount = 0;
    float m_fLoadTimeOut = 3;
    bool m_bHasStream = false;
};

class UIDataResourceManager : public ResourceManagerOf<UIDataResource> {
public:
    UIDataResourceManager() : ResourceManagerOf(eResType::eUIData, "uidata", AutoUnload::Yes, 10) {}
};

/// Asks the UI data resource of the service. Returns false on the platforms that have none.
bool TryGetUIInstBundle(const ResourceSingleton& service, int32_t uiIndex, UIInstBundle& bundle);

}  // namespace LightQz
