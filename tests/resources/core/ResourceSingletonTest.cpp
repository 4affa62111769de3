#include <gmock/gmock.h>

#include "tests/resources/core/ProbeResource.h"
#include "tests/support/Allocations.h"

using namespace LightQz;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ResourceService : public ProbeFixture {
protected:
    /// Requests a resource that needs no fetch, so that its parsing starts in the next frame.
    std::shared_ptr<ProbeResource> RequestWithoutFetch(int32_t id, ProbeResource::Mode mode) {
        const auto row = std::make_shared<ResInfo>("probe", "res/", 1, kProbeType, 0, id);
        row->m_ResExr = mode;
        return std::static_pointer_cast<ProbeResource>(Service()._ImpLoadResourceByID(row, Recorder()));
    }
};
using ResourceServiceThreads = ResourceService;

constexpr ProbeResource::Mode kProbeModes[] = {ProbeResource::AtOnce, ProbeResource::Parallel, ProbeResource::Sliced};

TEST_F(ResourceServiceThreads, LoadsAFileOfThePackageInEachWayOfParsing) {
    for (const auto mode : kProbeModes) {
        AddProbe(1000 + mode, mode, "content");
    }
    LoadCatalogue();
    for (const auto mode : kProbeModes) {
        const int32_t id = 1000 + mode;
        notified.clear();
        const auto first = Service().LoadResourceByID(id, Recorder());
        const auto second = Load(id, Recorder());
        EXPECT_EQ(first, second);
        EXPECT_EQ(static_cast<ProbeResource&>(*first).text, "content");
        EXPECT_EQ(first->GetStream(), nullptr);
        EXPECT_GT(first->GetDownLoadProcess(), 1);

        EXPECT_EQ(Service().LoadResourceByID(id, Recorder()), first);
        Frames(2);
        EXPECT_THAT(notified, ElementsAre(id, id)) << "A request for a loaded resource must not call back.";
        first->OnLoaded(0);
        EXPECT_EQ(notified.size(), 2u) << "A second load, such as that of a new catalogue, must not call back either.";
        EXPECT_EQ(first->GetRef(), 4);
    }
}

TEST_F(ResourceService, PrefersTheCachedFileOfTheRowsVersion) {
    CatalogueRow row = ProbeRow(1000);
    row.version = 3;
    AddCompressedFile(row, {'o', 'l', 'd'});
    runtime::Files::Write(writable + "/res/probe1000_v3.Qz", Compressed({'n', 'e', 'w'}));
    LoadCatalogue();
    EXPECT_EQ(static_cast<ProbeResource&>(*Load(1000)).text, "new");
}

TEST_F(ResourceService, RefusesUnknownIdsAndTypesWithoutAManager) {
    catalogue.rows.push_back({.id = 1000, .name = "book", .type = "xlsxlist"});
    LoadCatalogue();
    EXPECT_EQ(Load(999), nullptr);
    EXPECT_TRUE(log.Contains("错误的资源ID,资源不存在--999"));
    EXPECT_EQ(Load(1000), nullptr);
    EXPECT_TRUE(log.Contains("resMgr 不存在 xlsxlist"));

    ResourceManager* first = &Probes();
    RegisterProbes();
    EXPECT_TRUE(log.Contains("RegManager duplicate "));
    EXPECT_EQ(&Probes(), first);

    Service().Destory();
    EXPECT_EQ(Load(1000), nullptr);
    EXPECT_TRUE(log.Contains("MapResMgr is null, u sister,game exit"));
}

TEST_F(ResourceService, ARequestOverwritesTheWeightAndTheExtraValueOfTheRow) {
    AddProbe(1000);
    LoadCatalogue();
    const auto row = Service().CheckResInfo(1000);
    Service().LoadResourceByID(1000, {}, 9, 77, 5);
    EXPECT_EQ(row->m_DownLoadWeigth, 5);
    Service().LoadResourceByID(1000, {}, -1);
    EXPECT_EQ(row->m_DownLoadWeigth, 0);
    EXPECT_EQ(Service().GetResourceExr(1000), 77);
    EXPECT_EQ(row->m_ResExrobj, runtime::Value(5));
    Service().LoadResourceByID(1000, {}, 0, 0, {}, false, true);
    EXPECT_EQ(Service().GetResourceExr(1000), 0);
}

