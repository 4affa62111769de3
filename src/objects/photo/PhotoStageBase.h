#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "objects/photo/PhotoBackground.h"
#include "objects/photo/PhotoStageData.h"
#include "objects/registry/DisplayRef.h"

namespace runtime {
class Camera;
class RenderTexture;
}  // namespace runtime

namespace LightQz {

class EmptyDisplayObject;
class PhotoCameraWorld;

/// A small set outside the game world: a camera, a background, and places on which displays and anchors stand. While it
/// is active it has a world of its own, so only its camera sees them. `PhotoSingleton` creates and activates stages.
///
/// A place that the stage does not have is logged, and the operation does nothing.
class PhotoStageBase {
public:
    static constexpr float c_fCameraNear = 0.1f, c_fCameraFar = 200;

    explicit PhotoStageBase(PhotoStageData data);
    virtual ~PhotoStageBase();
    PhotoStageBase(const PhotoStageBase&) = delete;
    PhotoStageBase& operator=(const PhotoStageBase&) = delete;

    const PhotoStageData& Data() const { return m_data; }
    bool IsActive() const { return m_eWorld != eWorldType::eMaxWorld; }
    /// `eMaxWorld` while the stage is inactive.
    eWorldType StageWorldType() const { return m_eWorld; }
    /// Null while the stage is inactive.
    runtime::Camera* GetCamera() const;
    runtime::Node* GetRootObject() const;

    /// Sets up the camera of that world and switches it on.
    void Active(eWorldType world);
    /// Switches the camera off, empties the places and releases the backgrounds. The displays stay in the world.
    void Deactive();
    /// Takes over what can be kept of the stage that this one replaces.
    virtual void SwitchStage(PhotoStageBase& /*old*/) {}

    // The stage keeps these for its next activation.
    void SetCameraPosition(runtime::Vec3 position);
    void SetCameraRotation(runtime::Vec3 euler);
    /// -1 shows none.
    void UseBackground(int32_t index) { m_background.Use(index, m_eWorld); }

    // These move the object into the stage's world and onto the place. Null empties the place.
    void SetDisplayObject(DisplayObjectQz* display, int32_t place);
    void SetEmtpyDisplayObject(EmptyDisplayObject* anchor, int32_t place);
    /// Spins the place about its up axis by this many radians.
    void UpdateDirection(int32_t place, float delta);
    /// Replaces the rotation that the table gives the place. The Euler angles are in degrees.
    void SetRotate(int32_t place, runtime::Vec3 euler);
    /// Restores the table's rotation without spin, and puts what stands on the place back there.
    void ResetDisplay(int32_t place);

    // Each of these applies to only one kind of stage, and does nothing for the other.
    virtual runtime::RenderTexture* Target() const { return nullptr; }
    virtual void SetLayer(int32_t /*layer*/) {}
    virtual void SetStagePosition(float /*x*/, float /*y*/) {}

protected:
    struct Place {
        PhotoStageData::Place data;
        runtime::Quat rotation;  // without the spin
        runtime::Vec3 spinAxis;
        float spin = 0;  // radians
        DisplayRef display;
        runtime::Ref<EmptyDisplayObject> anchor;
    };

    /// Gives the camera world its target.
    virtual void _Active() {}
    virtual void _Deactive() {}
    /// Sets the size and the aspect of the camera's view.
    virtual void SetProjection(runtime::Camera& camera) const = 0;
    virtual void OnDisplayPlaced(const Place& /*place*/) const {}

    /// Applies the stage's data to its camera, if it has one.
    void _SetCameraData() const;

    PhotoStageData m_data;
    std::vector<Place> m_places;
    PhotoBackground m_background{m_data};
    std::shared_ptr<PhotoCameraWorld> m_cCameraWorld;

private:
    Place* FindPlace(int32_t index);
    /// Applies the active background, and the position and rotation of the place.
    void Arrange(const Place& place);
    static void UpdateRotate(const Place& place);

    eWorldType m_eWorld = eWorldType::eMaxWorld;
};

}  // namespace LightQz
