/*
 * Sets up a resource catalogue, the camera world and the post-effect service, and gives tests
 * short calls for effects in the main world. Open writes a table row and then adds the effect, so
 * the new component finds its parameters; Close removes the effect but leaves the row. OnCamera
 * then shows what the service did to the camera.
 */
#pragma once

#include "render/camera/RenderSingleton.h"
#include "render/post/PostEffect.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/PostEffectSingleton.h"
#include "runtime/graphics/Graphics.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ResourceFixture.h"

/// The post-effect service with the main camera world, the shader 12012 and the texture resources 12 and 1000, whose
/// widths are 12 and 3. The table starts empty.
class PostEffectFixture : public ResourceFixture {
protected:
    using Effect = LightQz::ePostEffectType;
    static constexpr LightQz::eWorldType kWorld = LightQz::eWorldType::eTrueWorld;
    static constexpr Effect kVisibleEffects[] = {
        Effect::eBloom, Effect::eMotionBlur,   Effect::eDistortion,     Effect::eSprite,
        Effect::eGray,  Effect::eDepthOfField, Effect::eBloomPlus,      Effect::eSceneDistortion,
        Effect::eGlow,  Effect::eGaussianBlur, Effect::eMotionBlurPlus, Effect::eDepthDistortionEffect};

    void SetUp() override {
        using namespace LightQz;
        // Each image has its own width, so a test can tell from Width() which of the two resources
        // arrived.
        for (const auto& [id, width] : {std::pair{12, 12}, std::pair{1000, 3}}) {
            const std::vector<uint8_t> png = runtime::EncodePng(runtime::Image(width, 1));
            AddFile({.id = id, .name = "texture" + std::to_string(id), .type = "tex"},
                    BundleWriter().Add("image", runtime::AssetKind::Image, png).Bytes());
        }
        LoadCatalogue();
        AddService<RenderSingleton>().InitSingleton();
        AddService<PostEffectSingleton>().InitSingleton();
        ShaderManager::Inst->m_mats[12012] = runtime::Shader::Find("lightqz/imageeffect/distortion");
        camera = RenderSingleton::Inst->GetMainCamera();
        camera->Transform().SetPosition({});
        camera->Transform().SetRotation(runtime::kNoRotation);
        // Half the view height at distance d is therefore d * tan(30 degrees), which tests use to
        // place objects by pixels.
        camera->fieldOfView = 60;
    }

    static LightQz::PostEffectSingleton& Post() { return *LightQz::PostEffectSingleton::Inst; }
    static LightQz::PostEffectCsv& Table() {
        return *LightQz::CsvWrapperManager::Inst->GetCsv<LightQz::PostEffectCsv>(LightQz::eAllCSV::ePostEffect);
    }
    /// Gives the type a table row with these parameters and adds it to the main world.
    static void Open(Effect type, const std::string& parameters = "") {
        // The parameters are the fourth field. The type comes from the argument, not from the 0 at
        // the start of the row.
        Table().SetCsvByString(type, "0;name;;" + parameters);
        Post().AddPostEffect(kWorld, type);
    }
    static void OpenAll() {
        for (const Effect type : kVisibleEffects) {
            Open(type);
        }
    }
    static void Close(Effect type) { Post().RemovePostEffect(kWorld, type); }
    template <class T>
    T* OnCamera() const {
        // The exact match keeps a SceneDistortion from being returned as a Distortion.
        return camera->GetNode().GetExact<T>();
    }

    runtime::Ref<runtime::Camera> camera;
};