TEST_F(ResourceServiceThreads, ADamagedOrMissingFileFailsAloneAndNeverCallsBack) {
    std::vector<int32_t> ids;
    for (const auto mode : kProbeModes) {
        const int32_t id = 1000 + 10 * mode;
        AddProbe(id, mode, "bad");
        AddProbe(id + 1, mode, "throw");
        catalogue.rows.push_back(ProbeRow(id + 2, mode));
        ids.insert(ids.end(), {id, id + 1, id + 2});
    }
    AddProbe(2000, ProbeResource::Sliced);
    LoadCatalogue();
    for (const int32_t id : ids) {
        const auto res = Load(id, Recorder());
        Frames();
        EXPECT_TRUE(res->HasFailed()) << id;
        EXPECT_EQ(res->GetResState(), eResourceState::eNoFile) << id;
    }
    EXPECT_TRUE(log.Contains("资源文件已损坏，请检查资源probe1000 uvanim"));
    EXPECT_TRUE(log.Contains("Unexpected end of file"));
    EXPECT_TRUE(log.Contains("probe1002.Qz文件不存在请检查！"));

    Load(2000, Recorder());
    EXPECT_THAT(notified, ElementsAre(2000)) << "The three sliced failures must have freed their slots.";
}

TEST_F(ResourceService, ARequestForAMissingFileKeepsNoReference) {
    catalogue.rows.push_back(ProbeRow(1000));
    LoadCatalogue();
    const auto res = Load(1000);
    EXPECT_EQ(Service().LoadResourceByID(1000, Recorder()), nullptr);
    EXPECT_EQ(res->GetRef(), 2);
}

TEST_F(ResourceService, AFailedResourceIsFetchedAfreshOnceItIsReleased) {
    AddProbe(1000, ProbeResource::AtOnce, "bad");
    catalogue.rows.push_back(ProbeRow(1001));
    LoadCatalogue();
    for (const int32_t id : {1000, 1001}) {
        SCOPED_TRACE(id);
        const auto failed = Load(id);
        EXPECT_TRUE(failed->HasFailed());
        Service().UnLoadResource(failed);
        Frames();
        EXPECT_TRUE(failed->IsDestroyed());

        Service().UnLoadResource(Load(id));
        runtime::Files::Write(writable + "/res/probe" + std::to_string(id) + "_v1.Qz", Compressed({'o', 'k'}));
        EXPECT_TRUE(Load(id)->IsLoaded()) << "A request in the frame of the release must not revive the failure.";
    }
}

TEST_F(ResourceService, ADependencyThatFailedForAMomentIsFetchedWithTheNextLoadOfItsOwner) {
    AddProbe(1000);
    catalogue.rows.push_back(ProbeRow(1001));
    catalogue.AddDependencies(1000, {1001});
    LoadCatalogue();
    const auto owner = Load(1000);
    EXPECT_TRUE(owner->IsLoaded());
    EXPECT_EQ(owner->GetNeedResource(1001), nullptr);
    runtime::Files::Write(writable + "/res/probe1001_v1.Qz", Compressed({'o', 'k'}));
    EXPECT_TRUE(Load(1001)->IsLoaded()) << "The owner must not hold the failure.";

    Service().UnLoadResource(owner);
    const auto again = Load(1000);
    ASSERT_NE(again->GetNeedResource(1001), nullptr);
    EXPECT_TRUE(again->GetNeedResource(1001)->IsLoaded());
}

TEST_F(ResourceService, FailedResourcesWithUsersCanBeFetchedAgain) {
    catalogue.rows = {ProbeRow(1000), ProbeRow(1001)};
    catalogue.AddDependencies(1000, {1001});
    LoadCatalogue();
    const auto owner = Load(1000, Recorder());
    EXPECT_TRUE(owner->HasFailed());
    for (const char* name : {"probe1000", "probe1001"}) {
        runtime::Files::Write(writable + "/res/" + name + "_v1.Qz", Compressed({'o', 'k'}));
    }
    Service().FetchFailedAgain();
    FramesUntil([&] { return owner->IsLoaded(); });
    EXPECT_TRUE(owner->GetNeedResource(1001)->IsLoaded());
    EXPECT_THAT(notified, ElementsAre(1000));
}

