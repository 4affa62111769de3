/*
 * Turns stage ids into stage objects and hands each active one a world of its own. A stage is
 * built from its table row at the first lookup and then kept in m_vPhotoStages, so its camera
 * settings outlast a deactivation. m_vActivePhotoStages holds plain pointers into that map, and
 * the worlds in use are read from its stages, not recorded separately. m_nLastWorldIndex moves on
 * with an activation and can move back with a deactivation. The operations on one stage look it
 * up, check what they need and pass the call on.
 */
#include "objects/photo/PhotoSingleton.h"

#include <algorithm>
#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/photo/BackRenderPhotoStage.h"
#include "objects/photo/PhotoStageCsv.h"
#include "objects/photo/RenderTargetPhotoStage.h"

namespace LightQz {
namespace {

constexpr std::string_view kCannotTurn = "unable to set direction in an unactive stage";

// Steps through the worlds in a ring: 4 leads to 5, and 11 leads back to 4.
int32_t NextPhotoWorld(int32_t world) {
    return world < PhotoSingleton::c_iPhotoWorldTypeEnd ? world + 1 : PhotoSingleton::c_iPhotoWorldTypeStart;
}

}  // namespace

PhotoSingleton::PhotoSingleton()
    : Singleton(true, eSingletonInitDeclare::ePhotoSingleton, eSingletonDeclare::ePhotoSingleton),
      m_bUseRenderTarget(GlobalConfig::s_PhotoStageUseRenderTarget) {}

// Defined here because the header only declares PhotoStageBase, and the unique_ptrs need the whole
// type to delete the stages.
PhotoSingleton::~PhotoSingleton() = default;

void PhotoSingleton::InitSingleton() {
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<PhotoStageCsv>(eAllCSV::ePhotoStage);
    }
}

void PhotoSingleton::UnInitSingleton() {
    // _DeactiveStage removes the stage from the list, which ends the loop. The list must be empty
    // before the map destroys the stages it points to.
    while (!m_vActivePhotoStages.empty()) {
        _DeactiveStage(*m_vActivePhotoStages.back());
    }
    m_vPhotoStages.clear();
    m_dPhotoStageCsv = nullptr;
}

// Finding stages ------------------------------------------------------------------------------------------------

PhotoStageBase* PhotoSingleton::FindStage(int32_t id) {
    if (const auto found = m_vPhotoStages.find(id); found != m_vPhotoStages.end()) {
        return found->second.get();
    }
    if (m_dPhotoStageCsv == nullptr) {
        m_dPhotoStageCsv = CsvWrapperManager::Inst->GetCsv<PhotoStageCsv>(eAllCSV::ePhotoStage);
    }
    const PhotoStageData* data = m_dPhotoStageCsv != nullptr ? m_dPhotoStageCsv->Find(id) : nullptr;
    if (data == nullptr) {
        return nullptr;
    }
    std::unique_ptr<PhotoStageBase>& stage = m_vPhotoStages[id];
    if (m_bUseRenderTarget) {
        stage = std::make_unique<RenderTargetPhotoStage>(*data);
    } else {
        stage = std::make_unique<BackRenderPhotoStage>(*data);
    }
    return stage.get();
}

PhotoStageBase* PhotoSingleton::GetPhotoStage(int32_t id) {
    PhotoStageBase* stage = FindStage(id);
    if (stage == nullptr) {
        LDebug::Error("不存在此photoStage");
    }
    return stage;
}

PhotoStageBase* PhotoSingleton::GetActiveStage(int32_t id, std::string_view message) {
    PhotoStageBase* stage = GetPhotoStage(id);
    if (stage != nullptr && !stage->IsActive()) {
        LDebug::Error(message);
        return nullptr;
    }
    return stage;
}

// Activation ----------------------------------------------------------------------------------------------------

