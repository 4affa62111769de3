/*
 * Runs one effect as a component on the camera's node and feeds it by field name. Loading reads
 * the table row, adds the component and then writes the row's numbers into it; later setters take
 * the same path through `SetField`. Textures arrive later, through requests in `m_textures` whose
 * callbacks write the field when the load ends. The distortion effect also gets a camera of its
 * own, and its texture field receives that camera's target.
 */
#include "render/post/PostEffect.h"

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "render/camera/CameraWorld.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/image/Bloom.h"
#include "render/post/image/BloomPlus.h"
#include "render/post/image/CameraPerRender.h"
#include "render/post/image/DepthDistortionEffect.h"
#include "render/post/image/DepthOfField.h"
#include "render/post/image/Distortion.h"
#include "render/post/image/GaussianBlur.h"
#include "render/post/image/Glow.h"
#include "render/post/image/Gray.h"
#include "render/post/image/MotionBlur.h"
#include "render/post/image/MotionBlurPlus.h"
#include "render/post/image/SpriteEffect.h"
#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

constexpr int32_t kDistortionTextureId = 12;
constexpr int32_t kEffectTextureWeight = 1;
constexpr std::string_view kEffectTextureMissing = "没有找到此纹理资源";

/// Returns null for a type that has no component.
const runtime::Type* ComponentOf(ePostEffectType type) {
    using runtime::TypeOf;
    switch (type) {
        case ePostEffectType::eBloom: return &TypeOf<Bloom>();
        case ePostEffectType::eMotionBlur: return &TypeOf<MotionBlur>();
        case ePostEffectType::eDistortion: return &TypeOf<Distortion>();
        case ePostEffectType::eSprite: return &TypeOf<SpriteEffect>();
        case ePostEffectType::eGray: return &TypeOf<Gray>();
        case ePostEffectType::eDepthOfField: return &TypeOf<DepthOfField>();
        case ePostEffectType::eBloomPlus: return &TypeOf<BloomPlus>();
        case ePostEffectType::eSceneDistortion: return &TypeOf<SceneDistortion>();
        case ePostEffectType::eGlow: return &TypeOf<Glow>();
        case ePostEffectType::eDepthDistortionEffect: return &TypeOf<DepthDistortionEffect>();
        case ePostEffectType::eGaussianBlur: return &TypeOf<GaussianBlur>();
        case ePostEffectType::eMotionBlurPlus: return &TypeOf<MotionBlurPlus>();
        default: return nullptr;
    }
}

}  // namespace

PostEffect::PostEffect(ePostEffectType type, std::shared_ptr<CameraWorld> camera)
    : m_uId(type), m_cam(std::move(camera)) {}

PostEffectsBase* PostEffect::Script() const {
    return m_script.Get();
}

void PostEffect::LoadPostEffect() {
    const auto table = CsvWrapperManager::Inst->GetCsv<PostEffectCsv>(eAllCSV::ePostEffect);
    const PostEffectCsv::Row row = table != nullptr ? table->GetCsv(m_uId) : nullptr;
    if (row == nullptr) {
        return;
    }
    // The component has to exist before the loop, because `SetField` writes straight into it and
    // fails without one.
    AddEffectScript();
    // Texture items and items of unknown kind hold no value, so they match neither branch and
    // leave their fields as they are.
    for (const PostEffectParameter& parameter : PostEffectParameter::Parse(row->data)) {
        if (const float* number = std::get_if<float>(&parameter.value)) {
            SetFloat(parameter.name, *number);
        } else if (const auto* vector = std::get_if<runtime::Vec4>(&parameter.value)) {
            SetField(parameter.name, runtime::Value::Pack(*vector));
        }
    }
}

void PostEffect::AddEffectScript() {
    runtime::Node* root = m_cam != nullptr ? m_cam->GetRoot() : nullptr;
    const runtime::Type* component = ComponentOf(m_uId);
    if (root == nullptr || component == nullptr || root->GetExact(*component) != nullptr) {
        return;
    }
    // `m_script` is set only here, after the checks above. If one of them returns early it stays
    // null, and the setters then change no field.
    m_script = static_cast<PostEffectsBase*>(root->Add(*component));
    if (m_uId == ePostEffectType::eDistortion) {
        InitEffectCamera();
    } else if (m_uId == ePostEffectType::eDepthDistortionEffect) {
        static_cast<DepthDistortionEffect&>(*m_script).SetOrCheckNewCam();
    }
}

