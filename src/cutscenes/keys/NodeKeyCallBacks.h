#pragma once

#include "cutscenes/data/CutSceneKeys.h"
#include "cutscenes/keys/IKeyCallBack.h"

// The callbacks that place an item's node. Positions and rotations are in world space, and scales are local.

namespace LightQz {

class CameraWorld;

/// Base of the callbacks that turn the node. For a camera they add the shake of its world to the view.
class AimingKeyCallBack : public IKeyCallBack {
public:
    explicit AimingKeyCallBack(CutSceneItem& item, const CameraWorld* camWorld = nullptr)
        : IKeyCallBack(item), _camWorld(camWorld) {}

protected:
    bool IsShaking() const;
    /// The offset of the point that a shaking camera looks at, or zero.
    runtime::Vec3 ShakeOffset() const;
    // These tell the shake item that the view carries the shake already.
    void SetRotation(runtime::Vec3 euler);
    void LookAt(runtime::Vec3 point);

private:
    const CameraWorld* const _camWorld;
};

/// Moves the node along the path of the current key, and turns it along the path if the rotation track asks for that.
class PosKeyCallBack : public AimingKeyCallBack {
public:
    using AimingKeyCallBack::AimingKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;

private:
    void LookAtTangentDir();

    const CutScenePositionKey* _PosCurKey = nullptr;
    int32_t mCount = 0;      // The number of points that the path uses. A key with too many keeps the previous number.
    runtime::Vec3 mTangent;  // The last key keeps the direction in which the node arrived.
};

/// Turns the node by Euler angles or towards a role.
class RotKeyCallBack : public AimingKeyCallBack {
public:
    using AimingKeyCallBack::AimingKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;

protected:
    void LookAtRole(const CutSceneRotateKey& key);

private:
    void Orient(float coe);

    const CutSceneRotateKey* _RotCurKey = nullptr;
    const CutSceneRotateKey* mWatchingKey = nullptr;  // the key that has seen its role on stage
    const CutSceneRotateKey* mEndKey = nullptr;       // the key whose role has left the stage, or was removed from it
};

class ScaleKeyCallBack final : public IKeyCallBack {
public:
    using IKeyCallBack::IKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;

private:
    const CutSceneScaleKey* _ScaleCurKey = nullptr;
};

/// Colour keys are not supported. The last one logs a warning.
class ColorKeyCallBack final : public IKeyCallBack {
public:
    using IKeyCallBack::IKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& key) override;
};

/// UI text keys have no effect at play time.
class UITextKeyCallBack final : public IKeyCallBack {
public:
    using IKeyCallBack::IKeyCallBack;

    void KeyEnter(const CutSceneKeyBase& /*key*/) override {}
};

}  // namespace LightQz
