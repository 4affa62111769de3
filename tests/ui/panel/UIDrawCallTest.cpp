#include "tests/ui/panel/PanelFixture.h"
#include "ui/core/panel/UICacheGeometries.h"
#include "ui/core/panel/UIDrawCallMaterialCache.h"
#include "ui/core/panel/UIMergerDrawCall.h"

namespace {

class UIDrawCallTest : public PanelFixture {
protected:
    static Vec4 VectorOf(const UIWidget* widget, std::string_view property) {
        return widget->drawCall->dynamicMaterial()->Vector(Shader::Id(property));
    }
    static std::string ShaderOf(const UIWidget* widget) {
        return widget->drawCall->dynamicMaterial()->Shader()->Name();
    }
};

TEST_F(UIDrawCallTest, NormalisesShaderNames) {
    const std::pair<const char*, const char*> cases[] = {
        {"Hidden/Unlit/Transparent Colored 2", "Unlit/Transparent Colored"},
        {"Unlit/Transparent Colored 0", "Unlit/Transparent Colored 0"},
        {"GUI/Text Shader", "Unlit/Text"},
        {"Unlit/Transparent Colored (SoftClip)", "Unlit/Transparent Colored"},
        {"Hidden/Unlit/Text (TextureClip)", "Unlit/Text"},
        {" 1", " 1"},
    };
    for (const auto& [name, normalised] : cases) {
        EXPECT_EQ(UIDrawCall::NormalizeShaderName(name), normalised);
    }
}

TEST_F(UIDrawCallTest, RefusesBadVertexCountsAndRecovers) {
    SurfaceWidget* widget = AddSurface(Atlas(), 0);
    const auto trianglesWith = [&](std::size_t vertexCount) {
        widget->vertexCount = vertexCount;
        widget->MarkAsChanged();
        Frames();
        return widget->drawCall->triangles();
    };
    EXPECT_EQ(trianglesWith(64996), 32498);
    EXPECT_EQ(trianglesWith(10), 0);
    EXPECT_TRUE(log.Contains("UIWidgets must fill the buffer with 4 vertices per quad. Found 10"));
    EXPECT_EQ(trianglesWith(65000), 0);
    EXPECT_TRUE(log.Contains("Too many vertices on one panel: 65000"));
    EXPECT_EQ(trianglesWith(4), 2);
    EXPECT_EQ(trianglesWith(8), 4);
    EXPECT_EQ(MeshOf(widget->drawCall).Triangles().back(), 6U);
}

TEST_F(UIDrawCallTest, ChoosesItsMaterialByClippingAndWritesTheClipChain) {
    UIPanel* outer = AddPanel(panel, eClipping::eSoftClip, {400, 200});
    UIPanel* inner = AddPanel(outer);
    inner->Transform().SetLocalPosition({50, 0, 0});
    inner->Transform().SetLocalScale({1, 2, 1});
    inner->SetclipSoftness({0, 10});
    inner->SetAlpha(0.5f);
    const SurfaceWidget* widget = AddSurface(Atlas(), 0, inner);
    Frames();
    EXPECT_EQ(ShaderOf(widget), "Hidden/Unlit/Transparent Colored 1");
    const Material* once = widget->drawCall->dynamicMaterial();

    inner->Setclipping(eClipping::eSoftClip);
    Frames();
    EXPECT_EQ(ShaderOf(widget), "Hidden/Unlit/Transparent Colored 2");
    EXPECT_EQ(VectorOf(widget, "_ClipRange0"), (Vec4{0, 0, 0.01f, 0.02f}));
    EXPECT_EQ(VectorOf(widget, "_ClipArgs0"), (Vec4{1000, 5, 0, 1}));
    EXPECT_LT(Length(VectorOf(widget, "_ClipRange1") - Vec4{0.25f, 0, 0.005f, 0.02f}), 1e-5f);
    EXPECT_EQ(VectorOf(widget, "_PanelAlphaMix"), (Vec4{0.5f, 10, 0, 0}));
    EXPECT_EQ(UIDrawCallMaterialCache::GeClipCountMaterial("Unlit/Transparent Colored", 1), once);
    EXPECT_THAT(log.Lines(), IsEmpty());

    widget = AddSurface(Atlas(), 0, AddPanel(AddPanel(inner, eClipping::eSoftClip), eClipping::eSoftClip));
    Frames();
    EXPECT_TRUE(log.Contains("超过UI裁剪重数"));
    EXPECT_EQ(ShaderOf(widget), "Unlit/T2/Transparent Colored_T2");
    EXPECT_EQ(VectorOf(widget, "_ClipRange4").z, 0.005f);

    inner->Transform().SetLocalEuler({10, 0, 0});
    Frames();
    EXPECT_TRUE(log.Contains("Panel can only be clipped properly if X and Y rotation is left at 0 "));
}

TEST_F(UIDrawCallTest, RunsCallbacksAndTheUvClockBeforeEachRender) {
    std::vector<Material*> rendered;
    int created = 0;
    panel->onCreateDrawCall = [&](UIDrawCall*, MeshFilter*, MeshRenderer*) { ++created; };
    SurfaceWidget* widget = AddSurface(Atlas(kWhite, "Unlit/Transparent Colored UV"), 0);
    widget->AddOnRender([&](Material* drawn) { rendered.push_back(drawn); });
    Frames();
    widget->MarkAsChanged();
    Frames();
    Material* drawn = widget->drawCall->dynamicMaterial();
    EXPECT_THAT(rendered, ElementsAre(drawn, drawn));
    EXPECT_NEAR(VectorOf(widget, "_UVTime").x, 0.02f, 1e-4f);
    EXPECT_EQ(created, 1);

    const Ref<UIDrawCall> first = widget->drawCall;
    panel->RebuildAllDrawCalls();
    Frames();
    EXPECT_FALSE(first) << "A draw call with a creation callback is not reused.";
    EXPECT_EQ(created, 2);
}

TEST_F(UIDrawCallTest, AReusedMaterialKeepsNothingOfItsLastUser) {
    Material* fancy = Atlas();
    fancy->SetKeyword("GLOW", true);
    fancy->Values().SetTextureScale(Shader::Id("_MainTex"), {2, 2});
    panel->SetAlpha(0.5f);
    SurfaceWidget* widget = AddSurface(fancy, 0);
    Frames();
    const Material* drawn = widget->drawCall->dynamicMaterial();
    EXPECT_TRUE(drawn->Keyword("GLOW"));

    panel->SetAlpha(1);
    widget->SetMaterial(material.Get());
    Frames();
    ASSERT_EQ(widget->drawCall->dynamicMaterial(), drawn);
    EXPECT_THAT(drawn->Keywords(), IsEmpty());
    EXPECT_EQ(drawn->TextureScale(Shader::Id("_MainTex")), (Vec2{1, 1}));
    EXPECT_EQ(VectorOf(widget, "_PanelAlphaMix").x, 1);
}

TEST_F(UIDrawCallTest, MaterialCachesAreBounded) {
    const auto parkUntilFull = [](const std::string& name) {
        int parked = 0;
        while (UIDrawCallMaterialCache::PushDeafultMaterial(Make<Material>(), name)) {
            ++parked;
        }
        return parked;
    };
    EXPECT_EQ(parkUntilFull("a"), 128);
    EXPECT_EQ(parkUntilFull("b"), 128);
    EXPECT_EQ(parkUntilFull("c"), 0);
    EXPECT_FALSE(UIDrawCallMaterialCache::PushClipCountMaterial(Make<Material>(), "a", 4));

    UIDrawCallMaterialCache::ClearAll();
    EXPECT_EQ(UIDrawCallMaterialCache::GetDefaultMaterial("a")->Shader(), WgtHelper::DefaultShader());
    EXPECT_TRUE(log.Contains("未知的ui shader类型!a"));
}

TEST_F(UIDrawCallTest, MergesTwoTexturesOfOneFamily) {
    GlobalConfig::s_bMergerUIDrawCall = true;
    Material* atlas = Atlas();
    Material* additive = Atlas(kWhite, "Unlit/Transparent Colored Add");
    Material* foreign = Atlas(kWhite, "Unlit/T2/Transparent Colored_T2");
    Material* sequence[] = {atlas, Atlas(kWhite, "GUI/Text Shader"), atlas, Atlas(), additive, foreign, foreign};
    std::vector<SurfaceWidget*> widgets;
    for (Material* each : sequence) {
        widgets.push_back(AddSurface(each, static_cast<int>(widgets.size())));
    }
    Frames();
    ASSERT_THAT(Runs(panel), ElementsAre(3, 1, 1, 2));
    EXPECT_EQ(ShaderOf(widgets[0]), "Hidden/Merger/Transparent Colored");
    EXPECT_EQ(widgets[5]->drawCall->Name(), "un_support_mer_");
    const Mesh& mesh = MeshOf(panel->drawCalls[0]);
    EXPECT_EQ(mesh.Tangents()[4], (Vec4{1, 1, 0, 0}));
    EXPECT_EQ(mesh.Tangents()[8], Vec4{});

    widgets[1]->GetNode().SetActive(false);
    Frames();
    EXPECT_EQ(mesh.Tangents(), std::vector<Vec4>(8));

    // A change of clipping must not put the merged material among the plain ones.
    const Material* merged = widgets[0]->drawCall->dynamicMaterial();
    panel->Setclipping(eClipping::eSoftClip);
    Frames();
    EXPECT_EQ(widgets[0]->drawCall->dynamicMaterial(), merged);
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(UIDrawCallTest, AWidgetJoinsAMergedDrawCallThatHasRoom) {
    GlobalConfig::s_bMergerUIDrawCall = true;
    Material* atlas = Atlas();
    AddSurface(atlas, 0)->vertexCount = 20000;
    SurfaceWidget* middle = AddSurface(atlas, 1);
    AddSurface(atlas, 2)->vertexCount = 20000;
    Frames();
    const auto switchOffAndOn = [&] {
        middle->GetNode().SetActive(false);
        Frames();
        middle->GetNode().SetActive(true);
        EXPECT_FALSE(panel->MRebuild());
        Frames(3);
    };
    switchOffAndOn();
    EXPECT_THAT(Runs(panel), ElementsAre(3));
    EXPECT_EQ(MeshOf(panel->drawCalls[0]).Tangents().size(), 40004u);

    middle->vertexCount = 30000;
    middle->MarkAsChanged();
    Frames(2);
    EXPECT_THAT(Runs(panel), ElementsAre(2, 1)) << "A draw call that has grown too long is divided.";
}

TEST_F(UIDrawCallTest, MergingRespectsTheVertexAndTextureLimits) {
    GlobalConfig::s_bMergerUIDrawCall = true;
    Material* atlas = Atlas();
    AddSurface(atlas, 0)->vertexCount = 40000;
    AddSurface(atlas, 1)->vertexCount = 25000;
    SurfaceWidget* huge = AddSurface(atlas, 2);
    huge->vertexCount = 70000;
    huge->GetNode().SetName("huge");
    SurfaceWidget* small = AddSurface(atlas, 3);
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(1, 1, 1));
    EXPECT_FALSE(huge->drawCall);
    EXPECT_TRUE(log.Contains("UI超过顶点设置上限(65000):huge 所需占用70000顶点"));

    for (const auto& [name, takesTwo] :
         {std::pair{"Unlit/T2/Transparent Colored_T2", true}, {"Unlit/T2/Transparent Masked_T2", false}}) {
        const auto surface = [name] { return UISurface{nullptr, Filled(kWhite), nullptr, Shader::Find(name)}; };
        UIDrawCall* drawCall = UIMergerDrawCallT2::Create(*panel, *small, surface());
        EXPECT_EQ(drawCall->TryInsertToMerger(*small, surface()), takesTwo) << name;
        EXPECT_FALSE(drawCall->TryInsertToMerger(*small, surface())) << name;
        UIDrawCall::Destroy(drawCall);
    }
}

TEST(UICacheGeometriesTest, ReusesListsInTheOrderOfItsSizeClasses) {
    UICacheGeometries::Reset();
    for (const std::size_t capacity : {40, 16, 36, 5000}) {
        UIGeometry geometry;
        geometry.cols = ColorList(capacity);
        UICacheGeometries::PushToCatchedGeometries(geometry);
        EXPECT_EQ(geometry.cols.capacity(), 0U);
    }
    for (const std::size_t capacity : {36, 16, 40, 5}) {
        UIGeometry geometry;
        UICacheGeometries::PullFromCacheGeometries(5, geometry);
        EXPECT_EQ(geometry.cols.capacity(), capacity);
        EXPECT_THAT(geometry.cols, IsEmpty());
    }
}

TEST(UICacheGeometriesTest, KeepsFewLongLists) {
    UICacheGeometries::Reset();
    UIGeometry geometry;
    for (int i = 0; i < 10; ++i) {
        geometry.cols = ColorList(2000);
        UICacheGeometries::PushToCatchedGeometries(geometry);
    }
    for (const std::size_t capacity : {2000, 2000, 100}) {
        UIGeometry pulled;
        UICacheGeometries::PullFromCacheGeometries(100, pulled);
        EXPECT_EQ(pulled.cols.capacity(), capacity);
    }
}

}  // namespace
