/*
 * Runs QA cases against a started client. Each listed case carries the name of an operation, which
 * TestCaseByID looks up in a table of member functions and calls with an optional text argument.
 * The role cases share one test role, which touches also steer once PnEngineInitOK has registered
 * a touch state. An effect goes from PlayEffect through a load callback to AddEffect, which stores
 * it until RemoveEffect or the manager's end drops it.
 */
#include "tools/qa/TestCaseManager.h"

#include <string_view>
#include <utility>

#include "bridge/EngineBridge.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "resources/tables/UIInfoCsv.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/DebugGui.h"
#include "scene/core/SceneSingleton.h"
#include "ui/input/touch/TouchManager.h"
#include "ui/input/touch/TouchState.h"

namespace LightQz {

using runtime::Bind;
using runtime::Log;
using runtime::Vec3;

namespace {

constexpr int32_t kTestRoleDisplay = 206001700;
constexpr int32_t kStandEvent = 0, kWalkEvent = 21;

// A table that exists but holds no rows counts as not loaded, so the checks report it as a failure
// too.
bool HasRows(int32_t tableID) {
    const std::shared_ptr<CsvWrapper> table = CsvWrapperManager::Inst->GetOrCreateCsv(tableID);
    return table != nullptr && table->LoadedRows() > 0;
}

}  // namespace

// The last string of each case must match a name in TestCaseByID's table letter for letter. Two
// cases may share an operation, as 40 and 42 do with FindPathBack.
TestCaseManager::TestCaseManager(EngineBridge* engine)
    : m_groupList{{1, "地图"}, {2, "角色"}, {3, "特效"}, {4, "寻路"}, {5, "其他"}},
      m_caseList{
          {10, "加载全部配置", 1, "LoadAllCsvCheck"},
          {11, "加载地图1", 1, "LoadScene1"},
          {12, "加载地图2", 1, "LoadScene2"},
          {13, "弱网下换地图", 1, "TestError"},
          {21, "加载角色", 2, "LoadRole"},
          {22, "角色换装", 2, "ChangeEquip"},
          {23, "角色释放技能", 2, "TestWait"},
          {24, "删除角色", 2, "DestroyRole"},
          {30, "播放特效1", 3, "PlayEffect1"},
          {31, "播放特效2", 3, "PlayEffect2"},
          {32, "依次删除特效", 3, "RemoveEffect"},
          {40, "寻路折返", 4, "FindPathBack"},
          {41, "穿越阻挡", 4, "FindPathCrossBlock"},
          {42, "寻路到阻挡点", 4, "FindPathBack"},
          {43, "寻路卡顿", 4, "FindPathLost"},
          {50, "游戏正常退出对象的释放", 5, "TestError"},
      },
      m_Engine(&runtime::Required(engine)) {}

void TestCaseManager::OnDestroyed() {
    // The touch state calls back into this object, so it has to be unregistered before the object
    // goes away. Without PnEngineInitOK there is nothing to unregister.
    if (_tmsst != nullptr && TouchManager::Inst != nullptr) {
        TouchManager::Inst->UnRegTouchState(_tmsst->m_handle);
    }
    m_effectLoads.clear();
    m_effList.clear();
    m_firstEffects = {};
}

void TestCaseManager::TestCaseByID(const TestCaseStruct& tcs, const Param& param) {
    using Self = TestCaseManager;
    // An operation can be reached by name only through a row here, so a new one needs its
    // declaration, its row and a case that names it.
    static constexpr std::pair<std::string_view, void (Self::*)(const Param&)> kOperations[] = {
        {"LoadAllCsvCheck", &Self::LoadAllCsvCheck},
        {"LoadFloatString", &Self::LoadFloatString},
        {"LoadScene1", &Self::LoadScene1},
        {"LoadScene2", &Self::LoadScene2},
        {"TestError", &Self::TestError},
        {"TestWait", &Self::TestWait},
        {"LoadRole", &Self::LoadRole},
        {"ChangeEquip", &Self::ChangeEquip},
        {"DestroyRole", &Self::DestroyRole},
        {"PlayEffect1", &Self::PlayEffect1},
        {"PlayEffect2", &Self::PlayEffect2},
        {"RemoveEffect", &Self::RemoveEffect},
        {"FindPathCrossBlock", &Self::FindPathCrossBlock},
        {"FindPathBack", &Self::FindPathBack},
        {"FindPathLost", &Self::FindPathLost},
    };
    for (const auto& [name, operation] : kOperations) {
        if (name == tcs.sMethod) {
            (this->*operation)(param);
            return;
        }
    }
    // An unknown name changes nothing and ends in this warning.
    Log::Warning("没有找到处理方法" + tcs.sMethod);
}

void TestCaseManager::WarnOfIgnoredParam(bool ignored) {
    if (ignored) {
        Log::Warning("该方法对参数没有做任何处理");
    }
}

void TestCaseManager::TestError(const Param& /*param*/) {
    Log::Warning("请手动测试");
}

void TestCaseManager::TestWait(const Param& /*param*/) {
    Log::Warning("接口还未实现，请补充");
}

// Tables and maps ------------------------------------------------------------------------------------------------

void TestCaseManager::LoadAllCsvCheck(const Param& param) {
    using namespace eAllCSV;
    static constexpr std::pair<int32_t, const char*> kTables[] = {
        {eResinfo, "eResinfo"},
        {eAnimation, "eAnimation"},
        {eDisplay, "eDisplay"},
        {eMap, "eMap"},
        {ePhotoStage, "ePhotoStage"},
        {eObjectAnimationResID, "eObjectAnimationResID"},
        {eResourceReleaseship, "eResourceReleaseship"},
        {eVirtualPoint, "eVirtualPoint"},
        {eShaderIndex, "eShaderIndex"},
        {ePostEffect, "ePostEffect"},
        {eUIInfo, "eUIInfo"},
        {eFloatString, "eFloatString"},
        {eFeatureInfo, "eFeatureInfo"},
        {eElementInfo, "eElementInfo"},
        {eCutSceneInfo, "eCutSceneInfo"},
        {eScene2DInfo, "eScene2DInfo"},
        {eCoreEnd, "eCoreEnd"},
    };
    // Tests for the presence of an argument and not for text in it, so an empty string brings the
    // warning as well.
    WarnOfIgnoredParam(param.has_value());
    // Gathers the names of all failing tables, so that one run reports them together. If eMap and
    // eUIInfo fail, the text is "CsveMap,eUIInfo,加载失败".
    std::string failed;
    for (const auto& [id, name] : kTables) {
        if (!HasRows(id)) {
            failed.append(name).append(",");
        }
    }
    Log::Warning(failed.empty() ? "Csv全部加载成功!" : "Csv" + failed + "加载失败");
}

void TestCaseManager::LoadFloatString(const Param& param) {
    WarnOfIgnoredParam(param.has_value());
    Log::Warning(HasRows(eAllCSV::eFloatString) ? "Csv FloatString加载成功" : "Csv FloatString加载失败");
}

void TestCaseManager::LoadScene1(const Param& param) {
    // Only a missing or empty argument selects map 10001. Text that is not a number gives map 0.
    m_Engine->GoToMap(IsGiven(param) ? runtime::ParseInt(*param).value_or(0) : 10001, {50, 0, 50});
}

void TestCaseManager::LoadScene2(const Param& param) {
    m_Engine->Go(IsGiven(param) ? runtime::ParseInt(*param).value_or(0) : 10002);
}

// The role -------------------------------------------------------------------------------------------------------

DisplayObjectQz* TestCaseManager::MainRole() const {
    return m_mainRole && !m_mainRole->IsWillDestroy() ? m_mainRole.Get() : nullptr;  // The game may have deleted it.
}

void TestCaseManager::PnEngineInitOK() {
    // The pointer also serves as the mark that the touch state is registered, so a second call
    // does not register another one.
    if (_tmsst == nullptr) {
        _tmsst = std::make_shared<TouchState>(eInputTouchState::eTC_Began, TouchState::kAnyFinger);
        _tmsst->m_touchEvent = Bind<&TestCaseManager::OnTouch>(this);
        runtime::Required(TouchManager::Inst).AutoRegTouchState("demo-touch", _tmsst);
    }
}

bool TestCaseManager::OnTouch(TouchState& /*state*/, Vec3 /*lastPos*/, Vec3 curPos, double /*time*/,
                              float /*deltaTime*/) {
    DisplayObjectQz* role = MainRole();
    Vec3 target;
    runtime::Rect view;
    // The order of the tests matters. Touches meant for the debug panel must not move the role,
    // and `target` may be used only after RayMap has returned true.
    if (role != nullptr && !runtime::DebugGui::HoldsInput() &&
        SceneSingleton::Inst->RayMap(curPos.x, curPos.y, target, view)) {
        role->StopMove();
        role->Go(target, 5.5f, 0.3f);
        // The walk event is sent by hand here. Its counterpart, the stand event, follows in
        // OnMoveEnd, which LoadRole binds to the role.
        role->FastPassEvent(kWalkEvent, {}, {}, {});
    }
    return true;
}

void TestCaseManager::OnMoveEnd(Vec3 /*position*/, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    // The role can be marked for destruction while it still moves, hence the check through
    // MainRole and not through the stored reference.
    if (DisplayObjectQz* role = MainRole()) {
        role->FastPassEvent(kStandEvent, {}, {}, {});
    }
}

void TestCaseManager::LoadRole(const Param& /*param*/) {
    const auto row =
        CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay)->GetDisplayCSV(kTestRoleDisplay);
    // A role that is about to be destroyed does not count, so a new one can be loaded right after
    // the old one was deleted.
    if (MainRole() != nullptr || row == nullptr) {
        return;
    }
    // The value is read back below, where the event tree is switched on with it.
    row->_nAnimTree = 1;
    // Without a current map there are no cells to draw from, so the role is placed at (0, 0).
    const runtime::Vec2 position = SceneSingleton::Inst->GetCurTerrainID() > 0 ? DrawFreeCell() : runtime::Vec2{};
    Pooled<DisplayObjectInfo> request = Take<DisplayObjectInfo>();
    request->_displayID = row->_uID;
    request->_ShaderID = 8;
    request->_vPos = position;
    // The request is moved into the engine and must not be touched after this call. From here on
    // the role is known by its handle.
    const uint32_t handle =
        m_Engine->CreateDisplayObject(std::move(request), 0, {}, {}, {}, Bind<&TestCaseManager::OnMoveEnd>(this));
    m_mainRole = m_Engine->GetDisplayObject(handle);
    if (m_mainRole) {
        m_mainRole->SetUseAnimationEventTree(false, 0);
        m_mainRole->SetUseAnimationEventTree(true, row->_nAnimTree);
        // Must come before SetVIPObject makes the test role the followed object. Read afterwards,
        // the earlier object would be lost, and DestroyRole could not give the camera back to it.
        m_player = ObjectSingleton::Inst->GetDisplayObject(ObjectSingleton::Inst->GetMVPObject());
        m_Engine->SetVIPObject(handle);
    }
}

