#pragma once

#include <memory>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "resources/core/Resource.h"

namespace LightQz {

/// Base of the mesh and joint resources, whose file is one section that a `Loader` reads without touching the runtime.
/// It is read on a worker, or in a parse slot where the platform has no workers. A subclass takes its content from the
/// loader in `OnLoaded`, and `IsLoaded` must not look at the loader, which the worker may be using.
template <class Loader>
class SectionResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsSupportTimeOutLoad() const override { return true; }
    bool IsSupportParallel() const override { return !GlobalConfig::s_PlatformFlash; }

    /// An empty file gets no loader.
    void SetStream(std::shared_ptr<RuvoStream> stream) override {
        Resource::SetStream(std::move(stream));
        if (HasData()) {
            DestroyLoader();
            m_loader = std::make_unique<Loader>(GetOrgName(), m_Streamdata.get(), ParseAtOnce());
        }
    }
    void LoadCustomByParallel(const runtime::Value& /*state*/) override { _LoadByCustom(); }

    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    /// Whether the loader ignores the time budget.
    virtual bool ParseAtOnce() const = 0;

    bool _LoadByCustom() override {
        while (!_LoadByCustomByTimeOut(0, 0)) {
        }
        return IsParsed();
    }
    bool _LoadByCustomByTimeOut(double lastFrameTime, float timeOut) override {
        return m_loader == nullptr || m_loader->ProceedParsing(lastFrameTime, timeOut);
    }
    void _DestoryRes() override { DestroyLoader(); }
    bool IsParsed() const { return m_loader != nullptr && m_loader->IsComplete(); }

    std::unique_ptr<Loader> m_loader;

private:
    void DestroyLoader() {
        if (const std::unique_ptr<Loader> loader = std::move(m_loader)) {
            loader->Destroy();
        }
    }
};

}  // namespace LightQz
