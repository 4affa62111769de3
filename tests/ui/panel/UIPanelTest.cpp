#include <random>
#include <tuple>

#include "tests/support/Allocations.h"
#include "tests/ui/panel/PanelFixture.h"
#include "ui/core/UIBlankWidget.h"
#include "ui/core/image/UITexture.h"
#include "ui/resources/UIObjectSingleton.h"

namespace {

class UIPanelTest : public PanelFixture {
protected:
    static std::vector<int> Queues(const UIPanel* owner) {
        std::vector<int> queues;
        for (const Ref<UIDrawCall>& drawCall : owner->drawCalls) {
            queues.push_back(drawCall->finalRenderQueue());
        }
        return queues;
    }
    UIPanel* AddPanelWithDrawCalls(UIPanel* above, int count) {
        UIPanel* added = AddPanel(above);
        for (int depth = 0; depth < count; ++depth) {
            AddSurface(Atlas(), depth, added);
        }
        return added;
    }
};

TEST_F(UIPanelTest, CutsItsWidgetsIntoRunsInDepthOrder) {
    Material* atlas = Atlas();
    SurfaceWidget* last = AddSurface(atlas, 9);
    AddSurface(Atlas(), 7);
    AddSurface(atlas, 5)->alphaTexture = Filled(kBlack);  // An alpha texture alone starts no run.
    SurfaceWidget* first = AddSurface(atlas, 1);
    AddSurface(atlas, 3)->SetAlpha(0);
    SurfaceWidget* sixes = AddSurface(atlas, 10);
    sixes->isRectRender = false;
    sixes->vertexCount = 6;
    Frames();

    ASSERT_THAT(Runs(panel), ElementsAre(2, 1, 1, 1));
    EXPECT_EQ(first->drawCall, panel->drawCalls[0]);
    EXPECT_EQ(last->drawCall, panel->drawCalls[2]);
    EXPECT_EQ(first->drawCall->depthStart, 1);
    EXPECT_EQ(first->drawCall->depthEnd, 5);
    EXPECT_THAT(MeshOf(first->drawCall).Triangles(), ElementsAre(2, 1, 0, 0, 3, 2, 6, 5, 4, 4, 7, 6));
    EXPECT_THAT(MeshOf(sixes->drawCall).Triangles(), ElementsAre(2, 1, 0, 0, 3, 2, 5, 4, 1, 1, 2, 5));
    EXPECT_EQ(UIDrawCall::Count(panel), 4);
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(UIPanelTest, TranslucentWidgetsOfAPanelInsideAppearAgainAfterAFade) {
    SurfaceWidget* widget = AddSurface(Atlas(), 1, AddPanel(panel));
    widget->SetAlpha(0.3f);
    auto* behind = Add<SurfaceWidget>(&widget->GetNode());  // The panel updates it before the widget that holds it.
    behind->SetMaterial(Atlas());
    panel->SetAlpha(0.002f);
    widget->MarkAsChanged();
    Frames();
    EXPECT_FALSE(widget->isVisible());
    EXPECT_FALSE(behind->isVisible());
    panel->SetAlpha(1);
    Frames();
    EXPECT_TRUE(widget->isVisible());
    EXPECT_TRUE(behind->isVisible());
}

TEST_F(UIPanelTest, RebuildsOnlyWhenTheRunsChange) {
    Material* atlas = Atlas();
    Material* other = Atlas();
    SurfaceWidget* lowest = AddSurface(atlas, 0);
    SurfaceWidget* middle = AddSurface(atlas, 1);
    AddSurface(atlas, 2);
    SurfaceWidget* alone = AddSurface(other, 10);
    Frames();

    middle->GetNode().SetActive(false);
    EXPECT_FALSE(panel->MRebuild());
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(2, 1));

    // A depth between two draw calls belongs to the earlier one.
    middle->Setdepth(5);
    middle->GetNode().SetActive(true);
    EXPECT_FALSE(panel->MRebuild());
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(3, 1));
    alone->SetAlpha(0);
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(3));
    alone->SetAlpha(1);
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(3, 1));

    lowest->GetNode().SetActive(false);
    EXPECT_TRUE(panel->MRebuild());
    middle->SetMaterial(other);
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(1, 2));

    middle->isRectRender = false;
    middle->vertexCount = 6;
    middle->MarkAsChanged();
    Frames(2);
    EXPECT_THAT(Runs(panel), ElementsAre(1, 1, 1));
}

