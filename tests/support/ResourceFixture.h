#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "data/csv/CsvWrapperManager.h"
#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/data/EnginePlatform.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/PackageManager.h"
#include "resources/update/VersionManager.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Scope.h"
#include "tests/support/Bytes.h"
#include "tests/support/CataloguePack.h"
#include "tests/support/HostFixture.h"

/// The resource service and the services that it needs, as on an Android phone outside development mode, over an empty
/// package. The services are running when the test begins, so it can register further managers and tables.
///
///     AddFile({.id = 40000001, .name = "grass", .type = "tex"}, bundleBytes);
///     LoadCatalogue();
///     const auto grass = Load(40000001);
///
/// `Frames` and `FramesUntil` drive the services.
class ResourceFixture : public HostFixture {
protected:
    ResourceFixture() { StartServices(); }
    ~ResourceFixture() override { StopServices(); }

    static LightQz::ResourceSingleton& Service() { return *LightQz::ResourceSingleton::Inst; }

    /// Adds a row to the catalogue and writes its file into the package, byte for byte.
    void AddFile(CatalogueRow row, const std::vector<uint8_t>& content) {
        runtime::Files::Write(FileOf(row), content);
        row.size = static_cast<int32_t>(content.size());
        catalogue.rows.push_back(std::move(row));
    }
    /// The same for a type whose files are stored as zlib data.
    void AddCompressedFile(CatalogueRow row, const std::vector<uint8_t>& content) {
        AddFile(std::move(row), Compressed(content));
    }
    static std::vector<uint8_t> Compressed(const std::vector<uint8_t>& content) {
        LightQz::RuvoStream stream(content, false);
        stream.CompressToZip();
        return stream.PopBuffer().Take();
    }

    /// Moves the files of these resources from the package to an extra pack that has yet to arrive.
    void MoveToExtraPack(const std::vector<int32_t>& ids) {
        const std::string list = writable + "/pack_desc_v2.Qz";
        Bytes description = Bytes().Text("lqz_pack_desc").Int(3).Byte(0).Byte(1).Byte(1).Int(0, 0, 0);
        description.Int(static_cast<int32_t>(ids.size()));
        for (const int32_t id : ids) {
            description.Int(id);
            extraFiles_.push_back(FileOf(*std::ranges::find(catalogue.rows, id, &CatalogueRow::id)));
            runtime::Files::Move(extraFiles_.back(), extraFiles_.back() + ".later");
        }
        runtime::Files::Write(list, description.all);
        LightQz::PackageManager::Inst->CheckParsePackDescConfig(list);
        LightQz::GlobalConfig::s_bHasExtraPack = true;
    }
    void InstallExtraPack() {
        for (const std::string& file : extraFiles_) {
            runtime::Files::Move(file + ".later", file);
        }
        LightQz::GlobalConfig::s_bExtraPackDownloaded = true;
        Service().FetchFailedAgain();
    }