int32_t PhotoSingleton::ActiveStage(int32_t id) {
    PhotoStageBase* stage = GetPhotoStage(id);
    if (stage == nullptr) {
        return -1;
    }
    if (!stage->IsActive()) {
        return _ActiveStage(*stage);
    }
    // An active stage keeps its world, and its present index is returned. Indexes shift: with A, B
    // and C active, deactivating A moves B from 1 to 0.
    return static_cast<int32_t>(std::ranges::find(m_vActivePhotoStages, stage) - m_vActivePhotoStages.begin());
}

int32_t PhotoSingleton::_ActiveStage(PhotoStageBase& stage) {
    if (m_vActivePhotoStages.size() >= kMaxActiveStages) {
        LDebug::Error("不能申请更多拍照场景,同一时刻最多7个目前。");
        return -1;
    }
    int32_t world = m_nLastWorldIndex;
    // Ends because at most 6 of the 8 worlds are taken at this point. With m_nLastWorldIndex at 11
    // and the worlds 11 and 4 taken, it settles on 5.
    while (IsOccupied(world)) {
        world = NextPhotoWorld(world);
    }
    // Comes before the bookkeeping, so that an exception from Active leaves the list and the
    // search start as they were.
    stage.Active(static_cast<eWorldType>(world));
    m_nLastWorldIndex = NextPhotoWorld(world);
    m_vActivePhotoStages.push_back(&stage);
    return static_cast<int32_t>(m_vActivePhotoStages.size()) - 1;
}

bool PhotoSingleton::IsOccupied(int32_t world) const {
    return std::ranges::find(m_vActivePhotoStages, static_cast<eWorldType>(world), &PhotoStageBase::StageWorldType) !=
           m_vActivePhotoStages.end();
}

void PhotoSingleton::DeactiveStage(int32_t id) {
    // An inactive stage has no world to give back, and _DeactiveStage could store its eMaxWorld as
    // the search start.
    if (PhotoStageBase* stage = GetPhotoStage(id); stage != nullptr && stage->IsActive()) {
        _DeactiveStage(*stage);
    }
}

void PhotoSingleton::_DeactiveStage(PhotoStageBase& stage) {
    // Read before Deactive, which resets it to eMaxWorld.
    const auto world = static_cast<int32_t>(stage.StageWorldType());
    std::erase(m_vActivePhotoStages, &stage);
    // The stage has already left the list, so its own world counts as free. With 4, 5 and 6 in use
    // and the search at 7, releasing 5 moves the search back to 5. Releasing 11 while the search
    // stands at a free 4 leaves it there.
    if (world < m_nLastWorldIndex || IsOccupied(m_nLastWorldIndex)) {
        m_nLastWorldIndex = world;
    }
    stage.Deactive();
}

void PhotoSingleton::SwitchStage(int32_t activeIndex, int32_t id) {
    if (activeIndex < 0 || std::cmp_greater_equal(activeIndex, m_vActivePhotoStages.size())) {
        ActiveStage(id);
        return;
    }
    PhotoStageBase* stage = GetPhotoStage(id);
    PhotoStageBase& old = *m_vActivePhotoStages[activeIndex];
    if (stage == nullptr || stage == &old) {
        return;
    }
    // A stage that is already active keeps its own world, so only the old one goes.
    if (stage->IsActive()) {
        _DeactiveStage(old);
        return;
    }
    const eWorldType world = old.StageWorldType();
    // Must run before old.Deactive(), because a render-target stage gives up its texture there and
    // could no longer pass it on.
    stage->SwitchStage(old);
    std::erase(m_vActivePhotoStages, &old);
    // Both stages use the same camera world. Deactivating the old one after Active would switch
    // the new stage's camera off and take its target away.
    old.Deactive();
    stage->Active(world);
    m_vActivePhotoStages.push_back(stage);
}

// Operations on one stage ---------------------------------------------------------------------------------------

void PhotoSingleton::UseBackground(int32_t id, int32_t background) {
    if (PhotoStageBase* stage = GetPhotoStage(id)) {
        stage->UseBackground(background);
    }
}

