/*
 * Turns the designer's fields into one camera setting per frame and hands it to the renderer.
 * Update first refreshes the camera's axes, then handles the clipboard, then reconciles the fields
 * with the player's display, and only then composes `_cmrData`. The steps before that point
 * therefore still see the setting of the previous frame. The world-space `_bias` is what persists
 * between frames, while `CameraBias` is its view in the chosen axes.
 */
#include "tools/tables/LightQzCameraHelper.h"

#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/TypeInfo.h"
#include "tools/tables/CsvHelper.h"

namespace LightQz {

using runtime::Log;
using runtime::Vec3;

static const runtime::Described<LightQzCameraHelper> describedLightQzCameraHelper;

/// Returns null if the file is missing or does not parse.
static std::unique_ptr<CsvEx> LoadDisplayFile() {
    eCsvErrorInfo result{};
    try {
        // A failure arrives either as a result code or as an IoError, and both become null. Other
        // exceptions pass through.
        auto table = CsvHelper::LoadCsv(CsvHelper::GetEditorCsvPath(eAllCSV::eDisplay, false), &result);
        return result == eCsvErrorInfo::eNone ? std::move(table) : nullptr;
    } catch (const runtime::IoError&) {
        return nullptr;
    }
}

void LightQzCameraHelper::Describe(runtime::TypeInfo<LightQzCameraHelper>& type) {
    using Self = LightQzCameraHelper;
    type.Name("LightQzCameraHelper")
        .Base<Behaviour>()
        .Field("Copy", &Self::Copy)
        .Field("Paste", &Self::Paste)
        .Field("Use", &Self::Use)
        .Field("Speed", &Self::Speed)
        .Field("Angle", &Self::Angle)
        .Field("CameraBias", &Self::CameraBias)
        .Field("CameraDistance", &Self::CameraDistance)
        .Field("UseWorldCoordinate", &Self::UseWorldCoordinate)
        .Field("Save", &Self::Save);
}

void LightQzCameraHelper::Update() {
    RenderSingleton* render = RenderSingleton::Inst;
    if (!_cmr && render != nullptr) {
        _cmr = render->GetMainCamera();
    }
    if (_cmr) {
        _rt = _cmr->Transform().Right();
        // The cross product with the up axis keeps the forward axis level however far the camera
        // is pitched. Right (1, 0, 0) gives forward (0, 0, 1).
        _fwd = Cross(_rt, _up);
    }
    // Copy comes before Paste, so with both set the paste returns what was just copied.
    if (std::exchange(Copy, false)) {
        _Copy();
    }
    if (std::exchange(Paste, false)) {
        _Paste();
    }
    // This must run before `_bias` is recomputed. When the camera has turned, it re-expresses the
    // old world bias in the new axes; otherwise the offset would swing round with the camera.
    _CheckRefresh();

    if (CameraDistance < 0 && RenderConfig::s_fDefaultCameraDis > 0) {
        CameraDistance = RenderConfig::s_fDefaultCameraDis;
    }
    if (UseWorldCoordinate) {
        _bias = CameraBias;
    } else if (_cmr) {
        // With right (0, 0, -1) and forward (1, 0, 0), a bias of (1, 2, 3) becomes (3, 2, -1) in
        // world space.
        _bias = CameraBias.x * _rt + CameraBias.y * _up + CameraBias.z * _fwd;
    }
    _cmrData = {_bias, CameraDistance, Angle, Speed};
    if (std::exchange(Save, false)) {
        _Save();
    }

    if (render != nullptr) {
        if (Use) {
            render->SetCameraBiasAndDis(_cmrData);
        } else if (_used) {
            // `_used` holds the previous state of `Use`, so the camera is restored once, on the
            // frame after which it is left alone.
            render->RestoreCamera();
        }
        _used = Use;
    }
}

void LightQzCameraHelper::_Copy() {
    s_cmrData.CopyPropertiesFrom(_cmrData);
    Log::Information("Copy camera settings done.");
}

void LightQzCameraHelper::_Paste() {
    _bias = s_cmrData._bias;
    ShowBias();
    CameraDistance = s_cmrData._dis;
    Angle = s_cmrData._angle;
    Speed = s_cmrData._speed;
    _forceRefresh = true;
    Log::Information("Paste camera settings done.");
}

void LightQzCameraHelper::ShowBias() {
    // The inverse of the composition in Update: projecting (3, 2, -1) on the axes of the example
    // there gives (1, 2, 3) again. This relies on the axes being perpendicular and of unit length.
    CameraBias = UseWorldCoordinate ? _bias : Vec3{Dot(_rt, _bias), Dot(_up, _bias), Dot(_fwd, _bias)};
}

void LightQzCameraHelper::_CheckRefresh() {
    if (!GlobalConfig::s_EngineInited || !_GetCsv()) {
        return;
    }
    const uint32_t handle = ObjectSingleton::Inst->GetMVPObject();
    const DisplayObjectQz* player = handle != 0 ? ObjectSingleton::Inst->GetDisplayObject(handle) : nullptr;
    if (player == nullptr) {
        return;
    }
    const int32_t displayID = player->DisplayConfig()->_uID;
    const Vec3 turn = _fwd - _lastFwd;
    if (!_forceRefresh && displayID == _lastDisplayID && Dot(turn, turn) < 1e-10f) {
        return;
    }
    ShowBias();
    // `_cmrData` still holds the previous frame's setting, and `_lastDisplayID` the display it
    // belonged to, so a change of display stores the old setting under the old display. After a
    // paste nothing is stored, because `_cmrData` does not contain the pasted values yet. An ID of
    // 0 means that no display has been seen.
    if (!std::exchange(_forceRefresh, false) && _lastDisplayID != 0) {
        _SaveCsv();
    }
    _lastDisplayID = displayID;
    _lastFwd = _fwd;
}

bool LightQzCameraHelper::_GetCsv() {
    if (_csvwp != nullptr) {
        return true;
    }
    // The file is read before the game's table is touched, so a missing or broken file leaves that
    // table as it was. `_csvwp` then stays null, and the next call tries again.
    std::unique_ptr<CsvEx> loaded = LoadDisplayFile();
    if (loaded != nullptr && CsvWrapperManager::Inst != nullptr) {
        _csvwp = std::dynamic_pointer_cast<DisplayConfigCsv>(
            CsvWrapperManager::Inst->GetorCreateCsvByString("displayconfig"));
    }
    if (_csvwp == nullptr) {
        Log::Error("Can't load displayconfig.csv path ");
        return false;
    }
    _csvwp->ClearCsv();
    _csvwp->SetCsv(std::move(loaded));
    _csvwp->Load();
    return true;
}

void LightQzCameraHelper::_Save() {
    _SaveCsv();
    _SaveToDisk();
}

void LightQzCameraHelper::_SaveCsv() {
    if (ObjectSingleton::Inst == nullptr) {
        Log::Warning("Engine not initialized!");
        return;
    }
    if (!_GetCsv() || _lastDisplayID == 0) {
        return;
    }
    if (const DisplayConfigCsv::Row row = _csvwp->GetDisplayCSV(_lastDisplayID)) {
        row->SetCameraSetting(_cmrData);
    }
}

void LightQzCameraHelper::_SaveToDisk() {
    // What the designer has edited in the file since it was loaded must not be lost.
    const std::unique_ptr<CsvEx> table = _csvwp != nullptr ? LoadDisplayFile() : nullptr;
    if (table == nullptr) {
        Log::Error("displayconfig.csv is not saved, because it cannot be loaded.");
    } else if (table->HasSkippedColumns()) {
        Log::Error("displayconfig.csv is not saved, because it would lose its columns without a name or a known type.");
    } else {
        // What is written is the table just read from disk, not the one held by `_csvwp`.
        CsvHelper::SaveCsvData(*table, CsvHelper::GetEditorCsvPath(eAllCSV::eDisplay, false), true, true);
        Log::Information("Save displayconfig done.");
    }
}

}  // namespace LightQz
