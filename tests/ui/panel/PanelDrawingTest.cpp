#include "runtime/gl/GlDevice.h"
#include "tests/ui/panel/PanelFixture.h"

namespace {

/// Draws panels on the OpenGL device, over black. The parameter says whether draw calls are merged.
class PanelDrawingTest : public PanelFixture, public testing::WithParamInterface<bool> {
protected:
    static constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1};

    PanelDrawingTest() {
        GraphicsDevice::Install(MakeGlDevice({800, 600, "", false}));
        GlobalConfig::s_bMergerUIDrawCall = GetParam();
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
    }
    ~PanelDrawingTest() override { EXPECT_THAT(log.Lines(), IsEmpty()); }

    void AddBackdrop(UIPanel* owner) { AddSurface(Atlas(kRed), 0, owner)->SetDimensions(700, 500); }

    /// The position is in pixels from the centre of the screen.
    static void ExpectPixel(int x, int y, Color wanted) {
        const Image seen = GraphicsDevice::Current().Read(nullptr, 400 + x, 300 + y, 1, 1);
        const float channels[] = {wanted.r, wanted.g, wanted.b};
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(seen.At(0, 0)[i], channels[i] * 255, 6) << "channel " << i << " at " << x << ", " << y;
        }
    }
};

TEST_P(PanelDrawingTest, DrawsColoursGreyTextAndAlphaTextures) {
    Material* red = Atlas(kRed);
    AddSurface(red, 0, panel, {-300, 0, 0})->alphaTexture = Filled({0.5f, 0.5f, 0.5f, 1});
    AddSurface(Atlas(kGreen), 1, panel, {-150, 0, 0})->SetgrayState(true);
    AddSurface(Atlas(kGreen), 2, panel, {0, 0, 0});
    AddSurface(Atlas({0, 0, 0, 0.5f}, "GUI/Text Shader"), 3, panel, {150, 0, 0})->Setcolor({0, 0, 1, 1});
    UIPanel* faded = AddPanel(panel);
    faded->SetAlpha(0.25f);
    AddSurface(red, 0, faded, {0, 50, 0});
    Frames(2);

    ExpectPixel(-300, 0, kRed * 0.5f);
    ExpectPixel(-150, 0, kWhite * 0.587f);
    ExpectPixel(-50, -50, kGreen);
    ExpectPixel(-51, -50, kBlack);
    ExpectPixel(150, 0, {0, 0, 0.5f, 1});
    ExpectPixel(0, 25, {0.25f, 0.75f, 0, 1});
    EXPECT_EQ(GraphicsDevice::Current().LastFrame().drawCalls, GetParam() ? 3 : 5);
    EXPECT_EQ(GraphicsDevice::Current().LastFrame().uploadedBytes, 0U);
}

TEST_P(PanelDrawingTest, EveryShaderFamilySamplesTheTextureOfItsWidget) {
    float x = -300;
    int depth = 0;
    for (const char* shader : {"Unlit/Transparent Masked", "Unlit/Premultiplied Colored",
                               "Unlit/Transparent Colored Add", "Unlit/Transparent Packed"}) {
        AddSurface(Atlas({0, 0, 0, 0}, shader), depth++, panel, {x, 100, 0});
        AddSurface(Atlas(kWhite, shader), depth++, panel, {x, -100, 0});
        x += 200;
    }
    Frames();
    for (const int column : {-300, -100, 100, 300}) {
        ExpectPixel(column, 100, kBlack);
        ExpectPixel(column, -100, kWhite);
    }
}

TEST_P(PanelDrawingTest, ASoftBorderFadesAndStaysInPlaceWhileContentScrolls) {
    UIPanel* view = AddPanel(panel, eClipping::eSoftClip, {400, 200});
    view->SetclipSoftness({100, 0});
    AddBackdrop(view);
    for (const float scroll : {0.0f, 60.0f}) {
        view->Transform().SetLocalPosition({scroll, scroll, 0});
        view->SetclipOffset({-scroll, -scroll});
        Frames();
        ExpectPixel(0, 99, kRed);
        ExpectPixel(0, 100, kBlack);
        ExpectPixel(150, 0, kRed * 0.5f);
        ExpectPixel(-175, 0, kRed * 0.25f);
        ExpectPixel(200, 0, kBlack);
    }
}

TEST_P(PanelDrawingTest, NestedPanelsClipToTheirIntersectionEvenWhenRotated) {
    UIPanel* outer = AddPanel(panel, eClipping::eSoftClip, {400, 200});
    UIPanel* inner = AddPanel(outer, eClipping::eSoftClip, {600, 100});
    inner->Transform().SetLocalPosition({50, 0, 0});
    inner->Transform().SetLocalEuler({0, 0, 45});
    AddBackdrop(inner);
    Frames();
    ExpectPixel(140, 90, kRed);
    ExpectPixel(160, 110, kBlack);
    ExpectPixel(-100, 50, kBlack);

    inner->Setclipping(eClipping::eNone);
    Frames();
    ExpectPixel(-100, 50, kRed);
    ExpectPixel(190, 90, kRed);
    ExpectPixel(210, 0, kBlack);
    ExpectPixel(0, 110, kBlack);
}

TEST_P(PanelDrawingTest, APanelTurnsWithItsWindow) {
    UIPanel* window = AddPanel(panel);
    window->Transform().SetLocalEuler({0, 0, 90});
    UIPanel* list = AddPanel(window, eClipping::eSoftClip, {400, 100});
    list->Transform().SetLocalPosition({50, 0, 0});
    AddBackdrop(list);
    Frames();
    ExpectPixel(0, 240, kRed);
    ExpectPixel(0, -140, kRed);
    ExpectPixel(60, 50, kBlack);
    ExpectPixel(0, 260, kBlack);
}

TEST_P(PanelDrawingTest, ATextureMaskCutsItsPanel) {
    Texture2D* mask = Make<Texture2D>(2, 2);
    mask->SetSmooth(false);
    mask->SetPixel(0, 0, kWhite);
    mask->SetPixel(1, 1, {1, 1, 1, 0.5f});
    UIPanel* view = AddPanel(panel, eClipping::eTextureMask, {400, 200});
    view->SetclipTexture(mask);
    AddBackdrop(view);
    for (int build = 0; build < 2; ++build) {  // The second build reuses the material.
        view->RebuildAllDrawCalls();
        Frames();
        ExpectPixel(-190, -90, kRed);
        ExpectPixel(190, 90, kRed * 0.5f);
        ExpectPixel(-100, 50, kBlack);
        ExpectPixel(-210, -90, kBlack);
    }
}

INSTANTIATE_TEST_SUITE_P(PlainAndMerged, PanelDrawingTest, testing::Bool());

}  // namespace
