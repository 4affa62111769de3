/*
 * Sets how a display object looks and whether it can be picked, mostly by forwarding to optional
 * features found by their eFeatureType. Calls that use FeatureAt affect only a feature that is
 * already there, so a value set too early is lost; calls that use GetOrAddFeature create it first.
 * Alpha, flash level and material properties go straight to m_object. Fading is the one part with
 * a state of its own: m_bAttachmentsFaded decides whether a plain alpha change also reaches the
 * attachments.
 */
#include "objects/display/DisplayObjectQz.h"

#include "objects/animevent/AfterImageFeature.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/display/features/ColorfulFeature.h"
#include "objects/display/features/DistortionFeature.h"
#include "objects/display/features/GrayFeature.h"
#include "objects/display/features/OutlineFeature.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/display/features/RTFeature.h"
#include "objects/display/features/ShadowFeature.h"
#include "objects/display/features/VPFeature.h"
#include "objects/display/features/XRayFeature.h"
#include "render/effects/billboard/BillBoardBehaviour.h"
#include "render/effects/lights/SceneLightInfo.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"

namespace LightQz {

// Colours and materials ---------------------------------------------------------------------------------------------

void DisplayObjectQz::SetColor(uint32_t color) {
    if (auto* colors = FeatureAt<ColorfulFeature>(eFeatureType::eFT_Colorful)) {
        colors->SetColor(color);
    }
}

void DisplayObjectQz::SetVecColor(float r, float g, float b) {
    if (auto* colors = FeatureAt<ColorfulFeature>(eFeatureType::eFT_Colorful)) {
        colors->SetVecColor(r, g, b);
    }
}

runtime::Vec4 DisplayObjectQz::GetColorScale() const {
    const auto* colors = FeatureAt<ColorfulFeature>(eFeatureType::eFT_Colorful);
    return colors != nullptr ? colors->GetColorScale() : runtime::Vec4{};
}

// False also covers a missing colour feature, in which case the scale is not kept for later.
bool DisplayObjectQz::SetVecColorScale(runtime::Vec4 scale) {
    auto* colors = FeatureAt<ColorfulFeature>(eFeatureType::eFT_Colorful);
    return colors != nullptr && colors->SetVecColorScale(scale);
}

void DisplayObjectQz::UseDefaultColorScale() {
    if (auto* colors = FeatureAt<ColorfulFeature>(eFeatureType::eFT_Colorful)) {
        colors->UseDefaultColorScale();
    }
}

// While the attachments are faded, a plain alpha change has to take them along, or they would stay
// at the old value. After FadeWithAttachments(0.5), ForceSetAlpha(0.8) sets body and parts to 0.8,
// and ForceSetAlpha(1) restores both and clears the flag. A following ForceSetAlpha(0.3) then
// changes the body alone.
void DisplayObjectQz::ForceSetAlpha(float alpha) {
    if (m_bAttachmentsFaded) {
        FadeWithAttachments(alpha);
    } else if (m_object) {
        m_object->ForceSetAlpha(alpha);
    }
}

void DisplayObjectQz::FadeWithAttachments(float alpha) {
    // An alpha of 1 or more clears the flag, yet this call still goes on to the attachments, which
    // is how they become opaque again. The flag is set even when there is no object or attach
    // feature yet.
    m_bAttachmentsFaded = alpha < 1;
    if (m_object) {
        m_object->ForceSetAlpha(alpha);
    }
    const AttachFeature* attachments = GetAttachFeature();
    if (attachments == nullptr) {
        return;
    }
    attachments->ForeachObject([alpha](const AttachInfo& info) {
        // Attached effects keep their own alpha; other attached objects follow the body.
        if (info.m_obj && info.m_obj->GetObjectBaseInfo()->m_eResType != eResType::eEffect) {
            info.m_obj->ForceSetAlpha(alpha);
        }
    });
    attachments->ForeachDisplay([alpha](DisplayObjectQz& child) {
        if (child.GetAttachFeature()->ParentHandle() == 0) {  // A rider is a figure of its own.
            // The recursion sets the flag on the child too, so a later ForceSetAlpha on that child
            // reaches its own attachments.
            child.FadeWithAttachments(alpha);
        }
    });
}

// Returns false when there is no object, so the caller can tell that nothing was set.
bool DisplayObjectQz::SetMaterialProperty(std::optional<std::string_view> nodeName, std::string_view property,
                                          runtime::Vec4 value) {
    return m_object && m_object->SetMaterialProperty(nodeName, property, value);
}

void DisplayObjectQz::SetSelfFlashLevel(float level) {
    if (m_object) {
        m_object->SetFlashLevel(level);
    }
}

// Effects that are created on demand --------------------------------------------------------------------------------

void DisplayObjectQz::SetCastDistortion(bool distortion) {
    // The feature is created even when the argument is false. The same holds for the outline, grey
    // and x-ray switches below.
    if (auto* feature = GetOrAddFeature<DistortionFeature>(eFeatureType::eFT_Distortion)) {
        feature->SetCastDistortion(distortion);
    }
}

void DisplayObjectQz::SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) {
    if (auto* feature = GetOrAddFeature<OutlineFeature>(eFeatureType::eFT_Outline)) {
        feature->SetCastOutline(outline, color1, color2, size);
    }
}