TEST_F(ResourceService, CallbacksMayThrowRemoveOthersAndReleaseTheResource) {
    AddProbe(1000);
    LoadCatalogue();
    const auto res = Service().LoadResourceByID(1000, [](Resource&) { throw runtime::Error("first callback"); });
    res->AddEvent(Recorder());
    res->AddEvent([this](Resource& loaded) { loaded.RemoveEvent(Recorder()); });
    res->AddEvent(Recorder());
    res->AddEvent([](Resource& loaded) {
        Service().UnLoadResource(loaded.shared_from_this());
        ResourceSingleton::UnLoadUnRefResource();
    });
    res->AddEvent([this](Resource&) { notified.push_back(0); });
    FramesUntil([&] { return res->IsDestroyed(); });
    EXPECT_TRUE(log.Contains("first callback"));
    EXPECT_THAT(notified, ElementsAre(1000));
}

TEST_F(ResourceService, ThreeResourcesAreParsedInSlicesAtATime) {
    std::vector<std::shared_ptr<ProbeResource>> all;
    for (int32_t id = 1000; id < 1004; ++id) {
        all.push_back(RequestWithoutFetch(id, ProbeResource::Sliced));
    }
    Frames(ProbeResource::kSlices);
    EXPECT_EQ(std::ranges::count(all, ProbeResource::kSlices, &ProbeResource::slices), 3);
    EXPECT_EQ(std::ranges::count(all, 0, &ProbeResource::slices), 1);
    EXPECT_THAT(notified, IsEmpty());
    Frames();
    EXPECT_EQ(notified.size(), 3u);
    Frames(ProbeResource::kSlices + 1);
    EXPECT_EQ(notified.size(), 4u);
}

TEST_F(ResourceService, DeferredResourcesAreStartedEightAFrameAndOnlyOnce) {
    for (int32_t id = 1000; id < 1020; ++id) {
        RequestWithoutFetch(id, ProbeResource::AtOnce);
    }
    const auto stopped = RequestWithoutFetch(1020, ProbeResource::AtOnce);
    Service().StopDownLoad(stopped.get());
    RequestWithoutFetch(1020, ProbeResource::AtOnce);
    for (const std::size_t expected : {8, 16, 20, 20}) {
        Frames();
        EXPECT_EQ(notified.size(), expected);
    }
}

TEST_F(ResourceService, AnUrgentRequestIsFetchedBeforeThoseThatWait) {
    /// Records the order in which the download helpers start their fetches.
    struct Watched : ProbeResource {
        using ProbeResource::ProbeResource;
        std::string GetFullUrl() override {
            if (std::ranges::count(Order(), ResID()) == 0) {
                Order().push_back(ResID());
            }
            return m_strFullUrl;
        }
        static std::vector<int32_t>& Order() {
            static std::vector<int32_t> order;
            return order;
        }
    };
    constexpr int32_t kCount = 20, kHelpers = 4;
    Service().UnRegManager(kProbeType);
    Service().RegManager(kProbeType, std::make_unique<ResourceManagerOf<Watched>>(kProbeType, "watched"));
    for (int32_t id = 1000; id < 1000 + 2 * kCount; ++id) {
        AddProbe(id);
    }
    LoadCatalogue();
    for (const bool parallel : {false, true}) {
        const runtime::ScopedAssign mode(GlobalConfig::s_ResParallelDownLoad, parallel);
        const int32_t first = parallel ? 1000 : 1000 + kCount, urgent = first + kCount - 1;
        notified.clear();
        Watched::Order().clear();
        for (int32_t id = first; id <= urgent; ++id) {
            Service().LoadResourceByID(id, Recorder(), id == urgent ? 0 : 5);
        }
        FramesUntil([&] { return notified.size() == kCount; });
        std::vector<int32_t>& order = Watched::Order();
        EXPECT_LE(std::ranges::find(order, urgent) - order.begin(), kHelpers);
        std::erase(order, urgent);
        EXPECT_TRUE(std::ranges::is_sorted(order));
    }
}

TEST_F(ResourceService, AResourceWaitsForItsDependenciesAndReleasesThem) {
    AddProbe(1000);
    AddProbe(1001, ProbeResource::Sliced);
    AddProbe(1002, ProbeResource::Parallel);
    catalogue.AddDependencies(1000, {1001, 1002});
    LoadCatalogue();
    const auto owner = Service().LoadResourceByID(1000, Recorder(), 4, 0, {}, true);
    EXPECT_EQ(owner->GetResState(), eResourceState::eWaitNeedResources);
    const auto needed = owner->GetNeedResource(1001);
    EXPECT_EQ(needed->GetDownLoadWeigth(), 4);
    EXPECT_TRUE(needed->IsLockResource());
    needed->AddEvent(Recorder());
    FramesUntil([&] { return owner->IsLoaded(); });
    EXPECT_THAT(notified, ElementsAre(1001, 1000));

    Service().UnLockResource(1000);
    EXPECT_FALSE(needed->IsLockResource());
    Frames(2, 0.6);
    EXPECT_TRUE(owner->IsDestroyed());
    EXPECT_FALSE(needed->IsDestroyed());
    Frames(2, 0.6);
    EXPECT_TRUE(needed->IsDestroyed());
}

