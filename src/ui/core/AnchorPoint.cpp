/*
 * Computes the whole-pixel offset between one side of a rectangle and a point on its target, and
 * reports the target's sides. Setting or loading a target updates the flags but leaves `rect` and
 * `targetCam` to the owner, and a set `rect` takes precedence over the target's origin or camera.
 * Loading takes two steps: UnSerializable keeps the target's id, and BuildRef turns it into a
 * reference once the objects exist.
 */
#include "ui/core/AnchorPoint.h"

#include <cmath>

#include "data/stream/RuvoStream.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UIRect.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"

namespace LightQz {
namespace {

/// Returns the point of the target from which the anchor's offset counts, in the space of `parent`.
runtime::Vec2 AnchorReference(const AnchorPoint& anchor, runtime::Transform* parent) {
    // The sides are midpoints in the order left, top, right, bottom, so 0 and 2 span x, and 3 and
    // 1 span y. With left at -50, right at 150 and `relative` 0.25, x is 0.
    if (anchor.rect) {
        const Quad sides = anchor.rect->GetSides(parent);
        return {runtime::Lerp(sides[0].x, sides[2].x, anchor.relative),
                runtime::Lerp(sides[3].y, sides[1].y, anchor.relative)};
    }
    // Without a rectangle the target's origin is the reference, and `relative` plays no part.
    const runtime::Vec3 local = UISpace::Convert(runtime::Vec3{}, anchor.target.Get(), parent);
    return {local.x, local.y};
}

}  // namespace

static const runtime::Described<AnchorPoint> describedAnchorPoint;

void AnchorPoint::Describe(runtime::TypeInfo<AnchorPoint>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.AnchorPoint")
        .Field("target", &AnchorPoint::target)
        .Field("relative", &AnchorPoint::relative)
        .Field("absolute", &AnchorPoint::absolute)
        .Field("TargetIdQz", &AnchorPoint::TargetIdQz)
        .Field("_HasTarget", &AnchorPoint::_HasTarget)
        .Field("_HasRect", &AnchorPoint::_HasRect);
}

void AnchorPoint::Set(float fRelative, float fAbsolute) {
    relative = fRelative;
    absolute = runtime::RoundHalfUp(fAbsolute);
}

void AnchorPoint::SetRelative(runtime::Transform* newTarget, float fRelative, float fAbsolute) {
    SetTarget(newTarget);
    Set(fRelative, fAbsolute);
}

void AnchorPoint::SetTarget(runtime::Transform* newTarget) {
    target = newTarget;
    _HasTarget = newTarget != nullptr;
}

void AnchorPoint::SetToNearestAbs(float abs0, float abs1, float abs2) {
    SetToNearestRelAbs(0, 0.5f, 1, abs0, abs1, abs2);
}

void AnchorPoint::SetToNearestRelAbs(float rel0, float rel1, float rel2, float abs0, float abs1, float abs2) {
    const float a0 = std::abs(abs0), a1 = std::abs(abs1), a2 = std::abs(abs2);
    // The sign is dropped for the comparison only: 12, -3 and 8 select the second pair, with an
    // offset of -3.
    if (a0 < a1 && a0 < a2) {
        Set(rel0, abs0);
    } else if (a1 < a0 && a1 < a2) {
        Set(rel1, abs1);
    } else {
        Set(rel2, abs2);
    }
}

void AnchorPoint::SetHorizontal(runtime::Transform* parent, float localX) {
    absolute = runtime::RoundHalfUp(localX - AnchorReference(*this, parent).x);
}

void AnchorPoint::SetVertical(runtime::Transform* parent, float localY) {
    absolute = runtime::RoundHalfUp(localY - AnchorReference(*this, parent).y);
}

void AnchorPoint::Shift(double pixels) {
    if (target) {
        // Adding 0.5 before the floor sends halves upwards for negative sums too: 10 with -2.5
        // gives 8, and -3 with 0.5 gives -2.
        absolute = runtime::ToInt(std::floor(absolute + pixels + 0.5));
    }
}

std::optional<Quad> AnchorPoint::GetSides(runtime::Transform* relativeTo) const {
    if (!target) {
        return std::nullopt;
    }
    if (rect) {
        return rect->GetSides(relativeTo);
    }
    if (const auto* camera = target->GetNode().Get<runtime::Camera>()) {
        return WgtTools::GetSidesRelative(*camera, relativeTo);
    }
    return std::nullopt;
}

bool AnchorPoint::CheckTarget() {
    _HasTarget = target != nullptr;
    _HasRect = rect != nullptr;
    return _HasTarget;
}

bool AnchorPoint::UnSerializable(RuvoStream& stream) {
    // Each read advances the stream, so the order of these three is part of the data format.
    TargetIdQz = stream.ReadInt();
    absolute = stream.ReadInt();
    relative = stream.ReadFloat();
    CheckTarget();
    return true;
}

bool AnchorPoint::BuildRef(const InstedObjects& instedObjects) {
    const auto found = instedObjects.find(TargetIdQz);
    // An id of -1, or one without an object, leaves the target as it was. An object that is not a
    // Transform makes it null.
    if (TargetIdQz != -1 && found != instedObjects.end()) {
        SetTarget(dynamic_cast<runtime::Transform*>(found->second.Get()));
    }
    CheckTarget();
    return true;
}

}  // namespace LightQz
