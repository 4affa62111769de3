/*
 * Runs one photo stage: it uses the camera world of a slot while active, and places and turns the
 * displays and anchors. Active must come before objects are placed, because they are moved into
 * m_eWorld, and Deactive empties the places again. Camera settings live in m_data and reach the
 * camera through _SetCameraData, at activation or at once if there is a camera. Each place keeps
 * its base rotation and its spin apart, and UpdateRotate combines them for whatever stands there.
 */
#include "objects/photo/PhotoStageBase.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/QuaternionProxy.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/EmptyDisplayObject.h"
#include "objects/photo/PhotoCameraWorld.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

runtime::Vec3 CountRotateAxis(runtime::Quat rotation) {
    return runtime::Normalize(QuaternionProxy::RotatePoint(rotation, {0, 1, 0}));
}

// A slot whose world is of another type or has lost its camera gets a new world. It starts
// switched off, so that Active can set the camera up before it draws.
std::shared_ptr<PhotoCameraWorld> FindOrCreatePhotoWorld(eWorldType type) {
    auto world = std::dynamic_pointer_cast<PhotoCameraWorld>(RenderSingleton::Inst->GetCameraWorld(type));
    if (world == nullptr || world->GetCamera() == nullptr) {
        world = std::make_shared<PhotoCameraWorld>(type);
        world->Init();
        world->SetActive(false);
        RenderSingleton::Inst->AddCameraWorld(world);
    }
    return world;
}

}  // namespace

PhotoStageBase::PhotoStageBase(PhotoStageData data) : m_data(std::move(data)) {
    for (const PhotoStageData::Place& place : m_data.places) {
        // The rotation is copied out of the table entry, so that SetRotate can change it and
        // ResetDisplay can still return to the original.
        m_places.push_back({place, place.rotation, CountRotateAxis(place.rotation), 0, {}, nullptr});
    }
}

PhotoStageBase::~PhotoStageBase() = default;

// Activation and the camera -------------------------------------------------------------------------------------

void PhotoStageBase::Active(eWorldType world) {
    m_cCameraWorld = FindOrCreatePhotoWorld(world);
    try {
        // _Active may need m_cCameraWorld, so that is set first. If _Active throws, it is cleared
        // again, and m_eWorld still says inactive.
        _Active();
    } catch (...) {
        m_cCameraWorld = nullptr;
        throw;
    }
    m_eWorld = world;
    _SetCameraData();
    m_cCameraWorld->SetActive(true);
}

void PhotoStageBase::Deactive() {
    // The render service destroys the cameras when it shuts down, which is before the photo service does.
    if (GetCamera() != nullptr) {
        m_cCameraWorld->SetActive(false);
        // Detaches the target before _Deactive, which may remove the texture.
        m_cCameraWorld->SetTarget(nullptr);
    }
    _Deactive();
    m_cCameraWorld = nullptr;
    m_eWorld = eWorldType::eMaxWorld;
    // A rotation from SetRotate is left alone and still applies at the next activation, until
    // ResetDisplay.
    for (Place& place : m_places) {
        place.display = {};
        place.anchor = nullptr;
        place.spin = 0;
    }
    m_background.Release();
}

runtime::Camera* PhotoStageBase::GetCamera() const {
    return m_cCameraWorld != nullptr ? m_cCameraWorld->GetCamera() : nullptr;
}

runtime::Node* PhotoStageBase::GetRootObject() const {
    return m_cCameraWorld != nullptr ? m_cCameraWorld->GetRoot() : nullptr;
}

void PhotoStageBase::SetCameraPosition(runtime::Vec3 position) {
    m_data.cameraPosition = position;
    _SetCameraData();
}

void PhotoStageBase::SetCameraRotation(runtime::Vec3 euler) {
    m_data.cameraRotation = euler;
    _SetCameraData();
}

