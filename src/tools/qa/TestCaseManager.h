#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "resources/core/ResourceUse.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DisplayObjectQz;
class EngineBridge;
class TouchState;

enum class TestCaseType : int32_t { ENGINE, EDITOR };

struct TestCaseGroup {
    int32_t iGroup = 0;
    std::string sName;
};

struct TestCaseStruct {
    /// Without a method, the case names "TestCaseID" followed by its id.
    TestCaseStruct(int32_t id, std::string name, int32_t group, std::optional<std::string> method = {})
        : sName(std::move(name)), iID(id), iGroup(group), sMethod(method.value_or("TestCaseID" + std::to_string(id))) {}

    std::string sName;
    int32_t iID, iGroup;
    std::string sMethod;
};

/// A harness that runs numbered test cases inside a started client and reports each result as a warning in the log. A
/// QA front end creates it with `runtime::Make`, lists its cases, runs them, and destroys it before the engine.
class TestCaseManager final : public runtime::Object {
public:
    /// The argument of a case. None and the empty string select the case's default.
    using Param = std::optional<std::string>;

    explicit TestCaseManager(EngineBridge* engine);

    /// Call it once the engine has started. From then on, a touch sends the test role to that point of the map.
    void PnEngineInitOK();
    const std::vector<TestCaseGroup>& GetAllCaseGroup() const { return m_groupList; }
    const std::vector<TestCaseStruct>& GetAllCase() const { return m_caseList; }
    /// Runs the operation that the case names.
    void TestCaseByID(const TestCaseStruct& tcs, const Param& param);

    /// Null while there is no test role.
    DisplayObjectQz* MainRole() const;

private:
    bool IsAsset() const override { return false; }
    void OnDestroyed() override;

    // The operations: TestCaseManager.cpp.
    void LoadAllCsvCheck(const Param& param);
    void LoadFloatString(const Param& param);
    void LoadScene1(const Param& param);
    void LoadScene2(const Param& param);
    void TestError(const Param& param);
    void TestWait(const Param& param);
    void LoadRole(const Param& param);
    void ChangeEquip(const Param& param);
    void DestroyRole(const Param& param);
    void PlayEffect1(const Param& param);
    void PlayEffect2(const Param& param);
    void RemoveEffect(const Param& param);
    // Path finding: TestCaseManagerPaths.cpp.
    void FindPathCrossBlock(const Param& param);
    void FindPathBack(const Param& param);
    void FindPathLost(const Param& param);

    static bool IsGiven(const Param& param) { return param && !param->empty(); }
    static void WarnOfIgnoredParam(bool ignored);
    /// A random cell of the current map, as x and z.
    static runtime::Vec2 DrawCell();
    /// A random cell that can be walked on. If many draws find none, it logs that and returns (0, 0).
    static runtime::Vec2 DrawFreeCell();

    bool OnTouch(TouchState& state, runtime::Vec3 lastPos, runtime::Vec3 curPos, double time, float deltaTime);
    void OnMoveEnd(runtime::Vec3 position, int32_t useID, const runtime::Value& userData);
    void PlayEffect(std::size_t kind, const std::string& name);
    void AddEffect(std::size_t kind, ResourceUse effect);

    std::vector<TestCaseGroup> m_groupList;
    std::vector<TestCaseStruct> m_caseList;
    EngineBridge* m_Engine;
    std::shared_ptr<TouchState> _tmsst;
    runtime::Ref<DisplayObjectQz> m_mainRole;
    runtime::Ref<DisplayObjectQz> m_player;     // whom the camera followed before the test role
    std::list<ResourceUse> m_effectLoads;       // effects that are still loading
    std::array<ResourceUse, 2> m_firstEffects;  // the first instance of each of the two effects
    std::deque<ResourceUse> m_effList;          // all further instances, the oldest first
};

}  // namespace LightQz
