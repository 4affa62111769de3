#pragma once

#include <gmock/gmock.h>

#include "kernel/config/GlobalConfig.h"
#include "runtime/graphics/Graphics.h"
#include "tests/support/UIFixture.h"
#include "ui/core/panel/UIDrawCall.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;
using testing::IsEmpty;
using UIEnum::eClipping;

/// A quad that has an alpha texture, turns grey like a sprite, and can fill any number of vertices.
class SurfaceWidget : public QuadWidget {
public:
    Texture* GetAlphaTexture() override { return alphaTexture.Get(); }
    void OnFill(VertexList& verts, UvList& uvs, ColorList& cols) override {
        QuadWidget::OnFill(verts, uvs, cols);
        for (Vec2& uv : uvs) {
            uv.y += grayState() ? 20.0f : 0.0f;
        }
        verts.resize(vertexCount);
        uvs.resize(vertexCount);
        cols.resize(vertexCount);
    }
    bool FadeGeometry() override {
        VertexList verts;
        UvList uvs;
        geometry.cols.clear();
        OnFill(verts, uvs, geometry.cols);
        return true;
    }
    static void Describe(TypeInfo<SurfaceWidget>& type) { type.Name("SurfaceWidget").Base<QuadWidget>(); }

    Ref<Texture> alphaTexture;
    std::size_t vertexCount = 4;
};

class PanelFixture : public UIFixture {
protected:
    ~PanelFixture() override {
        GlobalConfig::s_bMergerUIDrawCall = false;
        UIPanel::s_bUseExSortingModel = false;
    }

    static Texture2D* Filled(Color color) {
        Texture2D* texture = Make<Texture2D>(1, 1);
        texture->SetPixel(0, 0, color);
        return texture;
    }
    /// Returns a new material with a texture of its own.
    static Material* Atlas(Color color = kWhite, std::string_view shader = "Unlit/Transparent Colored") {
        Material* atlas = Make<Material>(Shader::Register(shader));
        atlas->SetMainTexture(Filled(color));
        return atlas;
    }
    SurfaceWidget* AddSurface(Material* atlas, int depth, UIPanel* owner = nullptr, Vec3 position = {}) {
        auto* widget = Add<SurfaceWidget>(owner != nullptr ? &owner->GetNode() : root, position);
        widget->SetMaterial(atlas);
        widget->Setdepth(depth);
        return widget;
    }
    UIPanel* AddPanel(UIPanel* above, eClipping clipping = eClipping::eNone, Vec2 size = {200, 100}) {
        UIPanel* added = Add<UIPanel>(&above->GetNode());
        added->Setclipping(clipping);
        added->SetbaseClipRegion({0, 0, size.x, size.y});
        added->Setdepth(above->depth() + 1);
        return added;
    }

    static const Mesh& MeshOf(const Ref<UIDrawCall>& drawCall) {
        return *drawCall->GetNode().Get<MeshFilter>()->SharedMesh();
    }
    /// The number of widgets in each draw call.
    static std::vector<int> Runs(const UIPanel* owner) {
        std::vector<int> runs;
        for (const Ref<UIDrawCall>& drawCall : owner->drawCalls) {
            runs.push_back(drawCall->widgetCount);
        }
        return runs;
    }
};

}  // namespace