TEST_F(UIPanelTest, AddedWidgetsTakeTheirPositionInTheDrawingOrder) {
    Material* atlas = Atlas();
    const auto add = [&](int depth, float x) { return AddSurface(atlas, depth, panel, {x, 0, 0}); };
    const auto drawn = [&] {
        Frames();
        std::vector<float> centers;
        const std::vector<Vec3>& corners = MeshOf(panel->drawCalls.at(0)).Positions();
        for (std::size_t i = 0; i < corners.size(); i += 4) {
            centers.push_back((corners[i].x + corners[i + 2].x) / 2);
        }
        return centers;
    };
    SurfaceWidget* second = add(5, 2);
    SurfaceWidget* third = add(5, 3);
    add(9, 6);
    EXPECT_THAT(drawn(), ElementsAre(2, 3, 6));
    add(7, 5);
    add(5, 4);
    add(1, 1);
    EXPECT_THAT(drawn(), ElementsAre(1, 2, 3, 4, 5, 6));
    Destroy(&second->GetNode());
    third->Setdepth(8);
    EXPECT_THAT(drawn(), ElementsAre(1, 4, 5, 3, 6));
}

TEST_F(UIPanelTest, WidgetsThatChangeInPlaceAreDrawnLikeAfterARebuild) {
    Material* atlas = Atlas();
    std::vector<SurfaceWidget*> widgets;
    for (int depth = 0; depth < 6; ++depth) {
        widgets.push_back(AddSurface(atlas, depth));
    }
    const auto drawn = [&] {
        Frames();
        const Mesh& mesh = MeshOf(panel->drawCalls.at(0));
        return std::tuple(mesh.Positions(), mesh.Colors(), mesh.Uvs());
    };
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        for (int change = 0; change < 3; ++change) {
            SurfaceWidget& widget = *widgets[1 + random() % 5];  // The first one keeps the draw call.
            switch (random() % 7) {
                case 6: widget.SetAlpha(static_cast<float>(1 + random() % 9) / 10); [[fallthrough]];
                case 0: widget.Transform().SetLocalPosition({static_cast<float>(random() % 100), 0, 0}); break;
                case 1: widget.SetAlpha(static_cast<float>(random() % 3) / 2); break;
                case 2: widget.SetgrayState(!widget.grayState()); break;
                case 3: widget.GetNode().SetActive(!widget.GetNode().Active()); break;
                case 4: widget.Setdepth(1 + static_cast<int>(random() % 9)); break;
                default: widget.vertexCount = 4 + random() % 3 * 4; widget.MarkAsChanged();
            }
        }
        const auto changed = drawn();
        panel->RebuildAllDrawCalls();
        ASSERT_TRUE(changed == drawn()) << round;
    }
}

TEST_F(UIPanelTest, WidgetsThatExceedTheVertexLimitShareTwoDrawCalls) {
    Material* atlas = Atlas();
    std::vector<SurfaceWidget*> widgets;
    for (int depth = 0; depth < 3; ++depth) {
        widgets.push_back(AddSurface(atlas, depth));
        widgets[depth]->vertexCount = 30000;
    }
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(2, 1));
    widgets[0]->vertexCount = 36000;
    widgets[0]->MarkAsChanged();
    Frames();
    EXPECT_THAT(Runs(panel), ElementsAre(1, 2));
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(UIPanelTest, AWidgetThatJoinsLaterKeepsItsOwnShader) {
    Texture2D* texture = Filled(kWhite);
    const auto add = [&](const char* shader) {
        auto* widget = Add<UITexture>();
        widget->SetMainTexture(texture);
        widget->SetShader(Shader::Find(shader));
        Frames(2);
        return widget;
    };
    add("Unlit/Transparent Colored");
    const UITexture* added = add("Unlit/Premultiplied Colored");
    EXPECT_EQ(added->drawCall->shader(), Shader::Find("Unlit/Premultiplied Colored"));
    add("Unlit/Premultiplied Colored");
    EXPECT_THAT(Runs(panel), ElementsAre(1, 2));
}

