/*
 * Plays one floating text from a row of atlas sprites and a clip. SetFlowEffect captures the
 * anchor point, the clip and the sprites, and Play permits movement. Each Update then evaluates
 * the curves into the animated position, scale and color, which it passes to the container with
 * the projected screen point. Destroy must come before the object is used for another text,
 * because the sprites are added to the container and animated values persist.
 */
#include "objects/overlays/floating/Image3DFloatStringEffect.h"

#include <algorithm>
#include <string_view>

#include "data/anim/AnimationData.h"
#include "objects/overlays/floating/OverlayAnchor.h"

namespace LightQz {
namespace {

eFloatStringEffectProp PropertyOfCurve(std::string_view name) {
    // They are in the order of the enumeration, from 1.
    constexpr std::string_view kNames[] = {
        "m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z", "m_LocalScale.x",    "m_LocalScale.y",
        "m_LocalScale.z",    "material._Color.r", "material._Color.g", "material._Color.b", "material._Color.a",
    };
    // The index in the table plus one is the enumeration value: "m_LocalScale.x" has index 3 and
    // gives 4, eScaleX. For an unknown name the search ends at index 10, and 11 is outside the
    // range of IntToType, which gives eError.
    return FloatStringEffectProp::IntToType(static_cast<int32_t>(std::ranges::find(kNames, name) - kNames) + 1);
}

/// A time outside the keys gives the value of the last key, even if it lies before the first.
float LinearValue(const std::vector<runtime::CurveKey>& keys, float time) {
    for (std::size_t i = 1; i < keys.size(); ++i) {
        const runtime::CurveKey &from = keys[i - 1], &to = keys[i];
        // The interval excludes its end, so two keys with the same time never match and the
        // division cannot be by zero. With keys 0 at 0 s and 10 at 0.5 s, a time of 0.25 s gives
        // 5.
        if (from.time <= time && time < to.time) {
            return from.value + (time - from.time) / (to.time - from.time) * (to.value - from.value);
        }
    }
    return keys.back().value;
}

}  // namespace

void Image3DFloatStringEffect::SetFlowEffect(std::span<const int32_t> flow, const DisplayObjectQz* target,
                                             eBoneName posName, runtime::Vec3 posOffset,
                                             std::shared_ptr<const AnimationClipData> clipData, eImage3DAlign align) {
    if (clipData == nullptr) {
        return;
    }
    m_TargetPos = OverlayAnchor::Of(target, posName).position;
    m_vPosition = posOffset;
    mContainer.SetAlign(align);
    mContainer.SetIsGloup(true);
    m_ClipData = std::move(clipData);
    m_propIndexList.clear();
    for (const auto& curve : m_ClipData->_curves) {
        // Unknown properties are stored too, as eError, because UpdateProperty pairs entry i with
        // curve i.
        m_propIndexList.push_back(PropertyOfCurve(curve->_propertyName));
    }
    for (const int32_t index : flow) {
        // An index that the atlas lacks is logged and skipped, and the rest of the row is still
        // built.
        if (const AtlasInfo* info = Atlas::GetInst().GetAtlasInfoOrLog(index, eCombineType::eCT_ImageTrans)) {
            Image3D image;
            image.InitImage3D(eCombineType::eCT_ImageTrans);
            image.SetSprite(*info);
            mContainer.AddImage3D(image);
        }
    }
}

void Image3DFloatStringEffect::Play() {
    m_isPlaying = true;
    m_isFinished = false;
}

void Image3DFloatStringEffect::Update(double now, const OverlayView& view) {
    // The clock starts here even before Play, so the limit of s_maxPlayTime also ends a text that
    // never plays.
    m_startTime = m_startTime.value_or(now);
    if (now - *m_startTime >= s_maxPlayTime) {
        m_isFinished = true;
        return;
    }
    if (!m_isPlaying) {
        return;
    }
    UpdateFrameInfo(now);
    const runtime::Vec3 point = m_TargetPos + m_vAnimPos + m_vPosition + view.ShakeBias();
    mContainer.SetPosition(view.ScreenPoint(point));
    mContainer.SetScaleXY(m_vAnimScale.x, m_vAnimScale.y);
    mContainer.SetColor(m_color);
    mContainer.Update();
}

void Image3DFloatStringEffect::UpdateFrameInfo(double now) {
    if (m_ClipData != nullptr) {
        const auto time = static_cast<float>(now - m_startTime.value_or(now));
        // The comparison is strict: a clip of 1.2 s still shows its last values at exactly 1.2 s
        // and finishes at the first later time.
        m_isFinished = time > UpdateProperty(time);
    }
}

float Image3DFloatStringEffect::UpdateProperty(float time) {
    float length = 0;
    for (std::size_t i = 0; i < m_propIndexList.size(); ++i) {
        const std::vector<runtime::CurveKey>& keys = m_ClipData->_curves[i]->_keyFrame;
        if (!keys.empty()) {
            length = std::max(length, keys.back().time);
            SetCurTimeProperty(m_propIndexList[i], LinearValue(keys, time));
        }
    }
    return length;
}

void Image3DFloatStringEffect::SetCurTimeProperty(eFloatStringEffectProp property, float value) {
    using enum eFloatStringEffectProp;
    switch (property) {
        case ePositionX: m_vAnimPos.x = value; break;
        case ePositionY: m_vAnimPos.y = value; break;
        case ePositionZ: m_vAnimPos.z = value; break;
        case eScaleX: m_vAnimScale.x = value; break;
        case eScaleY: m_vAnimScale.y = value; break;
        case eScaleZ: m_vAnimScale.z = value; break;
        case eColorR: m_color.r = value; break;
        case eColorG: m_color.g = value; break;
        case eColorB: m_color.b = value; break;
        case eColorA: m_color.a = value; break;
        case eError: break;
    }
}

void Image3DFloatStringEffect::Destroy() {
    mContainer.Destroy();
    m_ClipData = nullptr;
    m_propIndexList.clear();
    m_startTime.reset();
    m_isFinished = true;
    m_isPlaying = false;
    // A clip writes only the properties for which it has curves, so values left here would show in
    // the next text.
    m_vAnimPos = {};
    m_vAnimScale = {1, 1, 1};
    m_color = runtime::kWhite;
}

}  // namespace LightQz