    /// Writes `catalogue` into the package and loads it as the engine start does.
    void LoadCatalogue() {
        runtime::Files::Write(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
        LightQz::LoadProcess start;
        start.QuestResFileDown("LoadResInfo");
        FramesUntil([&start] {
            start.GetPercent();
            return start.m_bDone || start.FindFailed() != nullptr;
        });
        ASSERT_TRUE(start.m_bDone) << "The catalogue did not load.";
        log.Clear();
    }
    /// Requests a resource and runs frames until its load has ended, successfully or not.
    static std::shared_ptr<LightQz::Resource> Load(int32_t id, LightQz::OnResourceLoaded callback = {}) {
        std::shared_ptr<LightQz::Resource> res = Service().LoadResourceByID(id, std::move(callback));
        if (res != nullptr) {
            FramesUntil([&res] { return res->GetResState() == LightQz::eResourceState::eLoaded || res->HasFailed(); });
        }
        return res;
    }

    /// Creates a service, which the fixture drives and shuts down. Outside `StartServices`, the caller initialises it.
    template <class T>
    T& AddService() {
        T::Inst = new T();
        services_.emplace_back(T::Inst, [](T* service) {
            delete service;
            T::Inst = nullptr;
        });
        driver->RegSingleton(T::Inst);
        return *T::Inst;
    }

    void StartServices() {
        using namespace LightQz;
        GlobalConfig::ResetClock();
        driver.emplace();
        AddService<ThreadPoolSingleton>();
        AddService<CsvWrapperManager>();
        AddService<TextureManager>();
        AddService<ShaderManager>();
        AddService<VersionManager>();
        AddService<PackageManager>();
        AddService<DownLoadHelperManager>();
        AddService<ResourceSingleton>();
        driver->InitSingleton();
        ShaderindexCsv::RegisterCSV();
        driverNode_ = runtime::Node::Create("Services");
        driverNode_->Add<FrameDriver>()->services = &*driver;
    }
    /// Shuts the services down as quitting does.
    void StopServices() {
        if (!driver) {
            return;
        }
        runtime::Destroy(driverNode_.Get());
        driver->UnInitSingleton();
        driver.reset();
        while (!services_.empty()) {
            services_.pop_back();
        }
        runtime::Bundle::Reset();
        LightQz::AnimationCsv::Reset();
        LightQz::GlobalConfig::ResetClock();
    }

    CataloguePack catalogue;
    std::optional<LightQz::SingletonManager> driver;

private:
    struct FrameDriver : runtime::Behaviour {
        void Update() override { services->OnFrame(); }
        void LateUpdate() override { services->LateUpdate(); }
        static void Describe(runtime::TypeInfo<FrameDriver>& type) {
            type.Name("Test.FrameDriver").Base<runtime::Behaviour>();
        }

        LightQz::SingletonManager* services = nullptr;
    };

    std::string FileOf(const CatalogueRow& row) const {
        using LightQz::ResType;
        const std::string_view extension = ResType::Type2ExtString(ResType::String2Type(row.type, true), false);
        return shipped + "/" + row.url + row.name + std::string(extension);
    }

    const runtime::ScopedAssign<bool> develop_{LightQz::GlobalConfig::s_UseDevelop, false};
    const runtime::ScopedAssign<LightQz::eEnginePlatform> platform_{LightQz::PlatformDefine::s_RuntimePlatform,
                                                                    LightQz::eEnginePlatform::eAndroid};
    const runtime::ScopedAssign<int32_t> memory_{runtime::Device::Current().memoryMegabytes, 4096};
    const runtime::ScopedAssign<std::string> writablePath_{LightQz::ResInfo::s_writablePath, writable + "/"};
    const runtime::ScopedAssign<std::string> readonlyPath_{LightQz::ResInfo::s_readonlyPath, shipped + "/"};
    // What loading changes.
    const runtime::ScopedAssign<int32_t> renderObjects_{LightQz::GlobalConfig::s_RenderObjectNums, 0};
    const runtime::ScopedAssign<int32_t> version_{LightQz::GlobalConfig::s_nResVersion, 1};
    const runtime::ScopedAssign<int32_t> versionB_{LightQz::GlobalConfig::s_nResVersionB, 1};
    const runtime::ScopedAssign<bool> extraPack_{LightQz::GlobalConfig::s_bHasExtraPack, false};
    const runtime::ScopedAssign<bool> extraPackDownloaded_{LightQz::GlobalConfig::s_bExtraPackDownloaded, false};
    const runtime::ScopedAssign<decltype(LightQz::GlobalConfig::s_mapResID2Version)> hotfixes_{
        LightQz::GlobalConfig::s_mapResID2Version, std::nullopt};

    std::vector<std::string> extraFiles_;
    std::vector<std::shared_ptr<void>> services_;
    runtime::Ref<runtime::Node> driverNode_;
};