TEST_F(UIPanelTest, LowMemoryFreesTheDrawCallsOfClosedViews) {
    const UIPanel* view = AddPanelWithDrawCalls(panel, 3);
    Frames();
    Destroy(&view->GetNode());
    EXPECT_EQ(UIDrawCall::inactiveList().size(), 3u);
    UIObjectSingleton().OnLowMemoryCallback();
    EXPECT_THAT(UIDrawCall::inactiveList(), IsEmpty());
}

TEST_F(UIPanelTest, EffectSlotsTakeAPositionBetweenDrawCalls) {
    UIPanel::s_bUseExSortingModel = true;
    Material* atlas = Atlas();
    SurfaceWidget* behind = AddSurface(atlas, 0);
    auto* slot = Add<UIBlankWidget>();
    slot->Setdepth(1);
    const auto* effect = slot->GetNode().Add<SortingGroup>();
    SurfaceWidget* inFront = AddSurface(atlas, 2);
    UIPanel* next = AddPanelWithDrawCalls(panel, 1);
    Frames();
    EXPECT_THAT(Queues(panel), ElementsAre(3000, 3002));
    EXPECT_EQ(effect->sortingOrder, 3001);
    EXPECT_EQ(inFront->drawCall->GetNode().Get<SortingGroup>()->sortingOrder, 3002);
    EXPECT_EQ(next->startingRenderQueue, 3003);

    // The second draw call stays in front of the effect when the first one goes away.
    behind->SetAlpha(0);
    Frames();
    EXPECT_THAT(Queues(panel), ElementsAre(3002));
}

TEST_F(UIPanelTest, HandsOutRenderQueuesAndSortingOrdersInDepthOrder) {
    UIPanel* two = AddPanelWithDrawCalls(panel, 2);
    UIPanel* three = AddPanelWithDrawCalls(two, 3);
    UIPanel* last = AddPanelWithDrawCalls(three, 1);
    Frames();
    EXPECT_THAT(Queues(three), ElementsAre(3002, 3003, 3004));
    EXPECT_THAT(Queues(last), ElementsAre(3005));
    EXPECT_EQ(last->drawCalls[0]->sortingOrder(), 3);
    EXPECT_EQ(UIPanel::nextUnusedDepth(), 4);

    three->renderQueue = UIEnum::eUIPanelRenderQueue::eStartAt;
    three->startingRenderQueue = 3100;
    Frames();
    EXPECT_THAT(Queues(last), ElementsAre(3103));
    three->renderQueue = UIEnum::eUIPanelRenderQueue::eExplicit;
    Frames();
    EXPECT_THAT(Queues(three), ElementsAre(3100, 3100, 3100));
    EXPECT_THAT(Queues(last), ElementsAre(3101));

    last->Setdepth(1);  // At equal depth, the older panel comes first.
    EXPECT_THAT(UIPanel::list(), ElementsAre(panel, two, last, three));
    last->SetsortingOrder(77);
    EXPECT_EQ(last->drawCalls[0]->GetNode().Get<MeshRenderer>()->SortingOrder(), 77);
}

TEST_F(UIPanelTest, AlphaAndLayerReachWidgetsAndDrawCalls) {
    UIPanel* inner = AddPanel(panel);
    SurfaceWidget* widget = AddSurface(Atlas(), 0, inner);
    Frames();
    panel->SetAlpha(0.5f);
    inner->SetAlpha(0.5f);
    inner->GetNode().SetLayer(9);
    Frames();
    EXPECT_EQ(MeshOf(widget->drawCall).Colors()[0].a, 0.25f);
    EXPECT_EQ(widget->GetNode().Layer(), 9);
    EXPECT_EQ(widget->drawCall->GetNode().Layer(), 9);

    panel->SetAlpha(-1);
    Frames();
    EXPECT_THAT(Runs(inner), IsEmpty());
    panel->SetAlpha(2);
    Frames();
    EXPECT_EQ(MeshOf(widget->drawCall).Colors()[0].a, 0.5f);
}