void TestCaseManager::ChangeEquip(const Param& param) {
    using enum eBoneName;
    if (DisplayObjectQz* role = MainRole()) {
        for (const eBoneName slot :
             {ePart_helmet, ePart_body, eBack, eHead, ePart_leg, ePart_shoes, ePart_hand, eWeapon}) {
            role->ChangeEquipment(IsGiven(param) ? *param : "pre_mg009_11_00", slot, true);
        }
    }
}

void TestCaseManager::DestroyRole(const Param& /*param*/) {
    if (const DisplayObjectQz* role = MainRole()) {
        const uint32_t handle = role->GetDisplayHandle();
        // The camera is handed back only if it still follows the test role and the earlier object
        // is alive. This happens before the deletion, while the test role's handle is still valid.
        if (ObjectSingleton::Inst->GetMVPObject() == handle && m_player && !m_player->IsWillDestroy()) {
            m_Engine->SetVIPObject(m_player->GetDisplayHandle());
        }
        ObjectSingleton::Inst->DeleteDisplayObject(handle);
    }
    // Also reached when MainRole returned null, so the reference to a role that the game deleted
    // is dropped too.
    m_mainRole = nullptr;
}

// Effects --------------------------------------------------------------------------------------------------------

void TestCaseManager::PlayEffect1(const Param& param) {
    PlayEffect(0, IsGiven(param) ? *param : "pre_eff_yzdl_fog01_sm");
}