void PhotoStageBase::_SetCameraData() const {
    runtime::Camera* camera = GetCamera();
    if (camera == nullptr) {
        return;
    }
    camera->Transform().SetLocalPosition(m_data.cameraPosition);
    camera->Transform().SetLocalEuler(m_data.cameraRotation);
    camera->orthographic = m_data.useOrtho;
    camera->fieldOfView = m_data.fieldOfView;
    camera->nearClip = c_fCameraNear;
    camera->farClip = c_fCameraFar;
    camera->ResetProjection();
    // Follows ResetProjection, so that the size and aspect it sets are the last word.
    SetProjection(*camera);
}

// Places --------------------------------------------------------------------------------------------------------

PhotoStageBase::Place* PhotoStageBase::FindPlace(int32_t index) {
    if (index < 0 || std::cmp_greater_equal(index, m_places.size())) {
        LDebug::Error("The photo stage " + m_data.name + " has no place " + std::to_string(index));
        return nullptr;
    }
    return &m_places[index];
}

void PhotoStageBase::SetDisplayObject(DisplayObjectQz* display, int32_t index) {
    Place* place = FindPlace(index);
    if (place == nullptr) {
        return;
    }
    place->display = display;
    if (display != nullptr) {
        display->SetworldType(m_eWorld);
        display->StopMove();
        display->StopRotate();
        Arrange(*place);
        OnDisplayPlaced(*place);
    }
}

void PhotoStageBase::SetEmtpyDisplayObject(EmptyDisplayObject* anchor, int32_t index) {
    Place* place = FindPlace(index);
    if (place == nullptr) {
        return;
    }
    place->anchor = anchor;
    if (anchor != nullptr) {
        anchor->SetWorld(m_eWorld);
        Arrange(*place);
    }
}

void PhotoStageBase::UpdateDirection(int32_t index, float delta) {
    if (Place* place = FindPlace(index)) {
        // Adds up in the place rather than turning the object, so two calls with 0.5 on an unspun
        // place leave a spin of 1.
        place->spin += delta;
        UpdateRotate(*place);
    }
}

void PhotoStageBase::SetRotate(int32_t index, runtime::Vec3 euler) {
    if (Place* place = FindPlace(index)) {
        // A yaw of 90 is stored as 270. The spin stays and now turns about the new up axis.
        place->rotation = runtime::FromEuler({euler.x, euler.y + c_fDefaultYRotation, euler.z});
        place->spinAxis = CountRotateAxis(place->rotation);
        UpdateRotate(*place);
    }
}

void PhotoStageBase::ResetDisplay(int32_t index) {
    if (Place* place = FindPlace(index)) {
        place->spin = 0;
        place->rotation = place->data.rotation;
        if (place->display || place->anchor) {
            Arrange(*place);
        }
    }
}

void PhotoStageBase::Arrange(const Place& place) {
    // The background may have been chosen while the stage was inactive, when it was given
    // eMaxWorld. Applying it again passes the present world.
    UseBackground(m_background.ActiveIndex());
    const runtime::Vec3 position = place.data.position;
    if (DisplayObjectQz* display = place.display.Get()) {
        display->SetPosXYZ(position.x, position.y, position.z);
    }
    if (place.anchor) {
        place.anchor->SetPosition(position);
    }
    UpdateRotate(place);
}

void PhotoStageBase::UpdateRotate(const Place& place) {
    runtime::Quat spin;
    QuaternionProxy::FromAxisAngle(spin, place.spinAxis, place.spin);
    // The spin is the left factor because its axis is already rotated by the place's rotation. A
    // place with a yaw of 180 and a spin of pi ends at yaw 0, which a display in a 2D game
    // receives as 180.
    const runtime::Vec3 euler = runtime::ToEuler(runtime::Normalize(spin * place.rotation));
    if (DisplayObjectQz* display = place.display.Get()) {
        display->SetEuler(euler.x, GlobalConfig::Is2DGame() ? euler.y + c_fDefaultYRotation : euler.y, euler.z);
    }
    if (place.anchor) {
        place.anchor->SetDir(euler);
    }
}

}  // namespace LightQz
