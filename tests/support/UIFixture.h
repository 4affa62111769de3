#pragma once

#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Material.h"
#include "runtime/platform/Device.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/UIShaders.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIDrawCall.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

/// A widget that draws one quad in its colour with its own material, and counts how often it was filled.
class QuadWidget : public LightQz::UIWidget {
public:
    void OnFill(LightQz::VertexList& verts, LightQz::UvList& uvs, LightQz::ColorList& cols) override {
        ++fills;
        const auto [left, bottom, right, top] = GetDrawingDimensions();
        verts.insert(verts.end(), {{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}});
        uvs.insert(uvs.end(), {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        cols.insert(cols.end(), 4, {mColor.r, mColor.g, mColor.b, finalAlpha});
        CallOnPostFill(this, 0, verts, uvs, cols);
    }
    static void Describe(runtime::TypeInfo<QuadWidget>& type) { type.Name("QuadWidget").Base<UIWidget>(); }

    int fills = 0;
};

/// A device that draws nothing and allocates nothing. `Screen::SetResolution` changes its size.
class ResizableScreen : public runtime::GraphicsDevice {
public:
    std::string Name() const override { return "resizable"; }
    runtime::Vec2 ScreenSize() const override { return size_; }
    bool SetScreenSize(int32_t width, int32_t height, bool) override {
        size_ = {static_cast<float>(width), static_cast<float>(height)};
        return true;
    }
    void Begin(const runtime::View&) override {}
    void Clear(bool, bool, runtime::Color) override {}
    void Draw(const runtime::DrawCall&) override {}
    runtime::Image Read(runtime::RenderTexture*, int32_t, int32_t, int32_t width, int32_t height) override {
        return {width, height};
    }

private:
    runtime::Vec2 size_{800, 600};
};

/// A UI root with a camera and a panel, which has run its first frame. One UI unit is one pixel of a screen of 800 by
/// 600, and the origin is the centre of the screen. A test that looks at the drawing installs another device.
class UIFixture : public SceneFixture {
protected:
    UIFixture() {
        runtime::GraphicsDevice::Install(std::make_unique<ResizableScreen>());
        LightQz::UICamera::Reset();
        panel = LightQz::WgtTools::CreateUIRoot(false, runtime::Node::LayerNamed("UI"));
        root = &panel->GetNode();
        camera = root->GetBelow<runtime::Camera>();
        material = runtime::Make<runtime::Material>(runtime::Shader::Find("Unlit/Transparent Colored"));
        Frames();
    }
    ~UIFixture() override {
        LightQz::UICamera::Reset();
        LightQz::StreamDataBehaviour::ResetCallbackIds();
        runtime::GraphicsDevice::Install(nullptr);
    }

    /// Adds a child node with the component, by default below the root. It starts in the next frame.
    template <class T>
    T* Add(runtime::Node* parent = nullptr, runtime::Vec3 position = {}) {
        T* component = LightQz::WgtTools::AddChild_Wgt<T>(parent != nullptr ? parent : root);
        component->Transform().SetLocalPosition(position);
        return component;
    }
    /// Adds a quad of 100 by 100 pixels that draws with `material`.
    QuadWidget* AddQuad(runtime::Node* parent = nullptr, runtime::Vec3 position = {}, int depth = 0) {
        QuadWidget* quad = Add<QuadWidget>(parent, position);
        quad->SetMaterial(material.Get());
        quad->Setdepth(depth);
        return quad;
    }

    UIShaders shaders;
    runtime::Node* root;
    LightQz::UIPanel* panel;
    runtime::Camera* camera;
    runtime::Ref<runtime::Material> material;
};
