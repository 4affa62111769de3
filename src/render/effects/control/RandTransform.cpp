#include "render/effects/control/RandTransform.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

constexpr int32_t kMaxGenerations = 8;

/// Each component is uniform between minus and plus the matching component of `limit`.
runtime::Vec3 RandomOffset(runtime::Vec3 limit) {
    const auto draw = [](float max) { return runtime::Random::Next() * 2 * max - max; };
    return {draw(limit.x), draw(limit.y), draw(limit.z)};
}

runtime::Node* RandomEntry(const std::vector<runtime::Ref<runtime::Node>>& nodes) {
    return nodes[runtime::Random::Range(0, static_cast<int32_t>(nodes.size()))].Get();
}

}  // namespace

static const runtime::Described<RandTransform> describedRandTransform;

void RandTransform::Describe(runtime::TypeInfo<RandTransform>& type) {
    type.Name("Talo.EffectMake.RandTransform")
        .Base<BaseEffect>()
        .Field("v_ObjList", &RandTransform::v_ObjList)
        .Field("v_CreateObjNum", &RandTransform::v_CreateObjNum)
        .Field("v_CreateTime", &RandTransform::v_CreateTime)
        .Field("v_xWidth", &RandTransform::v_xWidth)
        .Field("v_yWidth", &RandTransform::v_yWidth)
        .Field("v_zWidth", &RandTransform::v_zWidth)
        .Field("v_xRotMax", &RandTransform::v_xRotMax)
        .Field("v_yRotMax", &RandTransform::v_yRotMax)
        .Field("v_zRotMax", &RandTransform::v_zRotMax)
        .Field("v_bHangCurObj", &RandTransform::v_bHangCurObj)
        .Field("v_bRandIndexAlways", &RandTransform::v_bRandIndexAlways)
        .Field("v_bRandPosAlways", &RandTransform::v_bRandPosAlways)
        .Field("v_bRandRotAlways", &RandTransform::v_bRandRotAlways)
        .Field("m_fDestroyTime", &RandTransform::m_fDestroyTime);
}

void RandTransform::F_Play() {
    DestroyCopies();
    m_fDestroyTime = std::max(m_fDestroyTime, 0.0f);
    v_CreateObjNum = std::max(v_CreateObjNum, 1);
    m_fCreateTime = m_CurTime = v_CreateTime / static_cast<float>(v_CreateObjNum);
}

void RandTransform::DestroyCopies() {
    for (std::size_t i = 0; i < m_CreateObjList.size(); ++i) {
        runtime::DestroyLater(m_CreateObjList[i].Get(), m_fDestroyTime * static_cast<float>(i));
    }
    m_CreateObjList.clear();
}

void RandTransform::Update() {
    if (v_ObjList.empty()) {
        return;
    }
    m_CurTime += runtime::Time::Delta() * m_fSpeedZoom;
    if (m_CurTime <= m_fCreateTime) {
        return;
    }
    m_CurTime = 0;

    std::erase(m_CreateObjList, nullptr);  // A copy may have destroyed itself.
    const bool enough = std::ssize(m_CreateObjList) >= std::max(v_CreateObjNum, 1);
    if (v_bRandPosAlways || !enough) {
        DrawPosition();
    }
    if (v_bRandRotAlways || !m_bRotation) {
        DrawAngles();
    }
    if (v_bRandIndexAlways || !enough) {
        AddCopy(enough);
    } else {
        runtime::Transform& moved = RandomEntry(m_CreateObjList)->Transform();
        moved.SetPosition(position_);
        moved.Rotate(angles_);
    }
}

void RandTransform::DrawPosition() {
    position_ = Transform().Position() + RandomOffset(runtime::Vec3{v_xWidth, v_yWidth, v_zWidth} * 0.5f);
}

void RandTransform::DrawAngles() {
    // The components of the quaternion are added as degrees, so the node's own rotation has almost no influence.
    const runtime::Quat rotation = Transform().Rotation();
    angles_ = runtime::Vec3{rotation.x, rotation.y, rotation.z} + RandomOffset({v_xRotMax, v_yRotMax, v_zRotMax});
    m_bRotation = true;
}

void RandTransform::AddCopy(bool replaceOldest) {
    runtime::Node* original = RandomEntry(v_ObjList);
    if (original == nullptr) {
        return;
    }
    // A copy gets its first update in this same frame, so a cycle in a template would never let the frame end.
    if (GetNode().IsBelow(*original) || generation_ >= kMaxGenerations) {
        runtime::Log::ErrorOnce("The effect " + original->Name() + " scatters itself");
        return;
    }
    runtime::Node* copy = runtime::Clone(original);
    for (RandTransform* inner : copy->GetAllBelow<RandTransform>(true)) {
        inner->generation_ = generation_ + 1;
    }
    copy->Transform().Rotate(angles_);
    if (v_bHangCurObj) {
        copy->SetParent(&GetNode(), runtime::Keep::World);
    }
    copy->Transform().SetPosition(position_);
    if (replaceOldest) {
        runtime::DestroyLater(m_CreateObjList.front().Get());
        m_CreateObjList.erase(m_CreateObjList.begin());
    }
    m_CreateObjList.emplace_back(copy);
}

}  // namespace LightQz
