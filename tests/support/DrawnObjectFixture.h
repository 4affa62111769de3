#pragma once

#include "data/shader/ShaderLooks.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "tests/support/ObjectFixture.h"

/// `ObjectFixture` with a real screen and full ambient light, for tests that look at pixels.
class DrawnObjectFixture : public ObjectFixture {
protected:
    static constexpr int32_t kScreenSize = 128;

    explicit DrawnObjectFixture(bool withScreen = true) {
        if (withScreen) {
            runtime::GraphicsDevice::Install(runtime::MakeGlDevice({kScreenSize, kScreenSize, "", false}));
        }
        runtime::RenderSettings::Current().ambientLight = runtime::kWhite;
    }
    ~DrawnObjectFixture() override {
        StopServices();
        runtime::GraphicsDevice::Install(nullptr);
        runtime::RenderSettings::Current() = {};
    }

    /// Makes the shader service return the program that is bound to the id.
    static runtime::Shader* AddShader(int32_t id, std::string_view name) {
        runtime::Shader* shader = runtime::Shader::Register(name, *LightQz::FindShaderLook(id));
        LightQz::ShaderManager::Inst->m_mats[id] = shader;
        return shader;
    }
    /// Replaces the main camera by one that shows x and y from -4 to 4 on black.
    static void LookFromTheFront() {
        LightQz::RenderSingleton::Inst->GetMainCamera()->SetEnabled(false);
        auto* camera = runtime::Node::Create("Front")->Add<runtime::Camera>();
        camera->Transform().SetLocalPosition({0, 0, -10});
        camera->orthographic = true;
        camera->orthographicSize = 4;
        camera->clearFlags = runtime::ClearFlags::Color;
        camera->background = runtime::kBlack;
    }
    /// The colour at a point of the target or the screen, both of which run from -1 to 1.
    static runtime::Color Seen(runtime::Vec2 point, runtime::RenderTexture* target = nullptr) {
        runtime::GraphicsDevice& device = runtime::GraphicsDevice::Current();
        const runtime::Vec2 size = device.SizeOf(target);
        const runtime::Image pixel = device.Read(target, static_cast<int32_t>((point.x + 1) / 2 * size.x),
                                                 static_cast<int32_t>((point.y + 1) / 2 * size.y), 1, 1);
        const uint8_t* bytes = pixel.At(0, 0);
        return runtime::Color{float(bytes[0]), float(bytes[1]), float(bytes[2]), float(bytes[3])} * (1 / 255.0f);
    }
    static testing::AssertionResult IsNear(runtime::Color seen, runtime::Color wanted) {
        if (runtime::Length(runtime::Vec4(seen) - runtime::Vec4(wanted)) < 0.03f) {
            return testing::AssertionSuccess();
        }
        return testing::AssertionFailure() << "saw " << seen.r << ", " << seen.g << ", " << seen.b << ", " << seen.a;
    }
};
