// Loading a catalogue of 200,000 rows when the engine starts, against one of 50,000, and replacing it by an update. A
// worker parses it, so no frame of the loading screen may take longer than the limit.

#include "bench/Ratio.h"
#include "bench/TemporaryFolder.h"
#include "bench/ThreadTime.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResInfoResourceManager.h"
#include "tests/support/UpdateFixture.h"

namespace {

constexpr double kLongestFrame = 5;  // milliseconds
// Only the small catalogue fits into a processor's cache. Work that grows with the square of the rows comes out at 16.
constexpr double kLinear = 10;

class EngineStart : UpdateFixture {
public:
    EngineStart() { Unload(); }

    /// Writes the catalogue into a package folder of its own, which it returns.
    std::string MakePackage(int rows) {
        for (int i = static_cast<int>(catalogue.rows.size()); i <= rows; ++i) {
            catalogue.rows.push_back({.id = 20000000 + i,
                                      .name = "monster_" + std::to_string(i) + "_body",
                                      .type = "model",
                                      .url = "role/monster/" + std::to_string(i / 100) + "/",
                                      .size = 1000 + i});
        }
        const std::string folder = shipped + "/" + std::to_string(rows) + "/";
        runtime::Files::Write(folder + "bytes/resinfo.bytes", Compressed(catalogue.Build()));
        return folder;
    }

    /// Lowers `longestFrame` to that of this load if it is shorter, so that the load that the machine has disturbed
    /// least counts. The result unloads the catalogue, outside the measured time.
    auto Load(const std::string& package, double& longestFrame) {
        LightQz::ResInfo::s_readonlyPath = package;
        LightQz::LoadProcess start;
        start.QuestResFileDown("LoadResInfo");
        RunUntil(longestFrame, [&] {
            start.GetPercent();
            return start.m_bDone || start.FindFailed() != nullptr;
        });
        rows = LightQz::ResourceSingleton::Inst->GetResInfoManager()->GetCsv()->m_mapResinfo.size();
        return runtime::ScopeExit([this] { Unload(); });
    }

    /// Installs the package and updates it to a version in which no row but the catalogue's own differs. Lowers
    /// `longestFrame` like `Load`.
    bool Update(const std::string& package, double& longestFrame) {
        LightQz::ResInfo::s_readonlyPath = package;
        if (served.empty()) {
            PublishDiff("a", 1, 2, {PacketWriter::Write({CatalogueFile(2, {})})});
        }
        Install();
        StartAgain();
        Check();
        Start();
        RunUntil(longestFrame, [this] { return outcome.has_value(); });
        return outcome == kSuccess;
    }

    std::size_t rows = 0;  // After the last load.

private:
    void TestBody() override {}

    void Unload() {
        StopServices();
        StartServices();
    }
    static void RunUntil(double& longestFrame, const std::function<bool()>& isDone) {
        double frameStart = ThreadMilliseconds(), longest = 0;
        FramesUntil([&] {
            const bool done = isDone();
            const double now = ThreadMilliseconds();
            longest = std::max(longest, now - std::exchange(frameStart, now));
            return done;
        });
        longestFrame = std::min(longestFrame, longest);
    }
};

}  // namespace

int main() {
    const TemporaryFolder folder;
    EngineStart engine;
    const std::string small = engine.MakePackage(50000), large = engine.MakePackage(200000);
    double longestFrame = 1e9, longestOfUpdate = 1e9, ignored = 0;
    bool ok = WithinRatio(
        "200,000 rows", kLinear, [&] { return engine.Load(large, longestFrame); },
        [&] { return engine.Load(small, ignored); });
    ok &= engine.rows >= 50000;
    for (int i = 0; i < 20 && longestOfUpdate > kLongestFrame; ++i) {  // A busy machine disturbs most updates.
        ok = engine.Update(large, longestOfUpdate) && ok;
    }
    std::printf("The longest frame takes %.1f ms at the start and %.1f ms in an update (at most %.1f).\n", longestFrame,
                longestOfUpdate, kLongestFrame);
    return ok && std::max(longestFrame, longestOfUpdate) <= kLongestFrame ? 0 : 1;
}
