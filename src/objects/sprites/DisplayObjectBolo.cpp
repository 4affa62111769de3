/*
 * Runs a ball-game display around its absolute size. `SetAbsoluteSizeTo` records a resize,
 * `Update` advances it, and each step goes through `SetAbsoluteSize`, which rescales the body and
 * then informs the attachments and the view range. The physical radius links the absolute size to
 * the body's scale. Warp and view calls are handed to optional features and have no visible effect
 * without them.
 */
#include "objects/sprites/DisplayObjectBolo.h"

#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/ViewFeature.h"
#include "objects/display/features/WarpFeature.h"
#include "objects/sprites/AnimationObject2D.h"
#include "render/camera/CameraFrustum.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

void DisplayObjectBolo::_InitFeatures() {
    AddFeature<WarpFeature>(eFeatureType::eFT_Warp);
    AddFeature<ViewFeature>(eFeatureType::eFT_View);
    PlanarDisplay::_InitFeatures();
}

AnimationObject2D* DisplayObjectBolo::Body2D() const {
    return dynamic_cast<AnimationObject2D*>(m_object.Get());
}

bool DisplayObjectBolo::Update(double fTime, float fDTime) {
    if (Resize& resize = m_resize; resize.running) {
        resize.elapsed += fDTime;
        // A resize from 1 to 3 over 2 seconds gives 1.5 after 0.5 seconds. The last step uses the
        // target itself, so the size never overshoots. A duration of 0 ends at the first update,
        // before the division is reached.
        resize.running = resize.elapsed < resize.duration;
        const runtime::Vec3 size =
            resize.running ? resize.from + (resize.to - resize.from) * (resize.elapsed / resize.duration) : resize.to;
        SetAbsoluteSize(size.x, size.y, size.z);
    }
    return PlanarDisplay::Update(fTime, fDTime);
}

void DisplayObjectBolo::CloneSelf(DisplayObjectQz& copy, bool trueWorld) {
    PlanarDisplay::CloneSelf(copy, trueWorld);
    // A copy of another display class receives only the base state.
    auto* ball = dynamic_cast<DisplayObjectBolo*>(&copy);
    if (ball == nullptr) {
        return;
    }
    for (const eFeatureType type : {eFeatureType::eFT_Warp, eFeatureType::eFT_View}) {
        if (GetFeature(type) != nullptr && ball->GetFeature(type) != nullptr) {
            GetFeature(type)->CloneTo(ball->GetFeature(type), false);
        }
    }
    // A copy made during a resize continues from the same elapsed time.
    ball->m_resize = m_resize;
    ball->m_ViewSize = m_ViewSize;
    ball->m_FadeSize = m_FadeSize;
}

void DisplayObjectBolo::PlayAnim(int32_t animID, float fadeTime, bool force, float offset) {
    if (AnimationObject2D* body = Body2D()) {
        body->PlayAnimationFade(animID, fadeTime, force, offset);
    }
}

eIntersection DisplayObjectBolo::IsInFrustum() const {
    const runtime::Camera* camera = RenderSingleton::Inst->GetMainCamera();
    if (!m_object || camera == nullptr) {
        return eIntersection::None;
    }
    // The bounding centre is an offset from the object, so it is scaled by the size before it is
    // added. The test uses only x and y.
    const runtime::Vec3 center = m_object->GetPosInWorld() + GetSize() * m_display->_vBoundCenter;
    return CameraFrustumHandler::Is2DCycleInFrustum(*camera, center.x, center.y, GetBoundRadius());
}

void DisplayObjectBolo::OnDisplayAttached(DisplayObjectQz& child, const DisplayObjectInfo& /*record*/) {
    const auto* ball = dynamic_cast<const DisplayObjectBolo*>(&child);
    if (ball != nullptr && ball->Body2D() != nullptr && Body2D() != nullptr) {
        ball->Body2D()->SetManager(Body2D());
    }
}

bool DisplayObjectBolo::AddBone(eBoneName bone, const BoneOffsets& offsets, int32_t parentIndex) {
    // A filled slot is refused, so an existing bone is never replaced.
    if (!m_object || _GetBoneObject(bone) != nullptr) {
        return false;
    }
    runtime::Node* parent = parentIndex < 0 ? GetNode() : m_object->GetBone(BoneName::IntToType(parentIndex));
    // A node without a parent would stay in the scene when the body is destroyed.
    return parent != nullptr && m_object->AddBone(bone, parent, offsets) != nullptr;
}

// Size ----------------------------------------------------------------------------------------------------------------

void DisplayObjectBolo::SetAbsoluteSize(float x, float y, float z) {
    PlanarDisplay::SetAbsoluteSize(x, y, z);
    // The size is a diameter, while the row gives a radius. With a radius of 2 and a size of 8,
    // the scale is 8 / 4 = 2. A radius of 0 skips the scaling and avoids a division by zero.
    if (const float diameter = 2 * GetAbsoluteScale().x; diameter != 0) {
        SetSizeXYZ(x / diameter, y / diameter, z / diameter);
    }
    UpdateAbsSizeToAttach();
    // Sending the stored range again lets the view feature adjust to the new size.
    SetViewSize(m_ViewSize, m_FadeSize);
}

void DisplayObjectBolo::SetAbsoluteSizeTo(float x, float y, float z, float time) {
    // The new resize starts from the present size with no time elapsed, so it smoothly replaces
    // one that is still running.
    m_resize = {.running = true, .duration = time, .from = GetAbsoluteSize(), .to = {x, y, z}};
}

runtime::Vec3 DisplayObjectBolo::GetAbsoluteScale() const {
    const float radius = m_display != nullptr ? m_display->_fPhysicBoundRadius : 0;
    return {radius, radius, radius};
}

void DisplayObjectBolo::UpdateAbsSizeToAttach() {
    if (const AttachFeature* attachments = GetAttachFeature()) {
        attachments->ForeachObject([this](AttachInfo& part) { part.UpdateAbsSize(GetAbsoluteSize()); });
    }
}

// Warp and view range -------------------------------------------------------------------------------------------------

void DisplayObjectBolo::ChangeWarpState(bool on) {
    if (auto* warp = FeatureAt<WarpFeature>(eFeatureType::eFT_Warp)) {
        warp->ChangeWarpState(on);
    }
}

void DisplayObjectBolo::SetWarpParams(runtime::Vec2 dir, float speed, float accTime) {
    if (auto* warp = FeatureAt<WarpFeature>(eFeatureType::eFT_Warp)) {
        warp->SetWarpParams(dir, speed, accTime);
    }
}

void DisplayObjectBolo::SetViewSize(float viewSize, float fadeSize) {
    // The values are kept even without a view feature, because `SetAbsoluteSize` and `CloneSelf`
    // read them.
    m_ViewSize = viewSize;
    m_FadeSize = fadeSize;
    if (auto* view = FeatureAt<ViewFeature>(eFeatureType::eFT_View)) {
        view->UpdateViewSize(viewSize, fadeSize);
    }
}

void DisplayObjectBolo::SetViewEnable(bool enable) {
    if (auto* view = FeatureAt<ViewFeature>(eFeatureType::eFT_View)) {
        view->SetActive(enable);
    }
}

}  // namespace LightQz