void DisplayObjectQz::SetGray(bool gray) {
    if (auto* feature = GetOrAddFeature<GrayFeature>(eFeatureType::eFT_Gray)) {
        feature->SetCastGray(gray);
    }
}

// Colour and view share one feature, and whichever is set first creates it.
void DisplayObjectQz::SetXRayColor(uint32_t color) {
    if (auto* feature = GetOrAddFeature<XRayFeature>(eFeatureType::eFT_XRay)) {
        feature->SetXRayColor(color);
    }
}

void DisplayObjectQz::SetXRayView(bool xray) {
    if (auto* feature = GetOrAddFeature<XRayFeature>(eFeatureType::eFT_XRay)) {
        feature->SetXRayView(xray);
    }
}

void DisplayObjectQz::ChangeToRTShader() {
    if (auto* feature = GetOrAddFeature<RTFeature>(eFeatureType::eFT_RT)) {
        feature->ChangeToRTShader();
    }
}

// The shadow --------------------------------------------------------------------------------------------------------

void DisplayObjectQz::SetCastShadow(bool cast) {
    // Two shadows may exist side by side: the one cast by the object itself and the one drawn by
    // the shadow feature. Both are switched together so that neither stays behind. The feature is
    // not created here.
    if (m_object) {
        m_object->SetCastShadow(cast);
    }
    if (Feature* shadow = GetFeature(eFeatureType::eFT_Shadow)) {
        shadow->SetShow(cast);
    }
}

// Without a shadow feature the size is dropped, as are the quality level, the setting and the
// height in the calls below. They have to be repeated once the feature exists.
void DisplayObjectQz::SetFakeShadowSize(float size) {
    if (auto* shadow = FeatureAt<ShadowFeature>(eFeatureType::eFT_Shadow)) {
        shadow->SetFakeShadowSize(size);
    }
}

void DisplayObjectQz::SetQualityLevel(int32_t level) {
    if (auto* shadow = FeatureAt<ShadowFeature>(eFeatureType::eFT_Shadow)) {
        shadow->SetByQualityLevel(level);
    }
}

void DisplayObjectQz::ApplyShadowSetting() {
    if (auto* shadow = FeatureAt<ShadowFeature>(eFeatureType::eFT_Shadow)) {
        shadow->ApplySetting();
    }
}

void DisplayObjectQz::SetPhotoShadowHeight(float height) {
    if (auto* shadow = FeatureAt<ShadowFeature>(eFeatureType::eFT_Shadow)) {
        shadow->SetShadowHeight(height);
    }
}

// After-images ------------------------------------------------------------------------------------------------------

bool DisplayObjectQz::afterImageEnable() const {
    auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage);
    return ghosts != nullptr && ghosts->enable();
}

void DisplayObjectQz::SetafterImageEnable(bool enable) {
    // Enabling does not create the feature. If there is none, the call has no effect and
    // afterImageEnable keeps returning false.
    if (auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage)) {
        ghosts->Setenable(enable);
    }
}

runtime::Color DisplayObjectQz::afterImageMixColor() const {
    const auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage);
    // Opaque mid grey stands in when there is no feature to ask.
    return ghosts != nullptr ? ghosts->mixColor() : runtime::Color{0.5f, 0.5f, 0.5f, 1};
}

void DisplayObjectQz::SetafterImageMixColor(runtime::Color color) {
    if (auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage)) {
        ghosts->SetmixColor(color);
    }
}

float DisplayObjectQz::afterImageDuration() const {
    const auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage);
    return ghosts != nullptr ? ghosts->duration() : 0;
}

void DisplayObjectQz::SetafterImageDuration(float seconds) {
    if (auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage)) {
        ghosts->Setduration(seconds);
    }
}

float DisplayObjectQz::afterImageInterval() const {
    const auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage);
    return ghosts != nullptr ? ghosts->interval() : 0;
}

void DisplayObjectQz::SetafterImageInterval(float seconds) {
    if (auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage)) {
        ghosts->Setinterval(seconds);
    }
}

void DisplayObjectQz::ClearAfterImage() {
    if (auto* ghosts = FeatureAt<AfterImageFeature>(eFeatureType::eFT_AferImage)) {
        ghosts->Clear();
    }
}

