#pragma once

#include <string>

#include "elements/records/ScreenRecords.h"
#include "elements/tracks/ElementTrack.h"
#include "elements/tracks/KeyCurve.h"
#include "resources/core/ResourceUse.h"

// The tracks that act on the picture. Hiding the combine does not affect them.

namespace LightQz {

/// Shakes the main camera if the player's character takes part.
class CameraEffectElement final : public ElementTrack {
public:
    explicit CameraEffectElement(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<CAMERA_EFFECT_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    /// Stops whichever shake is running.
    void OnDestroy(bool toTargetState) override;

private:
    const CAMERA_EFFECT_ELEMENTDATA& m_data;
    bool m_isUsed = false;
};

/// Base of the tracks that use one instance of a resource directly, without an engine object.
class InstanceTrack : public ElementTrack {
public:
    using ElementTrack::ElementTrack;

protected:
    /// Requests the resource, unless it is held already. `OnInstance` follows when it is loaded, possibly at once.
    void Load(int32_t resID);
    /// Receives the instance, which may be null.
    virtual void OnInstance(runtime::Object* instance) = 0;
    void OnDestroy(bool toTargetState) override;

private:
    ResourceUse m_resource;
};

/// Shows an effect in front of the camera of the request's world. Without a camera it stays hidden.
class SpriteElementTrack final : public InstanceTrack {
public:
    explicit SpriteElementTrack(const TrackContext& context)
        : InstanceTrack(context), m_data(context.As<SPRITE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    void OnInstance(runtime::Object* instance) override;

private:
    const SPRITE_ELEMENTDATA& m_data;
};

/// Switches a post effect on in the request's world, and drives its parameters with the track's offset keys.
class PostEffectElementTrack final : public InstanceTrack {
public:
    explicit PostEffectElementTrack(const TrackContext& context)
        : InstanceTrack(context), m_postData(context.As<POST_EFFECT_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    void OnInstance(runtime::Object* instance) override;
    bool UpdateCustom(float fDTime) override;
    /// Removes the effect even if another track shows it too.
    void OnDestroy(bool toTargetState) override;

private:
    /// The name of the effect's first texture, or "".
    std::string JudgeNeedTexture() const;
    void AddEffect();
    void SetValue(runtime::Vec3 value) const;

    const POST_EFFECT_ELEMENTDATA& m_postData;
    KeyCurve m_curve;
    float m_hasRunTime = 0;
    bool m_isUsed = false;
    std::string m_texName;
};

}  // namespace LightQz