TEST_F(ResourceService, AResourceIsLoadedWithoutADependencyThatIsUnknownOrDamaged) {
    for (const int32_t id : {1000, 1001}) {
        AddProbe(id);
    }
    AddProbe(1002, ProbeResource::AtOnce, "bad");
    catalogue.AddDependencies(1000, {999});
    catalogue.AddDependencies(1001, {1002});
    LoadCatalogue();
    Load(1000, Recorder());
    EXPECT_TRUE(log.Contains("probe1000 依赖的第1个资源为空"));
    Load(1001, Recorder());
    EXPECT_TRUE(log.Contains("probe1001 is loaded without probe1002, which is missing or damaged"));
    EXPECT_THAT(notified, ElementsAre(1000, 1001));
}

TEST_F(ResourceService, ResourcesThatDependOnEachOtherAreLoadedAllTheSame) {
    for (int32_t id = 1000; id < 1006; ++id) {
        AddProbe(id);
    }
    catalogue.AddDependencies(1000, {1000});
    catalogue.AddDependencies(1001, {1002});
    catalogue.AddDependencies(1002, {1001});
    catalogue.AddDependencies(1003, {1004});
    catalogue.AddDependencies(1004, {1005});
    catalogue.AddDependencies(1005, {1003});
    LoadCatalogue();
    for (const int32_t id : {1000, 1001, 1003}) {
        Load(id, Recorder());
    }
    EXPECT_THAT(notified, ElementsAre(1000, 1001, 1003));
    EXPECT_TRUE(log.Contains("probe1003 is loaded without probe1004, which depends on it"));
}

TEST_F(ResourceService, ADependencyOfAMissingExtraPackIsLeftOut) {
    AddProbe(1000);
    catalogue.AddDependencies(1000, {999});
    LoadCatalogue();
    EXPECT_TRUE(Service().HasResource(999));
    GlobalConfig::s_bHasExtraPack = true;
    EXPECT_FALSE(Service().HasResource(999));
    EXPECT_TRUE(Service().HasResource(1000));
    EXPECT_TRUE(Load(1000)->IsLoaded());
    EXPECT_TRUE(log.Contains("所依赖的资源nullres(resID=999)不存在, 请检查是否配在A包!"));
}

TEST_F(ResourceService, AReleasedResourceIsRevivedWithinItsCacheTimeAndDestroyedAfterIt) {
    AddProbe(1000);
    LoadCatalogue();
    const uint64_t memoryBefore = Resource::s_uTotalSize;
    const auto res = Service().LoadResourceByID(1000);
    EXPECT_FALSE(Probes().UnLoadResource(res)) << "It is still loading.";
    EXPECT_EQ(Load(1000), res);
    EXPECT_EQ(Resource::s_uTotalSize, memoryBefore + 2);

    Service().UnLoadResource(res);
    Frames(1, 0.6);
    EXPECT_EQ(Probes().GetResourcesNums(), 0);
    EXPECT_EQ(Probes().GetReadyToUnloadResourcesNums(), 1);
    EXPECT_EQ(Service().GetResource(1000), res);
    Service().UnLoadResource(res);
    Frames(1, 0.6);
    EXPECT_FALSE(res->IsDestroyed()) << "Reviving must have reset the cache time.";
    Frames(1, 0.6);
    EXPECT_TRUE(res->IsDestroyed());
    EXPECT_EQ(res->ResID(), 0);
    EXPECT_EQ(Resource::s_uTotalSize, memoryBefore);

    const auto fresh = Load(1000);
    Service().UnLoadResource(res);
    EXPECT_EQ(fresh->GetRef(), 2) << "Releasing the old object must not touch the new one.";
}