// Picking -----------------------------------------------------------------------------------------------------------

void DisplayObjectQz::EnablePhysicsFeature(bool enable) {
    // Switching on twice keeps the existing feature. Switching off destroys it, so the collider,
    // pick flag, pick object and weight held by it have to be set again after the next start.
    if (enable) {
        GetOrAddFeature<PhysicsFeature>(eFeatureType::eFT_Physics);
    } else {
        DestroyFeature(eFeatureType::eFT_Physics);
    }
}

void DisplayObjectQz::SetNeedCollider(bool need) {
    // Only a request for a collider creates the feature. Turning the collider off leaves the
    // feature in place, because picking may still depend on it.
    if (need) {
        EnablePhysicsFeature(true);
    }
    if (PhysicsFeature* physics = GetPhysicsFeature()) {
        physics->SetCollider(need);
    }
}

void DisplayObjectQz::SetCanPick(bool canPick) {
    // Mirrors SetNeedCollider: true creates the feature if needed, false changes just the pick
    // flag and leaves the collider alone.
    if (canPick) {
        EnablePhysicsFeature(true);
    }
    if (PhysicsFeature* physics = GetPhysicsFeature()) {
        physics->SetPick(canPick);
    }
}

const PickResult* DisplayObjectQz::IsPick(const runtime::Ray& ray) const {
    const PhysicsFeature* physics = GetPhysicsFeature();
    return physics != nullptr ? physics->IsPick(ray) : nullptr;
}

runtime::Value DisplayObjectQz::PickResultObj() const {
    const PhysicsFeature* physics = GetPhysicsFeature();
    return physics != nullptr ? physics->PickResultObj() : runtime::Value();
}

void DisplayObjectQz::SetPickResultObj(runtime::Value value) {
    // The value is kept only if the physics feature exists, so SetCanPick(true) or
    // EnablePhysicsFeature(true) has to come first. The same goes for SetPickWeight.
    if (PhysicsFeature* physics = GetPhysicsFeature()) {
        physics->SetPickResultObj(std::move(value));
    }
}

int32_t DisplayObjectQz::PickWeight() const {
    const PhysicsFeature* physics = GetPhysicsFeature();
    return physics != nullptr ? physics->PickWeight() : 0;
}

void DisplayObjectQz::SetPickWeight(int32_t weight) {
    if (PhysicsFeature* physics = GetPhysicsFeature()) {
        physics->SetPickWeight(weight);
    }
}

// Billboards and the head light -------------------------------------------------------------------------------------

void DisplayObjectQz::SetBillBoardCamera(runtime::Camera* camera) {
    // The camera is not remembered for later. A call made before the body is ready has to be
    // repeated afterwards, and so does one for billboards added later.
    if (!IsInited()) {
        return;
    }
    const auto turnBillBoards = [camera](const runtime::Node* root) {
        // The check serves both uses below, as the body's node and the node of a point may each be
        // null.
        if (root != nullptr) {
            for (BillBoardBehaviour* billboard : root->GetAllBelow<BillBoardBehaviour>()) {
                billboard->SetRenderCamera(camera, true);
            }
        }
    };
    turnBillBoards(GetNode());
    // The points hold node references of their own, so each is searched in addition to the body's
    // node.
    if (const auto* points = FeatureAt<VPFeature>(eFeatureType::eFT_VP)) {
        for (const VPFeature::Point& point : points->Points()) {
            turnBillBoards(point.node.Get());
        }
    }
}

void DisplayObjectQz::SetHeadLightData(runtime::Vec3 relativePosition, runtime::Color color, float range,
                                       float intensity, bool bOpen) {
    // Turning the light off removes its node instead of hiding it. A missing object has the same
    // result, even when bOpen is true.
    if (!bOpen || !m_object) {
        runtime::Destroy(headSceneLight.Get());
        return;
    }
    if (!headSceneLight) {
        // Before the body is ready, the node waits inactive at the top of the scene.
        headSceneLight = runtime::Node::Create("HeadSceneLight", IsInited() ? GetNode() : nullptr);
        // Parent and active state are chosen only when the node is created. Later calls change
        // just the position and the light values, so a node made before the body was ready is
        // neither moved under the body nor switched on by calling this again.
        headSceneLight->SetActive(IsInited());
    }
    // The position is local, so it counts from the body's node once the light hangs below it.
    headSceneLight->Transform().SetLocalPosition(relativePosition);
    // Reuses the light from an earlier call, so repeated calls update one light and do not stack
    // several on the node.
    auto* light = headSceneLight->GetOrAdd<SceneLightInfo>();
    light->LightColor = color;
    light->LightRange = range;
    light->LightIntensity = intensity;
}

}  // namespace LightQz