TEST_F(UIPanelTest, CullsWidgetsOutsideEveryClippingPanelAbove) {
    UIPanel* clipper = AddPanel(panel, eClipping::eSoftClip);
    UIPanel* inner = AddPanel(clipper);
    SurfaceWidget* outside = AddSurface(Atlas(), 0, inner, {300, 0, 0});
    Frames();
    EXPECT_EQ(inner->clipCount(), 1);
    EXPECT_EQ(panel->clipCount(), 0);
    EXPECT_TRUE(inner->Affects(outside));
    EXPECT_FALSE(panel->Affects(outside));
    EXPECT_THAT(Runs(inner), IsEmpty());

    clipper->SetclipOffset({160, 0});
    Frames();
    EXPECT_THAT(Runs(inner), ElementsAre(1));
    inner->Transform().SetLocalPosition({0, 200, 0});
    Frames();
    EXPECT_THAT(Runs(inner), IsEmpty());

    EXPECT_FALSE(clipper->IsVisibleWorldPos({}));
    clipper->Setclipping(eClipping::eConstrainButDontClip);
    EXPECT_TRUE(clipper->IsVisibleWorldPos({}));
    clipper->SetAlpha(0.0005f);
    EXPECT_FALSE(clipper->IsVisibleWorldPos({}));
}

TEST_F(UIPanelTest, OnASmallScreenOnlyWhatIsOffThatScreenIsHidden) {
    auto* uiRoot = root->Get<UIRoot>();
    uiRoot->scalingStyle = UIEnum::eScaling::eConstrained;
    uiRoot->manualHeight = 1200;  // Two units in each of the screen's 800 by 600 pixels.
    SurfaceWidget* widget = AddSurface(Atlas(), 0, panel, {700, 0, 0});
    widget->hideIfOffScreen = true;
    Frames(2);
    EXPECT_TRUE(widget->isVisible());
    widget->Transform().SetLocalPosition({900, 0, 0});
    Frames();
    EXPECT_FALSE(widget->isVisible());
}

TEST_F(UIPanelTest, AGrowingRegionShowsTheWidgetsOfThePanelsInside) {
    UIPanel* clipper = AddPanel(panel, eClipping::eSoftClip);
    UIPanel* inner = AddPanel(clipper);
    AddSurface(Atlas(), 0, inner, {300, 0, 0});
    Frames();
    EXPECT_THAT(Runs(inner), IsEmpty());
    clipper->SetbaseClipRegion({0, 0, 700, 100});
    Frames();
    EXPECT_THAT(Runs(inner), ElementsAre(1));
    clipper->SetbaseClipRegion({0, 0, 200, 100});
    Frames();
    EXPECT_THAT(Runs(inner), IsEmpty());
    clipper->Setclipping(eClipping::eNone);
    Frames();
    EXPECT_THAT(Runs(inner), ElementsAre(1));
}

TEST_F(UIPanelTest, RegionFollowsSettersAndAnchors) {
    UIPanel* clipper = AddPanel(panel, eClipping::eSoftClip);
    int moves = 0;
    clipper->onClipMove.Add([&](UIPanel*) { ++moves; });
    clipper->SetbaseClipRegion({0.0005f, 0.0005f, 200, 100});
    EXPECT_EQ(moves, 0);
    clipper->SetRect(10.4f, 20.6f, 101, 3);
    EXPECT_EQ(moves, 1);
    EXPECT_EQ(clipper->baseClipRegion(), (Vec4{10, 21, 100, 2}));
    EXPECT_EQ(clipper->GetLocalCorners()[2], (Vec3{60, 22, 0}));
    EXPECT_NEAR(clipper->GetSides(&root->Transform())[0].x, -40, 0.01f);

    QuadWidget* target = AddQuad(root, {30, 0, 0});
    target->Setheight(2);
    Frames();
    clipper->SetAnchorTransform(&target->Transform());
    const Vec4 region = clipper->baseClipRegion();
    EXPECT_NEAR(region.x, 30, 0.01f);
    EXPECT_NEAR(region.z, 100, 0.01f);
    EXPECT_EQ(region.w, 4) << "The region is at least as large as its soft border.";

    // Without a region, the panel covers the camera's view.
    EXPECT_NEAR(panel->GetLocalCorners()[0].x, -400, 0.01f);
    EXPECT_NEAR(panel->GetSides(&root->Transform())[1].y, 300, 0.01f);
}