void PhotoSingleton::SetDisplayObject(int32_t id, DisplayObjectQz* display, int32_t place) {
    if (PhotoStageBase* stage = GetActiveStage(
            id, "unable to set Display in an unactive stage, 就是说使用前记得激活对应的statge,使用完记得销毁")) {
        stage->SetDisplayObject(display, place);
    }
}

void PhotoSingleton::SetEmptyDisplayObject(int32_t id, EmptyDisplayObject* anchor, int32_t place) {
    if (PhotoStageBase* stage = GetActiveStage(
            id, "unable to set Display in an unactive stage. 就是说使用前记得激活对应的statge,使用完记得销毁")) {
        stage->SetEmtpyDisplayObject(anchor, place);
    }
}

void PhotoSingleton::SetDirection(int32_t id, int32_t place, float deltaRadians) {
    if (PhotoStageBase* stage = GetActiveStage(id, kCannotTurn)) {
        stage->UpdateDirection(place, deltaRadians);
    }
}

void PhotoSingleton::SetWorldRotation(int32_t id, int32_t place, runtime::Vec3 euler) {
    if (PhotoStageBase* stage = GetActiveStage(id, kCannotTurn)) {
        stage->SetRotate(place, euler);
    }
}

void PhotoSingleton::ResetDisplay(int32_t id, int32_t place) {
    if (PhotoStageBase* stage = GetActiveStage(
            id, "unable to reset Display in an unactive stage, 就是说使用前记得激活对应的statge,使用完记得销毁")) {
        stage->ResetDisplay(place);
    }
}

void PhotoSingleton::SetLayer(int32_t id, int32_t layer) {
    // In render-target mode the lookup is skipped, so no stage is created and an unknown id is not
    // logged.
    if (PhotoStageBase* stage = m_bUseRenderTarget ? nullptr : GetPhotoStage(id)) {
        stage->SetLayer(layer);
    }
}

void PhotoSingleton::SetStagePosition(int32_t id, float x, float y) {
    if (PhotoStageBase* stage = m_bUseRenderTarget ? nullptr : GetPhotoStage(id)) {
        stage->SetStagePosition(x, y);
    }
}

void PhotoSingleton::SetStageCameraPosition(int32_t id, runtime::Vec3 position) {
    // FindStage also returns an inactive stage, which stores the value and applies it at its
    // activation.
    if (PhotoStageBase* stage = FindStage(id)) {
        stage->SetCameraPosition(position);
    }
}

void PhotoSingleton::SetStageCameraRotate(int32_t id, runtime::Vec3 euler) {
    if (PhotoStageBase* stage = FindStage(id)) {
        stage->SetCameraRotation(euler);
    }
}

runtime::Vec3 PhotoSingleton::GetStageCameraPosition(int32_t id) {
    const PhotoStageBase* stage = FindStage(id);
    return stage != nullptr ? stage->Data().cameraPosition : runtime::Vec3{};
}

runtime::Vec3 PhotoSingleton::GetStageCameraRotate(int32_t id) {
    const PhotoStageBase* stage = FindStage(id);
    return stage != nullptr ? stage->Data().cameraRotation : runtime::Vec3{};
}

eWorldType PhotoSingleton::GetStageWorldType(int32_t id) {
    const PhotoStageBase* stage = GetPhotoStage(id);
    return stage != nullptr ? stage->StageWorldType() : eWorldType::eMaxWorld;
}

runtime::RenderTexture* PhotoSingleton::GetTarget(int32_t id) {
    const PhotoStageBase* stage = m_bUseRenderTarget ? GetPhotoStage(id) : nullptr;
    return stage != nullptr ? stage->Target() : nullptr;
}

int32_t PhotoSingleton::GetHeight(int32_t id) {
    const PhotoStageBase* stage = GetPhotoStage(id);
    // Works before activation too, since the lookup builds the stage from its row.
    return stage != nullptr ? stage->Data().height : -1;
}

int32_t PhotoSingleton::GetWidth(int32_t id) {
    const PhotoStageBase* stage = GetPhotoStage(id);
    return stage != nullptr ? stage->Data().width : -1;
}

}  // namespace LightQz
