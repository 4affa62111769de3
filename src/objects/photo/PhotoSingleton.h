#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"
#include "kernel/data/WorldType.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class RenderTexture;
}

namespace LightQz {

class DisplayObjectQz;
class EmptyDisplayObject;
class PhotoStageBase;
class PhotoStageCsv;

/// The service of the photo stages, which show characters for the UI. It gives each active stage one of the worlds 4
/// to 11. `GlobalConfig::s_PhotoStageUseRenderTarget` decides at its creation whether the stages render into textures
/// or to the screen.
///
/// A stage id is the position of the stage's row in the table. An unknown id is logged, and the operation then does
/// nothing and returns -1, `eMaxWorld` or null.
class PhotoSingleton final : public Singleton {
public:
    static inline PhotoSingleton* Inst = nullptr;
    static constexpr int32_t c_iPhotoWorldTypeStart = 4, c_iPhotoWorldTypeEnd = 11;
    static constexpr std::size_t kMaxActiveStages = 7;

    PhotoSingleton();
    ~PhotoSingleton() override;

    /// Registers the table.
    void InitSingleton() override;
    /// Deactivates and forgets all stages.
    void UnInitSingleton() override;

    /// Returns the stage's index among the active stages, or -1 if it cannot be activated.
    int32_t ActiveStage(int32_t id);
    void DeactiveStage(int32_t id);
    /// Replaces the active stage at that index. The new one gets its world and its texture, and becomes the last active
    /// stage. With an invalid index it is activated like any other.
    void SwitchStage(int32_t activeIndex, int32_t id);
    /// -1 shows none.
    void UseBackground(int32_t id, int32_t background);

    // These need an active stage. PhotoStageBase.h describes them.
    void SetDisplayObject(int32_t id, DisplayObjectQz* display, int32_t place);
    void SetEmptyDisplayObject(int32_t id, EmptyDisplayObject* anchor, int32_t place);
    void SetDirection(int32_t id, int32_t place, float deltaRadians);
    void SetWorldRotation(int32_t id, int32_t place, runtime::Vec3 euler);
    void ResetDisplay(int32_t id, int32_t place);

    // These apply only to stages that draw to the screen.
    void SetLayer(int32_t id, int32_t layer);
    void SetStagePosition(int32_t id, float x, float y);

    // These four do not log an unknown id, and the getters return zero for it.
    void SetStageCameraPosition(int32_t id, runtime::Vec3 position);
    void SetStageCameraRotate(int32_t id, runtime::Vec3 euler);
    runtime::Vec3 GetStageCameraPosition(int32_t id);
    runtime::Vec3 GetStageCameraRotate(int32_t id);

    /// `eMaxWorld` for an inactive stage.
    eWorldType GetStageWorldType(int32_t id);
    /// Null for an inactive stage and for one that draws to the screen.
    runtime::RenderTexture* GetTarget(int32_t id);
    int32_t GetHeight(int32_t id);
    int32_t GetWidth(int32_t id);
    PhotoStageBase* GetPhotoStage(int32_t id);

private:
    /// Creates the stage on first use. Returns null for an unknown id.
    PhotoStageBase* FindStage(int32_t id);
    /// Logs the message and returns null if the stage is not active.
    PhotoStageBase* GetActiveStage(int32_t id, std::string_view message);
    int32_t _ActiveStage(PhotoStageBase& stage);
    void _DeactiveStage(PhotoStageBase& stage);
    bool IsOccupied(int32_t world) const;

    const bool m_bUseRenderTarget;
    std::shared_ptr<PhotoStageCsv> m_dPhotoStageCsv;
    std::map<int32_t, std::unique_ptr<PhotoStageBase>> m_vPhotoStages;
    std::vector<PhotoStageBase*> m_vActivePhotoStages;   // in the order of their activation
    int32_t m_nLastWorldIndex = c_iPhotoWorldTypeStart;  // where the search for a free world starts
};

}  // namespace LightQz