void PostEffect::RemoveEffectScript() {
    runtime::Node* root = m_cam != nullptr ? m_cam->GetRoot() : nullptr;
    if (const runtime::Type* component = ComponentOf(m_uId); root != nullptr && component != nullptr) {
        runtime::Destroy(root->GetExact(*component));
    }
    // The extra camera is a separate node under the root, so destroying the component does not
    // remove it.
    runtime::Destroy(m_distortionCamera.Get());
}

void PostEffect::InitEffectCamera() {
    // The new camera's depth is derived from the world camera, so without one no distortion camera
    // is made.
    const runtime::Camera* worldCamera = m_cam->GetCamera();
    if (worldCamera == nullptr) {
        return;
    }
    const int32_t layer = runtime::Node::LayerNamed("Posteffect");
    m_distortionCamera = runtime::Node::Create("PostEffectCamera", m_cam->GetRoot());
    runtime::Camera& camera = *m_distortionCamera->Add<runtime::Camera>();
    camera.clearFlags = runtime::ClearFlags::Color;
    camera.background = {0.5f, 0.5f, 0.5f, 1};
    // The mask has one bit per layer: layer 8, for instance, gives 256, and the camera then draws
    // that layer alone.
    camera.cullingMask = 1U << layer;
    camera.orthographic = true;
    camera.depth = worldCamera->depth - 1;

    const runtime::Ref<CameraPerRender> script = m_distortionCamera->Add<CameraPerRender>();
    ResourceUse& texture = m_textures["distortionMap"];
    // The callback can run after this function has returned. It keeps `this` and a reference to
    // the map entry: the class cannot be copied, and a `std::map` does not move its entries when
    // others are added, so both addresses hold while the effect and the entry exist.
    const auto onEnded = [this, &texture, script, layer](bool loaded) {
        if (!loaded) {
            LDebug::Error(kEffectTextureMissing);
        } else if (script) {
            // `Init` receives the loaded texture. The effect's own field gets the script's target
            // instead, which is read only after `Init`.
            script->Init(layer, texture.Content<runtime::Texture>());
            SetField("distortionMap", script->target.Get());
        }
    };
    texture.Request(kDistortionTextureId, onEnded, kEffectTextureWeight);
}

void PostEffect::SetEnable(bool bEnable) {
    if (m_script) {
        m_script->SetEnable(bEnable);
    }
    if (m_distortionCamera) {  // Nothing reads its image while the effect is off.
        m_distortionCamera->SetActive(bEnable);
    }
}

bool PostEffect::SetField(const std::string& name, const runtime::Value& value) {
    // The search starts from the component's exact type, since `m_script` is declared as the base
    // class and the named fields belong to the concrete effect. A missing component, field or
    // address each ends in false, as does a value that the field's type refuses.
    const runtime::Field* field = m_script ? m_script->ExactType().FindField(name) : nullptr;
    void* address = field != nullptr ? field->Address(m_script.Get()) : nullptr;
    return address != nullptr && field->ValueType().Write(address, value);
}

void PostEffect::SetFloat(const std::string& name, float value) {
    // The value is tried as a float first, and only if that fails as an integer, so 3.7 reaches an
    // integer field as 3. The second result is dropped, which is why an unknown name passes
    // silently.
    if (!SetField(name, value)) {
        SetField(name, runtime::ToInt(value));
    }
}

void PostEffect::SetTexture(const std::string& name, runtime::Texture* texture) {
    // A pending request is dropped so that its callback cannot later overwrite the texture given
    // here. One that has ended stays in the map.
    if (const auto request = m_textures.find(name); request != m_textures.end() && !request->second.HasEnded()) {
        m_textures.erase(request);
    }
    if (m_script && !SetField(name, texture)) {
        LDebug::Error("后期脚本中找不到名为" + name + "的参数");
    }
}

void PostEffect::SetCusTexture(const std::string& name, int32_t resourceId) {
    // The cast gives the null the type of a texture pointer, as the field expects. Clearing comes
    // before the request, so it cannot wipe out a texture that the callback has set; if loading
    // fails, the field stays null.
    SetField(name, static_cast<runtime::Texture*>(nullptr));
    ResourceUse& texture = m_textures[name];
    // `name` is captured by value because the caller's string may be gone when the load ends.
    const auto onEnded = [this, &texture, name](bool loaded) {
        if (loaded) {
            SetField(name, texture.Content<runtime::Texture>());
        } else if (GlobalConfig::UseDevelop()) {
            LDebug::Error(kEffectTextureMissing);
        }
    };
    texture.Request(resourceId, onEnded, kEffectTextureWeight);
}

}  // namespace LightQz