TEST_F(ResourceService, AResourceThatIsReleasedWhileItLoadsIsDestroyedAfterItsCacheTime) {
    for (const int32_t id : {1000, 1001, 1002}) {
        AddProbe(id, ProbeResource::Sliced);
    }
    AddProbe(1003, ProbeResource::Sliced, "bad");
    catalogue.AddDependencies(1000, {1001});
    LoadCatalogue();
    std::vector<std::shared_ptr<Resource>> all;
    for (const int32_t id : {1000, 1001, 1002, 1003}) {
        all.push_back(Service().LoadResourceByID(id));
        Service().UnLoadResource(all.back());
    }
    EXPECT_EQ(Service().LoadResourceByID(1002), all[2]);
    FramesUntil([&all] { return all[0]->IsLoaded() && all[2]->IsLoaded(); });
    EXPECT_FALSE(all[0]->IsDestroyed());
    Frames(5, 0.6);
    EXPECT_TRUE(all[0]->IsDestroyed());
    EXPECT_TRUE(all[1]->IsDestroyed());
    EXPECT_TRUE(all[3]->IsDestroyed());
    EXPECT_FALSE(all[2]->IsDestroyed());
    Service().UnLoadResource(all[2]);
    Frames(3, 0.6);
    EXPECT_TRUE(all[2]->IsDestroyed());
}

TEST_F(ResourceService, MemoryPressureDestroysReleasedResourcesEvenLockedOnes) {
    for (const int32_t id : {1000, 1001, 1002}) {
        AddProbe(id);
    }
    LoadCatalogue();
    const auto used = Load(1000), locked = Load(1001), released = Load(1002);
    locked->SetLockResource(true);
    Service().UnLoadResource(locked);
    Frames(3, 0.6);
    EXPECT_FALSE(locked->IsDestroyed());
    driver->OnLowMemoryCallback();
    EXPECT_TRUE(locked->IsDestroyed());

    Service().UnLoadResource(released);
    constexpr uint64_t kQuarterOfMemory = 1024'000'000;
    Resource::s_uTotalSize += kQuarterOfMemory;
    Frames();
    Resource::s_uTotalSize -= kQuarterOfMemory;
    EXPECT_TRUE(released->IsDestroyed());
    EXPECT_FALSE(used->IsDestroyed());
}

TEST_F(ResourceService, UnloadingAllTakesOneReferenceFromEachResource) {
    AddProbe(1000);
    AddProbe(1001);
    LoadCatalogue();
    const auto once = Load(1000), twice = Load(1001);
    Load(1001);
    Service().UnLoadAll(false);
    Frames(2, 0.6);
    EXPECT_TRUE(once->IsDestroyed());
    EXPECT_EQ(twice->GetRef(), 2);
    EXPECT_NE(Service().CheckResInfo(1000), nullptr) << "The catalogue is never unloaded.";

    twice->InstantiateSceneNode({});
    twice->InstantiateSceneNode({});
    Service().Destory();
    EXPECT_TRUE(log.Contains("The game is exit but there are still objects not released!probe1001"));
    EXPECT_THAT(Resource::GetMapGame2Resource(), IsEmpty());
}

TEST_F(ResourceService, AnIdleFrameAllocatesNothing) {
    AddProbe(1000);
    AddProbe(1001);
    LoadCatalogue();
    Load(1000);
    Service().UnLoadResource(Load(1001));
    Frames(5, 0.001);

    const Allocations allocations;
    for (int i = 0; i < 50; ++i) {
        runtime::Time::Advance(0.001);
        driver->OnFrame();
        driver->LateUpdate();
    }
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(ResourceServiceThreads, QuittingAtAnyStageDestroysAndFreesEveryResource) {
    constexpr int32_t kFirst = 1000, kEnd = 1012;
    for (int32_t id = kFirst; id < kEnd; ++id) {
        AddProbe(id, kProbeModes[id % 3]);
    }
    catalogue.AddDependencies(1000, {1001, 1002});
    catalogue.AddDependencies(1010, {1011});  // These two form a cycle.
    catalogue.AddDependencies(1011, {1010});
    for (int frames = 0; frames < 25; ++frames) {
        LoadCatalogue();
        std::vector<std::weak_ptr<Resource>> all;
        for (int32_t id = kFirst; id < kEnd; ++id) {
            all.push_back(Service().LoadResourceByID(id, Recorder()));
        }
        int left = frames;
        FramesUntil([&left] { return left-- == 0; });
        notified.clear();
        StopServices();
        EXPECT_TRUE(std::ranges::all_of(all, &std::weak_ptr<Resource>::expired)) << frames;
        EXPECT_EQ(Resource::s_uTotalSize, 0u) << frames;
        EXPECT_THAT(notified, IsEmpty());
        EXPECT_FALSE(log.Contains("impossble"));
        StartServices();
        RegisterProbes();
    }
}

}  // namespace
