/*
 * Implements the path finding cases and the random cells they use. Two of them run a series of
 * searches from one free cell to random cells without moving anything: FindPathCrossBlock looks
 * for blocked stretches in the paths found, and FindPathLost measures time and failures.
 * FindPathBack sends the test role itself on a walk. None of them searches before the current
 * scene has loaded.
 */
#include <algorithm>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/math/MathEx.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Random.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "tools/qa/TestCaseManager.h"

// The cases of TestCaseManager that exercise path finding.

namespace LightQz {

using runtime::Log;
using runtime::ToText;
using runtime::Vec2;
using runtime::Vec3;

namespace {

// The reports spell out the number 100 in their texts, so a new value has to be written there too.
constexpr int kSearchRounds = 100;
constexpr int kMaxCellDraws = 10000;

/// A search between two cells, by the method that a walking display would choose.
struct PathSearch {
    bool UsesAStar() const {
        // Decided by the straight distance between the cells. A distance equal to the limit still
        // uses A*.
        return MathEx::FastDistance(from.x, from.y, to.x, to.y) <= EngineQualitySet::s_MaxAStarDis;
    }
    bool Run(SceneSingleton::Path& path) const {
        // Callers reuse one path for all rounds, so points of the previous search must not remain
        // in it.
        path.Clear();
        return UsesAStar() ? SceneSingleton::Inst->FindPath(from.x, from.y, to.x, to.y, path)
                           : SceneSingleton::Inst->FindRoadPath(from.x, from.y, to.x, to.y, path);
    }

    Vec2 from, to;
};

// Tests each pair of neighbouring points for a free straight line. Three points give the stretches
// 0-1 and 1-2; a path of one point or none has no stretch and crosses nothing.
bool CrossesBlock(const SceneSingleton::Path& path) {
    for (int32_t i = 0; i + 1 < path.Count; ++i) {
        if (Vec3 last; !SceneSingleton::Inst->FindLinePath(path[i].x, path[i].z, path[i + 1].x, path[i + 1].z, last)) {
            return true;
        }
    }
    return false;
}

/// A number of searches for each of the two methods.
struct SearchCount {
    // The conditional yields the counter itself and not a copy, so the increment reaches the
    // member.
    void Add(const PathSearch& search) { ++(search.UsesAStar() ? aStar : road); }
    std::string Report() const { return ",其中A星寻路：" + ToText(aStar) + "次，路点寻路：" + ToText(road) + "次。"; }

    int32_t aStar = 0, road = 0;
};

std::string Coordinates(Vec2 cell) {
    return ToText(cell.x) + "," + ToText(cell.y);
}

std::string Coordinates(Vec3 point) {
    return ToText(point.x) + "," + ToText(point.y) + "," + ToText(point.z);
}

}  // namespace

Vec2 TestCaseManager::DrawCell() {
    const MapCsv::Row map =
        CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap)->GetMapCsv(SceneSingleton::Inst->GetCurTerrainID());
    // Without a row for the current map the result is (0, 0).
    if (map == nullptr) {
        return {};
    }
    return {static_cast<float>(runtime::Random::Range(0, map->iSize_W)),
            static_cast<float>(runtime::Random::Range(0, map->iSize_H))};
}

Vec2 TestCaseManager::DrawFreeCell() {
    // The limit ends the loop on a map where no cell can be reached.
    for (int draw = 0; draw < kMaxCellDraws; ++draw) {
        if (const Vec2 cell = DrawCell(); SceneSingleton::Inst->CanArrive(cell.x, cell.y)) {
            return cell;
        }
    }
    Log::Warning("No free cell was found in " + ToText(kMaxCellDraws) + " draws, so the test uses (0, 0).");
    return {};
}

void TestCaseManager::FindPathCrossBlock(const Param& param) {
    WarnOfIgnoredParam(IsGiven(param));
    if (!SceneSingleton::Inst->IsCurActiveSceneLoaded()) {
        return;
    }
    const Vec2 start = DrawFreeCell();
    SceneSingleton::Path path;
    std::string report;
    for (int round = 0; round < kSearchRounds; ++round) {
        // The target is any cell, walkable or not, so searches may fail. Those are passed over,
        // because CrossesBlock runs only after a successful search.
        const PathSearch search{start, DrawCell()};
        if (search.Run(path) && CrossesBlock(path)) {
            report += (search.UsesAStar() ? "A星寻路:从(" : "路点寻路:从(") + Coordinates(start) + ") 寻路到(" +
                      Coordinates(search.to) + ")遇到阻挡";
        }
    }
    Log::Warning("寻路测试100次：" + (report.empty() ? "寻路测试100次，没有找到穿梭阻挡的情况" : report));
}

void TestCaseManager::FindPathBack(const Param& param) {
    DisplayObjectQz* role = MainRole();
    if (role == nullptr || !SceneSingleton::Inst->IsCurActiveSceneLoaded()) {
        return;
    }
    const Vec2 cell = DrawFreeCell();
    // A cell keeps the map's z in its y: cell (12, 7) becomes the point (12, 0, 7).
    const Vec3 end{cell.x, 0, cell.y};
    Vec3 start;
    role->GetPosValue(start);
    // Text that does not parse as a number gives 30.
    role->Go(end, runtime::ParseFloat(param.value_or("")).value_or(30), 0.3f);
    Log::Warning("寻路折返测试：：： 起始点:(" + Coordinates(start) + "),结束点(" + Coordinates(end) + ")");
}

void TestCaseManager::FindPathLost(const Param& param) {
    WarnOfIgnoredParam(IsGiven(param));
    if (!SceneSingleton::Inst->IsCurActiveSceneLoaded()) {
        return;
    }
    const Vec2 start = DrawFreeCell();
    SceneSingleton::Path path;
    SearchCount all, from50, from100, failed;
    int64_t longest = 0;
    for (int round = 0; round < kSearchRounds; ++round) {
        const PathSearch search{start, DrawCell()};
        const double before = runtime::Time::Real();
        const bool found = search.Run(path);
        const int64_t milliseconds = runtime::ToInt64((runtime::Time::Real() - before) * 1000);
        all.Add(search);
        if (!found) {
            failed.Add(search);
        }
        // The two counters do not overlap: 49 ms enters neither, 70 ms enters from50, and 120 ms
        // enters from100 alone. Failed searches are timed and counted here as well.
        if (milliseconds >= 50) {
            (milliseconds >= 100 ? from100 : from50).Add(search);
        }
        longest = std::max(longest, milliseconds);
    }
    Log::Warning("寻路测试100次" + all.Report() + "寻路超过50毫秒" + from50.Report() + "寻路超过100毫秒" +
                 from100.Report() + "寻路失败次数" + failed.Report() + "最长耗时:" + ToText(longest));
}

}  // namespace LightQz
