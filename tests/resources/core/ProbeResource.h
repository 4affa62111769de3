#pragma once

#include <atomic>

#include "tests/support/ResourceFixture.h"

/// A resource for tests of the service. Its file is a word: "bad" fails to parse, "throw" makes the parser throw, and
/// anything else loads. The extra value of its row chooses how it is parsed.
class ProbeResource : public LightQz::Resource {
public:
    enum Mode : int32_t { AtOnce, Parallel, Sliced };
    static constexpr int kSlices = 3;

    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return loaded_; }
    bool IsSupportParallel() const override { return Row().m_ResExr == Parallel; }
    bool IsSupportTimeOutLoad() const override { return Row().m_ResExr == Sliced; }
    void LoadCustomByParallel(const runtime::Value&) override { LoadCustom(); }
    void OnLoaded(int32_t nUseData) override {
        loaded_ = parsed_;
        Resource::OnLoaded(nUseData);
    }

    std::string text;
    int slices = 0;

protected:
    bool _LoadByCustom() override {
        if (HasData()) {
            text = m_Streamdata->ReadNumString(m_Streamdata->Length());
        }
        if (text == "throw") {
            throw runtime::ParseError("Unexpected end of file");
        }
        parsed_ = text != "bad" && GetResState() != LightQz::eResourceState::eNoFile;
        return parsed_;
    }
    bool _LoadByCustomByTimeOut(double, float) override {
        if (++slices < kSlices) {
            return false;
        }
        _LoadByCustom();
        return true;
    }
    void _DestoryRes() override {
        text.clear();
        loaded_ = false;
    }

private:
    bool parsed_ = false;
    bool loaded_ = false;
};

/// The resource services with a manager for `ProbeResource`, which has a cache time of 1 second.
class ProbeFixture : public ResourceFixture {
protected:
    ProbeFixture() { RegisterProbes(); }

    static void RegisterProbes() {
        using namespace LightQz;
        Service().RegManager(kProbeType, std::make_unique<ResourceManagerOf<ProbeResource>>(
                                             kProbeType, "probe", ResourceManager::AutoUnload::Yes, 1.0f));
    }
    static LightQz::ResourceManager& Probes() { return *Service().GetManager(kProbeType); }

    static CatalogueRow ProbeRow(int32_t id, ProbeResource::Mode mode = ProbeResource::AtOnce) {
        return {.id = id, .name = "probe" + std::to_string(id), .type = "uvanim", .extra = mode};
    }
    void AddProbe(int32_t id, ProbeResource::Mode mode = ProbeResource::AtOnce, std::string_view text = "ok") {
        AddCompressedFile(ProbeRow(id, mode), {text.begin(), text.end()});
    }
    /// A callback that appends the id of the loaded resource to `notified`.
    LightQz::OnResourceLoaded Recorder() { return runtime::Bind<&ProbeFixture::Record>(this); }

    static constexpr LightQz::eResType kProbeType = LightQz::eResType::eUVAnim;
    std::vector<int32_t> notified;

private:
    void Record(LightQz::Resource& res) { notified.push_back(res.ResID()); }
};