TEST_F(UIPanelTest, ASideWithoutTargetStaysWhereItIsEachTimeTheViewIsShown) {
    UIPanel* view = AddPanel(panel);
    UIPanel* clipper = AddPanel(view, eClipping::eSoftClip);
    clipper->Transform().SetLocalPosition({20, 60, 0});
    clipper->UpdateAnchorPoint(AnchorType::Unified);
    clipper->leftAnchor.SetRelative(&root->Transform(), 0, 100);
    for (int opening = 0; opening < 3; ++opening) {
        view->GetNode().SetActive(true);
        Frames();
        const Vec4 region = clipper->baseClipRegion();
        EXPECT_THAT((std::array{region.x, region.y, region.z, region.w}),
                    testing::Pointwise(testing::FloatNear(0.01f), {-110, 0, 420, 100}));
        view->GetNode().SetActive(false);
    }
}

TEST_F(UIPanelTest, ConstrainsContentInsideTheSoftBorder) {
    UIPanel* clipper = AddPanel(panel, eClipping::eSoftClip, {200, 200});
    SurfaceWidget* widget = AddSurface(Atlas(), 0, clipper, {80, 0, 0});
    Frames();
    EXPECT_TRUE(clipper->ConstrainTargetToBoundsTransform(&widget->Transform(), true));
    EXPECT_NEAR(widget->Transform().LocalPosition().x, 46, 0.01f);
    clipper->softBorderPadding = false;
    EXPECT_FALSE(clipper->ConstrainTargetToBoundsTransform(&widget->Transform(), true));
}

TEST_F(UIPanelTest, SurvivesCallbacksThatDestroyWidgetsOrThePanel) {
    Material* atlas = Atlas();
    const Ref<Material> keep = atlas;
    SurfaceWidget* victim = AddSurface(atlas, 0);
    AddSurface(atlas, 1);
    victim->onChange = [victim] { Destroy(&victim->GetNode()); };

    UIPanel* closedInUpdate = AddPanel(panel);
    AddSurface(atlas, 0, closedInUpdate);
    closedInUpdate->onGeometryUpdated = [closedInUpdate] { closedInUpdate->SetEnabled(false); };

    UIPanel* closedInBuild = AddPanelWithDrawCalls(panel, 3);
    closedInBuild->onCreateDrawCall = [closedInBuild](UIDrawCall*, MeshFilter*, MeshRenderer*) {
        Destroy(&closedInBuild->GetNode());
    };
    Frames(4);
    EXPECT_THAT(Runs(panel), ElementsAre(1));
    EXPECT_EQ(UIDrawCall::activeList().size(), 1U);
    EXPECT_THAT(log.Lines(), IsEmpty());

    Destroy(&panel->drawCalls[0]->GetNode());
    Frames(2);
    EXPECT_THAT(Runs(panel), ElementsAre(1));
}

TEST_F(UIPanelTest, AThousandRoundsOfOpeningAndClosingLeaveNothingBehind) {
    const auto counts = [] {
        return std::array{Loaded<Node>().size(), Loaded<Material>().size(), Loaded<Mesh>().size()};
    };
    const Ref<Material> atlases[] = {Atlas(), Atlas(), Atlas()};
    const auto round = [&](int number) {
        GlobalConfig::s_bMergerUIDrawCall = number % 8 >= 4;
        UIPanel* view = AddPanel(panel, number % 2 == 0 ? eClipping::eSoftClip : eClipping::eTextureMask);
        if (number % 4 == 1) {
            view->onCreateDrawCall = [](UIDrawCall*, MeshFilter*, MeshRenderer*) {};
        }
        for (int depth = 0; depth < 3; ++depth) {
            AddSurface(atlases[depth].Get(), depth, view);
        }
        Frames();
        ASSERT_GE(view->drawCalls.size(), 2U);
        view->GetNode().SetActive(false);
        view->GetNode().SetActive(true);
        view->Refresh();
        WgtTools::Destroy(&view->GetNode());
        Frames();
    };
    const auto before = counts();
    decltype(counts()) warm;
    for (int number = 0; number < 1000; ++number) {
        round(number);
        warm = number == 7 ? counts() : warm;
    }
    EXPECT_EQ(counts(), warm) << "Parked draw calls and materials are reused.";
    panel->SetEnabled(false);
    Frames();
    EXPECT_EQ(counts(), before) << "The last panel releases them.";
    EXPECT_THAT(log.Lines(), IsEmpty());
}

