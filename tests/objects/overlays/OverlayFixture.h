#pragma once

#include <string>
#include <vector>

#include "data/shader/ShaderLooks.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "tests/support/ObjectFixture.h"

/// The object registry with the overlay shaders, drawn with OpenGL on black. The main camera shows x and y of the world
/// in pixels, with the origin in the lower left corner.
class OverlayFixture : public ObjectFixture {
protected:
    static constexpr int32_t kWidth = 200, kHeight = 100;
    static constexpr runtime::Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};

    OverlayFixture() { runtime::GraphicsDevice::Install(runtime::MakeGlDevice({kWidth, kHeight, "", false})); }
    ~OverlayFixture() override {
        StopServices();
        runtime::GraphicsDevice::Install(nullptr);
    }

    void Start() {
        using namespace LightQz;
        ObjectFixture::Start();
        for (int32_t id = ShaderIds::SHADE_BOTTOM_SHADOW; id <= ShaderIds::QUAD_BASE_IMAGE_UNTRANS_T2; ++id) {
            ShaderManager::Inst->m_mats[id] =
                runtime::Shader::Register("overlay " + std::to_string(id), *FindShaderLook(id));
        }
        runtime::Camera& camera = MainCamera();
        camera.clearFlags = runtime::ClearFlags::Color;
        camera.background = runtime::kBlack;
        camera.orthographic = true;
        camera.orthographicSize = kHeight / 2;
        camera.nearClip = 1;
        camera.farClip = 100;
        camera.Transform().SetPosition({kWidth / 2, kHeight / 2, -20});
        camera.Transform().SetEuler({});
    }

    static runtime::Camera& MainCamera() { return *LightQz::RenderSingleton::Inst->GetMainCamera(); }

    /// A material whose texture of 20 x 20 is red at the top left, green at the bottom left and blue on the right.
    static runtime::Material* Swatches() {
        auto* texture = runtime::Make<runtime::Texture2D>(20, 20);
        texture->SetSmooth(false);
        for (int32_t i = 0; i < 400; ++i) {
            texture->SetPixel(i % 20, i / 20, i % 20 >= 10 ? kBlue : i / 20 >= 10 ? kRed : kGreen);
        }
        auto* material = runtime::Make<runtime::Material>();
        material->SetMainTexture(texture);
        return material;
    }

    /// The pixel of the last frame.
    static runtime::Color Seen(int32_t x, int32_t y) {
        const runtime::Image image = runtime::GraphicsDevice::Current().Read(nullptr, x, y, 1, 1);
        const uint8_t* pixel = image.At(0, 0);
        return {pixel[0] / 255.0f, pixel[1] / 255.0f, pixel[2] / 255.0f, 1};
    }

    /// The renderers on the active nodes of this name, in the order of their creation.
    static std::vector<runtime::Renderer*> Drawing(std::string_view name) {
        std::vector<runtime::Renderer*> found = runtime::All<runtime::Renderer>();
        std::erase_if(found, [name](const runtime::Renderer* one) { return one->GetNode().Name() != name; });
        std::ranges::sort(found, {}, &runtime::Renderer::Id);
        return found;
    }
    static const std::vector<runtime::Vec4>& Vectors(const runtime::Renderer* renderer, std::string_view property) {
        return *renderer->SharedMaterial()->Values().Find<std::vector<runtime::Vec4>>(runtime::Shader::Id(property));
    }
};