void TestCaseManager::PlayEffect2(const Param& param) {
    PlayEffect(1, IsGiven(param) ? *param : "pre_eff_klmsm_dahuodui_sm");
}

// `kind` is an index into m_firstEffects and must be 0 or 1.
void TestCaseManager::PlayEffect(std::size_t kind, const std::string& name) {
    const UIInfoCsv::Row row = CsvWrapperManager::Inst->GetCsv<UIInfoCsv>(eAllCSV::eUIInfo)->GetUICSV(name);
    if (row == nullptr) {
        LDebug::Error("ui对象名字无法查找到资源" + name);
        return;
    }
    if (row->iResId == 0) {
        Log::Warning("输入的特效名称有误，请重新输入");
        return;
    }
    // Each load gets its own list entry. List iterators stay valid while other loads are added or
    // erased, so the callback can keep one to find its entry, whatever order the loads end in.
    const auto load = m_effectLoads.emplace(m_effectLoads.end());
    const auto onEnded = [this, kind, load](bool /*loaded*/) {
        // The effect is moved out first because the erase destroys the entry. After that the
        // captured iterator is invalid, so the callback can do its work only once. Its `loaded`
        // argument is ignored: AddEffect drops whatever does not instantiate to a node.
        ResourceUse effect = std::move(*load);
        m_effectLoads.erase(load);
        AddEffect(kind, std::move(effect));
    };
    load->Request(row->iResId, onEnded, 1);
}

// Takes over the effect. On the early return it is destroyed together with the parameter.
void TestCaseManager::AddEffect(std::size_t kind, ResourceUse effect) {
    auto* node = dynamic_cast<runtime::Node*>(effect.Instantiate());
    if (node == nullptr) {
        return;
    }
    if (const DisplayObjectQz* role = MainRole(); role != nullptr && role->GetNode() != nullptr) {
        // The position is copied once, so the effect does not follow a role that walks on. Without
        // a role it stays where it was instantiated.
        node->Transform().SetPosition(role->GetNode()->Transform().Position());
    }
    // Playing effect 1 three times and effect 2 once fills both slots and leaves two instances in
    // the queue.
    if (!m_firstEffects[kind]) {
        m_firstEffects[kind] = std::move(effect);
    } else {
        m_effList.push_back(std::move(effect));
    }
}

void TestCaseManager::RemoveEffect(const Param& /*param*/) {
    // The queue is emptied first, from its oldest end, then slot 0 and then slot 1. With two
    // queued instances and both slots filled, the third call releases slot 0 and the fourth slot
    // 1. This relies on a released slot testing false.
    if (!m_effList.empty()) {
        m_effList.pop_front();
    } else {
        m_firstEffects[m_firstEffects[0] ? 0 : 1].Release();
    }
}

}  // namespace LightQz