/// Counts draw calls and changed meshes without allocating.
class CountingDevice final : public GraphicsDevice {
public:
    std::string Name() const override { return "counter"; }
    Vec2 ScreenSize() const override { return {800, 600}; }
    void Begin(const View&) override {}
    void Clear(bool, bool, Color) override {}
    void Draw(const DrawCall& call) override {
        ++stats_.drawCalls;
        changedChannels |= call.mesh->TakeChanged();
    }
    Image Read(RenderTexture*, int32_t, int32_t, int32_t, int32_t) override { return {}; }

    uint32_t changedChannels = 0;
};

TEST_F(UIPanelTest, AThousandWidgetsAllocateNothingAndUploadOnlyWhatChanged) {
    GraphicsDevice::Install(std::make_unique<CountingDevice>());
    auto& device = static_cast<CountingDevice&>(GraphicsDevice::Current());
    Material* atlases[] = {Atlas(), Atlas()};
    UIPanel* owners[] = {panel, AddPanel(panel, eClipping::eSoftClip)};
    std::vector<SurfaceWidget*> widgets;
    for (int i = 0; i < 1000; ++i) {
        widgets.push_back(AddSurface(atlases[i / 500], i / 500, owners[i % 2]));
    }
    Frames(3);

    device.changedChannels = 0;
    const Allocations allocations;
    Frames(3);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(device.changedChannels, 0U);
    EXPECT_EQ(device.LastFrame().drawCalls, 4);

    for (SurfaceWidget* widget : widgets) {
        widget->Transform().SetLocalPosition({5, 5, 0});
    }
    Frames();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(device.changedChannels, ChannelBit(MeshChannel::Positions));
    EXPECT_EQ(widgets.back()->fills, 1);
}

TEST_F(UIPanelTest, DrawCallsOfAClippedPanelStayOnWholePixels) {
    UIPanel* clipped = AddPanel(panel, eClipping::eSoftClip);
    UIPanel* open = AddPanel(panel);
    for (UIPanel* owner : {clipped, open}) {
        AddSurface(Atlas(), 0, owner);
        owner->Transform().SetLocalPosition({10.4f, -20.6f, 0});
    }
    const auto pixels = [](const UIPanel* owner) {
        return owner->drawCalls.at(0)->Transform().Position() * (WgtTools::GetScreenSize().y / 2);
    };
    Frames(2);
    EXPECT_NEAR(Length(pixels(clipped) - Vec3{10, -21, 0}), 0, 0.001);
    EXPECT_NEAR(Length(pixels(open) - Vec3{10.4f, -20.6f, 0}), 0, 0.001);

    // The centre of a screen with an odd size is in the middle of a pixel.
    Screen::SetResolution(801, 601, false);
    Frames(3);
    EXPECT_NEAR(Length(pixels(clipped) - Vec3{9.5f, -20.5f, 0}), 0, 0.05);
}

TEST_F(UIPanelTest, ACallbackCanReplaceTheMaterialOfAWidget) {
    Material* replacement = Atlas();
    panel->onCreateMaterial = [=](UIWidget*, Material*) { return replacement; };
    AddSurface(Atlas(), 0);
    Frames(2);
    EXPECT_EQ(panel->drawCalls.at(0)->baseMaterial(), replacement);
}

TEST_F(UIPanelTest, APanelThatIsMovedFindsItsNewParent) {
    UIPanel *first = Add<UIPanel>(), *second = Add<UIPanel>();
    UIPanel* inner = Add<UIPanel>(&first->GetNode());
    QuadWidget* widget = AddQuad(&inner->GetNode());
    Frames();
    EXPECT_EQ(inner->parentPanel(), first);
    inner->GetNode().SetParent(&second->GetNode(), Keep::Local);
    WgtTools::MarkParentAsChanged(&inner->GetNode());
    EXPECT_EQ(inner->parentPanel(), second);
    second->SetAlpha(0.5f);
    Frames();
    EXPECT_EQ(widget->finalAlpha, 0.5f);
}

}  // namespace
