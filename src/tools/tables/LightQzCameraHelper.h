#pragma once

#include <memory>

#include "kernel/data/DISPLAYCAMERADATA.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Component.h"

namespace LightQz {

class DisplayConfigCsv;

/// Lets a designer tune the main camera's placement for the player's display while the game runs. It replaces the
/// game's display table with the tools' copy of "displayconfig.csv", and can bring that file into order.
class LightQzCameraHelper final : public runtime::Behaviour {
public:
    // These three switches are cleared once they have acted. All helpers share one clipboard.
    bool Copy = false, Paste = false, Save = false;
    /// Whether the setting drives the camera. Clearing it moves the camera back to its default placement.
    bool Use = true;
    float Speed = 5;
    float Angle = 45;
    /// Along the camera's right axis, the world's up axis and the camera's level forward axis, unless
    /// `UseWorldCoordinate` is set.
    runtime::Vec3 CameraBias;
    float CameraDistance = -1;  // A negative value takes the default distance once one is known.
    bool UseWorldCoordinate = false;

    void Start() override { Save = false; }
    void Update() override;

    void _Copy();
    void _Paste();
    /// Hands the setting to the display's row, which does not store it, and saves the table's file sorted.
    void _Save();

    static void Describe(runtime::TypeInfo<LightQzCameraHelper>& type);

private:
    static constexpr runtime::Vec3 _up{0, 1, 0};

    void _CheckRefresh();
    /// Sets `CameraBias` from the world bias.
    void ShowBias();
    bool _GetCsv();
    void _SaveCsv();
    void _SaveToDisk();

    static inline DISPLAYCAMERADATA s_cmrData;
    DISPLAYCAMERADATA _cmrData;
    runtime::Ref<runtime::Camera> _cmr;
    runtime::Vec3 _rt, _fwd;
    runtime::Vec3 _bias;  // in world space
    bool _used = false;
    int32_t _lastDisplayID = 0;
    runtime::Vec3 _lastFwd;
    bool _forceRefresh = false;
    std::shared_ptr<DisplayConfigCsv> _csvwp;
};

}  // namespace LightQz
