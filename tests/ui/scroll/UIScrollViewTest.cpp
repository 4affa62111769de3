#include "runtime/core/Scope.h"
#include "tests/support/Allocations.h"
#include "tests/ui/scroll/ScrollFixture.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/widgets/scroll/MyUIScrollBar.h"
#include "ui/widgets/scroll/MyUIScrollView.h"

using namespace LightQz;
using namespace runtime;
using UIEnum::eDragEffect;

using UIScrollViewTest = ScrollFixture;

TEST_F(UIScrollViewTest, ContentFollowsTheFingerAlongItsAxisWhileTheClipRegionStays) {
    MakeList(10);
    Vec2 reported;
    view->RegistonDragingMoving([&](Vec2 delta, Vec2, int32_t) { reported = delta; });
    Grab();
    EXPECT_TRUE(view->isDragging());
    EXPECT_NEAR(Scrolled(), 0, 0.01);
    DragBy({30, 80});
    EXPECT_NEAR(Scrolled(), 80, 0.01);
    EXPECT_NEAR(clip->clipOffset().y, -80, 0.01);
    EXPECT_EQ(reported, (Vec2{30, 130}));
    Frames(20, 0.1);  // Holding still takes the momentum away.
    Release();
    Settle();
    EXPECT_NEAR(Scrolled(), 80, 0.1);
    EXPECT_EQ(events, "started finished stopped ");
}

TEST_F(UIScrollViewTest, AFlingCoastsUntilItStopsOrIsCaught) {
    MakeList(30);
    view->RegistonMomentumMove([this](int32_t) { events += events.ends_with("move ") ? "" : "move "; });
    Grab();
    const double start = Time::Now();
    DragBy({0, 40});
    const double heldMilliseconds = 1000 * (Time::Now() - start);
    Release();
    Settle();
    // A move adds 67 % of 35 % of its length to the momentum, which loses 0.9 % in each millisecond and moves the
    // content by 6 % of itself.
    const double momentum = 40 * 0.35 * 0.67 * std::pow(0.991, heldMilliseconds);
    EXPECT_NEAR(Scrolled(), 40 + momentum * 0.06 / -std::log(0.991), 0.5);
    EXPECT_EQ(events, "started finished move stopped ");

    Grab();
    DragBy({0, 40});
    Release();
    Touch(Phase::Began, {});
    const float caught = Scrolled();
    Settle();
    EXPECT_EQ(Scrolled(), caught);
    EXPECT_EQ(caught, std::round(caught));
}

TEST_F(UIScrollViewTest, ASecondFingerNeitherMovesNorReleasesTheList) {
    MakeList(30);
    Grab();
    Touch(Phase::Began, {0, -120}, 1);
    DragBy({0, 10});
    EXPECT_NEAR(Scrolled(), 10, 0.01);
    Touch(Phase::Moved, {0, -60}, 1);
    Touch(Phase::Ended, {0, -60}, 1);
    DragBy({0, 10});
    EXPECT_NEAR(Scrolled(), 20, 0.01);

    Touch(Phase::Began, {0, -120}, 1);
    Release();
    Touch(Phase::Ended, {0, -120}, 1);
    Settle();
    EXPECT_EQ(events, "started finished stopped ");
}

TEST_F(UIScrollViewTest, EachDragEffectReturnsFromBeyondTheEdge) {
    struct Case {
        eDragEffect effect;
        bool constrainOnDrag;
        float held;
        bool springs;
    };
    for (const Case& c :
         {Case{eDragEffect::eMomentumAndSpring, false, -10 - 30, true}, Case{eDragEffect::eMomentum, false, -70, false},
          Case{eDragEffect::eNone, false, -70, false}, Case{eDragEffect::eMomentum, true, 0, false}}) {
        MakeList(10);
        view->dragEffect = c.effect;
        view->constrainOnDrag = c.constrainOnDrag;
        Grab({0, -1});
        DragBy({0, -10});
        DragBy({0, -60});
        EXPECT_NEAR(Scrolled(), c.held, 0.01);
        Release();
        EXPECT_EQ(Scrolled() < -1, c.springs);
        Settle();
        EXPECT_NEAR(Scrolled(), 0, 0.01);
        EXPECT_EQ(events, "started finished stopped ");
        Destroy(&clip->GetNode());
    }
}

TEST_F(UIScrollViewTest, ComesToRestWhenTheEdgeIsNotOnAWholePixel) {
    MakeList(10);
    content->Transform().SetLocalPosition({0, 100.25f, 0});
    Grab({0, -1});
    DragBy({0, -40});
    Release();
    Settle();
    EXPECT_EQ(events, "started finished stopped ");
}

TEST_F(UIScrollViewTest, TheWheelScrollsAndAReversalDiscardsWhatIsPending) {
    MakeList(30);
    MoveMouse({});
    MoveMouse({1, 1});
    Input::ReportScroll(-1);
    Settle();
    // Of a step of 0.1, 80 % is pending. That loses 2 % in each millisecond, and in each frame adds 5 % of itself to
    // the momentum, in world units of 300 pixels.
    const double momentum = 0.1 * 0.8 * 0.05 * 300 / (1 - std::pow(0.98, 100));
    EXPECT_NEAR(Scrolled(), momentum * 0.06 / -std::log(0.991), 0.2);
    EXPECT_EQ(events, "stopped ");

    const float start = Scrolled();
    view->Scroll(5);
    view->Scroll(-0.1f);
    Settle();
    EXPECT_GT(Scrolled(), start);

    view->Scroll(3);
    Settle();
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(UIScrollViewTest, ADragCancelsTheClickOfTheItemEvenWithoutADragStart) {
    MakeList(10);
    Touch(Phase::Began, {});
    const PointerRecord touch = UICamera::GetTouch(0, false);
    ASSERT_NE(touch, nullptr);
    touch->clickNotification = UIEnum::eClickNotification::eAlways;
    UICamera::currentTouch = touch;
    UICamera::currentCamera = camera;
    view->Drag();
    EXPECT_EQ(touch->clickNotification, UIEnum::eClickNotification::eBasedOnDelta);
}

TEST_F(UIScrollViewTest, ATapIsNoDragUnlessTheStartIsNotSmoothed) {
    MakeList(10);
    Tap();
    EXPECT_EQ(events, "stopped ");
    view->smoothDragStart = false;
    Grab();
    EXPECT_NEAR(Scrolled(), 50, 0.01);
    EXPECT_EQ(events, "stopped started ");
}

TEST_F(UIScrollViewTest, ContentThatFitsStaysAndAListThatShrinksInTheHandIsReleased) {
    MakeList(10);
    view->disableDragIfFits = true;
    Grab();
    while (content->ChildCount() > 2) {
        Destroy(content->ChildAt(2));
    }
    Release();
    EXPECT_FALSE(view->isDragging());
    Grab();
    DragBy({0, 50});
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(UIScrollViewTest, ScrolledContentStaysInViewWhenThePanelChangesItsSize) {
    MakeList(10);
    view->MoveRelative({0, 700, 0});
    const auto scrolledAt = [this](float height) {
        clip->SetbaseClipRegion({0, 0, 300, height});
        Frames();
        return Scrolled();
    };
    EXPECT_NEAR(scrolledAt(600), 550, 0.01);
    EXPECT_NEAR(scrolledAt(4000), 550, 0.01);
    view->MoveRelative({0, 1000, 0});
    view->GetNode().SetActive(false);
    scrolledAt(300);
    view->GetNode().SetActive(true);
    Frames();
    EXPECT_NEAR(Scrolled(), 700, 0.01);
}

TEST_F(UIScrollViewTest, AListThatMovesToAnotherParentWhileItSpringsBackStaysInView) {
    MakeList(10);
    Grab({0, -1});
    DragBy({0, -100});
    Release();
    Node* other = WgtTools::AddChildStepLayer(clip->GetNode().Parent());
    other->Transform().SetLocalPosition({40, 30, 0});
    clip->GetNode().SetParent(other, Keep::World);
    Settle();
    EXPECT_NEAR(clip->clipOffset().x, 0, 0.01);
    EXPECT_NEAR(clip->clipOffset().y, 0, 0.01);
}

TEST_F(UIScrollViewTest, AGridThatLeavesOutItsHiddenChildrenStaysInView) {
    MakeList(10);
    UIGrid* grid = AddGrid();
    grid->hideInactive = true;
    Frames(2);
    view->SetDragAmountAndUpdate(0, 1);
    EXPECT_NEAR(Scrolled(), 700, 0.01);
    for (int i = 2; i < 10; ++i) {
        content->ChildAt(i)->SetActive(false);
    }
    grid->Reposition();
    Frames(2);
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(UIScrollViewTest, AListThatGetsShortInTheHandReturnsToItsPlace) {
    for (const bool disableDragIfFits : {false, true}) {
        for (const float pull : {-60.f, -150.f}) {
            MakeList(10);
            view->disableDragIfFits = disableDragIfFits;
            view->KeepContentInView();
            Grab({0, -1});
            DragBy({0, pull});
            while (content->ChildCount() > 2) {
                Destroy(content->ChildAt(2));
            }
            view->KeepContentInView();
            Release();
            Settle();
            EXPECT_NEAR(Scrolled(), 0, 0.01) << pull;
            EXPECT_EQ(events, "started finished stopped ");
            Destroy(&clip->GetNode());
        }
    }
}

TEST_F(UIScrollViewTest, TheWheelDoesNotStopASpringThatMovesContentWhichFits) {
    MakeList(10);
    view->disableDragIfFits = true;
    Grab({0, -1});
    DragBy({0, -200});
    while (content->ChildCount() > 2) {
        Destroy(content->ChildAt(2));
    }
    view->KeepContentInView();
    Release();
    for (const float target : {0.f, -50.f}) {  // The way back from the hand, and one that begins at rest.
        Frames(2);
        view->Scroll(0.3f);
        Settle();
        EXPECT_NEAR(Scrolled(), target, 0.01);
        SpringPanel::Begin(clip->GetNode(), {0, -50, 0}, 10);
    }
}

TEST_F(UIScrollViewTest, AListThatIsHiddenWhileItIsPulledIsInViewWhenItIsShownAgain) {
    MakeList(10);
    Grab({0, -1});
    DragBy({0, -100});
    Frames(20, 0.1);
    view->GetNode().SetActive(false);
    view->GetNode().SetActive(true);
    Settle();
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(UIScrollViewTest, ALayoutLeavesTheListWhereAScriptHasScrolledIt) {
    MakeList(10);
    UIGrid* grid = AddGrid();
    Frames(2);
    for (const float scrolled : {-100.f, 350.f, 800.f}) {
        view->MoveRelative({0, scrolled - Scrolled(), 0});
        grid->Reposition();
        Frames(2);
        EXPECT_NEAR(Scrolled(), scrolled, 0.01);
    }
}

TEST_F(UIScrollViewTest, ARefreshedListComesIntoView) {
    runtime::Ref<Node> otherTab;
    const auto refresh = [this](Node* list, int count) {
        const ScopedAssign filled(content, Ref<Node>(list));
        Fill(count);
        content->GetOrAdd<UIGrid>()->Reposition();
        Frames(2);
    };
    const auto showOtherTab = [&](bool isOther) {
        content->SetActive(!isOther);
        otherTab->SetActive(isOther);
        Frames(2);
    };
    const struct {
        const char* what;
        std::function<void(int count)> change;
    } cases[] = {
        {"a list that was refreshed before the other one was scrolled",
         [&](int count) {
             showOtherTab(true);
             refresh(otherTab.Get(), count);
             showOtherTab(false);
             view->SetDragAmountAndUpdate(0, 1);
             Frames();
             showOtherTab(true);
             refresh(otherTab.Get(), count);
         }},
        {"a list that was refreshed before the other one was scrolled and left at once",
         [&](int count) {
             showOtherTab(true);
             refresh(otherTab.Get(), count);
             showOtherTab(false);
             view->SetDragAmountAndUpdate(0, 1);
             content->SetActive(false);
             otherTab->SetActive(true);
             refresh(otherTab.Get(), count);
         }},
        {"a list that was scrolled while it was empty",
         [&](int count) {
             refresh(content.Get(), 0);
             view->Scroll(-100);
             Settle();
             refresh(content.Get(), count);
         }},
        {"a list whose rows move up smoothly",
         [&](int count) {
             content->Get<UIGrid>()->animateSmoothly = true;
             while (content->ChildCount() > count) {
                 Destroy(content->ChildAt(0));
             }
             content->Get<UIGrid>()->Reposition();
             Settle();
         }},
        {"a list that was emptied and reset while it sprang back",
         [&](int count) {
             Grab();
             DragBy({0, 100});
             Release();
             Fill(0);
             content->Get<UIGrid>()->Reposition();
             view->ResetPosition();
             Frames();
             refresh(content.Get(), count);
             Settle();
         }},
        {"a list that a script has scrolled to its old position",
         [&](int count) {
             refresh(content.Get(), 1);
             view->MoveRelative({0, 700 - Scrolled(), 0});
             Frames();
             refresh(content.Get(), count);
         }},
    };
    for (const auto& c : cases) {
        for (const int count : {4, 8, 10}) {
            MakeList(10);
            AddGrid();
            otherTab = Clone(content.Get());
            otherTab->SetParent(&clip->GetNode(), Keep::Local);
            showOtherTab(false);
            view->SetDragAmountAndUpdate(0, 1);
            Frames();
            c.change(count);
            EXPECT_NEAR(Scrolled(), 100 * (count - 3), 0.01) << c.what;
            Destroy(&clip->GetNode());
        }
    }
}

TEST_F(UIScrollViewTest, ARefreshedListStartsAtItsTopIfAScriptScrollsThere) {
    const auto refill = [this](int count) {
        Fill(count);
        content->Get<UIGrid>()->Reposition();
    };
    const struct {
        const char* what;
        std::function<void()> change;
    } cases[] = {
        {"under the finger",
         [&] {
             Grab();
             Fill(0);
             view->ResetPosition();
             refill(10);
             Release();
         }},
        {"while the list sprang back",
         [&] {
             Grab({0, -1});
             DragBy({0, -200});
             Release();
             refill(0);
             Frames(2);
             view->ResetPosition();
             refill(2);
         }},
        {"after the player had scrolled",
         [&] {
             Grab();
             DragBy({0, 100});
             Release();
             Settle();
             Fill(0);
             view->SetDragAmountAndUpdate(0, 0);
             refill(10);
         }},
    };
    for (const auto& c : cases) {
        MakeList(10);
        AddGrid();
        Frames(2);
        c.change();
        Settle();
        EXPECT_NEAR(Scrolled(), 0, 0.01) << c.what;
        Destroy(&clip->GetNode());
    }
}

TEST_F(UIScrollViewTest, AListStaysInViewWhenTheWheelTurnsWhileItsRowsAreHidden) {
    MakeList(10);
    view->Scroll(-5);
    Settle();
    content->SetActive(false);
    view->Scroll(-30);
    Settle();
    content->SetActive(true);
    EXPECT_NEAR(Scrolled(), 700, 0.01);
}

TEST_F(UIScrollViewTest, AListThatHasNotBeenScrolledStaysWhenItIsRefreshed) {
    MakeList(0);
    content->Transform().SetLocalPosition({0, 95, 0});
    UIGrid* grid = AddGrid();
    for (int refresh = 0; refresh < 2; ++refresh) {
        Fill(0);
        view->ResetPosition();
        Fill(10);
        grid->Reposition();
        Frames(2);
        EXPECT_EQ(Scrolled(), 0);
    }
}

TEST_F(UIScrollViewTest, AListThatHasBecomeShorterIsDrawnAtOnce) {
    MakeList(10);
    UIGrid* grid = AddGrid();
    Frames(2);
    view->SetDragAmountAndUpdate(0, 1);
    Frames();
    Fill(4);
    grid->Reposition();
    Frames();
    EXPECT_FALSE(clip->drawCalls.empty());
}

TEST_F(UIScrollViewTest, AListStaysInViewWhileAScriptRefreshesThePanels) {
    MakeList(10);
    UIGrid* grid = AddGrid();
    Frames(2);
    view->SetDragAmountAndUpdate(0, 1);
    Frames();
    Fill(4);
    grid->Reposition();
    // The script runs when this spring arrives, which is in the next frame and before the panels are updated.
    SpringPosition::Begin(Add<UIPanel>()->GetNode(), {}, 1)->onFinished = [this] { clip->Refresh(); };
    Frames();
    EXPECT_NEAR(Scrolled(), 100, 0.01);
}

TEST_F(UIScrollViewTest, AFreeViewStaysWhereItIsPannedAndATapDoesNotStopItsSpring) {
    MakeList(10);
    view->restrictWithinPanel = view->iOSDragEmulation = false;
    SpringPanel::Begin(clip->GetNode(), {0, -80, 0}, 8);
    Frames(20, 0.005);
    Tap();
    EXPECT_GT(Scrolled(), -70);
    Settle();
    EXPECT_NEAR(Scrolled(), -80, 0.01);
    Grab({0, -1});
    DragBy({0, -60});
    Frames(20, 0.1);
    Release();
    Settle();
    EXPECT_NEAR(Scrolled(), -140, 0.5);
}

TEST_F(UIScrollViewTest, WithoutAPanelOnlyTheNodeMoves) {
    auto* alone = Add<UIScrollView>();
    alone->MoveRelative({3, 4, 0});
    EXPECT_EQ(alone->Transform().LocalPosition(), (Vec3{3, 4, 0}));
}

TEST_F(UIScrollViewTest, ADivisionByZeroDoesNotLoseTheList) {
    constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
    MakeList(10);
    view->MoveRelative({0, 300, 0});
    view->SetDragAmountAndUpdate(kNaN, kNaN);
    EXPECT_NEAR(Scrolled(), 0, 0.01);
    view->MoveRelative({0, kNaN, 0});
    view->MoveRelative({0, -std::numeric_limits<float>::infinity(), 0});
    SpringPanel::Begin(clip->GetNode(), {0, kNaN, 0}, 8);
    Settle();
    view->MoveRelative({0, 300, 0});
    EXPECT_NEAR(Scrolled(), 300, 0.01);
    EXPECT_NEAR(clip->clipOffset().y, -300, 0.01);
}

TEST_F(UIScrollViewTest, ATapBringsChangedContentBackButNotToTheTargetOfAnOldSpring) {
    MakeList(10);
    SpringPanel::Begin(clip->GetNode(), {0, 700, 0}, 8);
    Settle();
    view->SetDragAmountAndUpdate(0, 0);
    content->Transform().SetLocalPosition({0, 90, 0});
    Frames();
    Tap();
    Settle();
    EXPECT_NEAR(Scrolled(), 10, 0.01);
}

TEST_F(UIScrollViewTest, AFlingStopsWhenTheLayerIsHiddenByItsScale) {
    MakeList(30);
    Grab();
    DragBy({0, 100});
    Release();
    const float scrolled = Scrolled();
    clip->Transform().SetLocalScale({1e-5f, 1e-5f, 1e-5f});
    Frames(3);
    EXPECT_EQ(Scrolled(), scrolled);
}

TEST_F(UIScrollViewTest, AFlingEndsWhenAScriptScrolls) {
    MakeList(30);
    Grab({0, -1});
    DragBy({0, -100});
    Release();
    view->Scroll(5);
    view->SetDragAmountAndUpdate(0, 1);
    Settle();
    EXPECT_NEAR(Scrolled(), 2700, 0.01);
    EXPECT_EQ(events, "started finished stopped ");
}

TEST_F(UIScrollViewTest, AScriptAndTheWheelScrollToTheEndOfATextThatGrowsAndShrinks) {
    MakeList(1);
    auto* text = content->ChildAt(0)->Get<UIWidget>();
    text->Setpivot(UIEnum::ePivot::eTop);
    for (const int height : {400, 500, 600, 350}) {
        text->Setheight(height);
        view->SetDragAmountAndUpdate(0, 1);
        Frames();
        EXPECT_NEAR(Scrolled(), height - 300, 0.01);
        text->Setheight(height + 50);
        view->Scroll(-20);
        Settle();
        EXPECT_NEAR(Scrolled(), height - 250, 0.01);
    }
}

TEST_F(UIScrollViewTest, ADragOutlivesTheItemThatItBeganOn) {
    MakeList(10);
    Grab();
    DragBy({0, 100});
    UIScrollView::DeactivateItem(*content->ChildAt(1));
    DragBy({0, 100});
    DragBy({0, -50});
    EXPECT_NEAR(Scrolled(), 150, 0.01);
    Release();
    Settle();
    EXPECT_EQ(events, "started finished stopped ");
}

TEST_F(UIScrollViewTest, DragAmountsAndThePivotIncludeTheSoftBorder) {
    MakeList(10);
    clip->SetclipSoftness({4, 4});
    for (const auto& [amount, scrolled] : {std::pair{0.5f, 350}, {0.f, -4}, {7.f, 704}}) {
        view->SetDragAmountAndUpdate(0.3f, amount);
        EXPECT_NEAR(Scrolled(), scrolled, 0.01);
        EXPECT_NEAR(clip->clipOffset().y, -scrolled, 0.01);
        EXPECT_FALSE(view->RestrictWithinBounds(true, true, true));
    }
    Fill(5);
    view->contentPivot = UIEnum::ePivot::eBottom;
    view->ResetPosition();
    EXPECT_NEAR(Scrolled(), 204, 0.01);
}

TEST_F(UIScrollViewTest, OldSettingsAreConvertedOnWaking) {
    Node* node = Node::Create("list", root);
    node->SetActive(false);
    auto* unclipped = node->Add<UIPanel>();
    auto* old = node->Add<UIScrollView>();
    old->scale = {0, 2, 0};
    old->relativePositionOnReset = {1, 1};
    node->SetActive(true);
    EXPECT_EQ(old->movement, eMovement::eCustom);
    EXPECT_TRUE(old->canMoveVertically() && !old->canMoveHorizontally());
    EXPECT_EQ(old->contentPivot, UIEnum::ePivot::eBottomRight);
    EXPECT_EQ(unclipped->clipping(), UIEnum::eClipping::eConstrainButDontClip);
}

TEST_F(UIScrollViewTest, ThePanelSuspendsCullingAndConstrainsWithASpring) {
    MakeList(10);
    const auto* last = content->ChildAt(9)->Get<UIWidget>();
    clip->cullWhileDragging = false;
    Grab();
    EXPECT_TRUE(last->drawCall);
    Release();
    Settle();
    EXPECT_FALSE(last->isVisible());

    content->Transform().SetLocalPosition({0, 0, 0});
    EXPECT_TRUE(clip->ConstrainTargetToBoundsTransform(&content->Transform(), false));
    EXPECT_EQ(content->Transform().LocalPosition().y, 0);
    Settle();
    EXPECT_NEAR(content->Transform().LocalPosition().y, 100, 0.01);
}

TEST_F(UIScrollViewTest, ASpringArrivesFarDownALongList) {
    MakeList(1);
    view->MoveRelative({0, 4e6f, 0});
    int arrivals = 0;
    SpringPanel::Begin(clip->GetNode(), {0, 4e6f + 100, 0}, 8)->onFinished = [&](int32_t) { ++arrivals; };
    Frames(100);
    EXPECT_EQ(arrivals, 1);
    EXPECT_EQ(Scrolled(), 4e6f + 100);
}

TEST_F(UIScrollViewTest, DraggingAndCoastingAllocateNothingOnceWarm) {
    MakeList(10);
    view->RemoveonStoppedMoving(nullptr);
    const auto scroll = [this] {
        for (const float delta : {-2.f, 2.f}) {
            view->Scroll(delta);
            Frames(100);
        }
    };
    scroll();
    scroll();
    const Allocations allocations;
    scroll();
    EXPECT_EQ(allocations.Count(), 0);

    Grab();
    const auto drag = [this] {
        for (int step = 0; step < 40; ++step) {
            DragBy({0, step < 20 ? 3.f : -3.f});
        }
    };
    drag();
    drag();
    const Allocations dragAllocations;
    drag();
    EXPECT_EQ(dragAllocations.Count(), 0);
}

TEST_F(UIScrollViewTest, AnyHandlerMayClearRefillHideOrDestroyTheList) {
    const std::function<void()> actions[] = {
        [this] { Fill(0); },
        [this] { Fill(4), view->ResetPosition(); },
        [this] { clip->GetNode().SetActive(false); },
        [this] { Destroy(&clip->GetNode()); },
        [this] { Destroy(clip.Get()); },
        [this] { Destroy(view.Get()); },
    };
    for (const auto& action : actions) {
        for (int moment = 0; moment < 6; ++moment) {
            MakeList<MyUIScrollView>(10);
            const Ref<Node> list = &clip->GetNode();
            bool done = false;
            const auto at = [&](int now) {
                return [&, now](auto...) { now == moment && !std::exchange(done, true) ? action() : void(); };
            };
            view->RegistonDragStarted(at(0));
            view->RegistonDragingMoving(at(1));
            clip->onClipMove.Add(at(2));
            view->RegistonDragFinished(at(3));
            view->RegistonMomentumMove(at(4));
            view->RegistonStoppedMoving(at(5));
            Grab();
            DragBy({0, 60});
            Release();
            Frames(12, 0.5);
            EXPECT_TRUE(done);
            EXPECT_FALSE(view && view->isDragging()) << moment;
            Destroy(list.Get());
        }
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
    EXPECT_THAT(UIScrollView::list(), testing::IsEmpty());
}

class ScrollBarsTest : public ScrollFixture {
protected:
    template <class Bar = UIScrollBar>
    Bar* AttachBar() {
        Bar* bar = Add<Bar>(nullptr, {250, 0, 0});
        bar->SetforegroundWidget(AddQuad(&bar->GetNode()));
        AddCollider(bar->foregroundWidget()->GetNode());
        bar->SetfillDirection(UIEnum::eFillDirection::eTopToBottom);
        bar->SetValue(0);
        view->verticalScrollBar = bar;
        view->CheckScrollbars();
        view->UpdateScrollbars(true);
        Frames();
        return bar;
    }
};

TEST_F(ScrollBarsTest, TheBarAndTheViewFollowEachOther) {
    MakeList(10);
    UIScrollBar* bar = AttachBar();
    EXPECT_NEAR(bar->barSize(), 0.3, 1e-4);
    view->MoveRelative({0, 175, 0});
    EXPECT_NEAR(bar->Value(), 0.25, 1e-4);
    bar->SetValue(0.5f);
    EXPECT_NEAR(Scrolled(), 350, 0.1);
    view->OnPan({0, -0.5f});
    EXPECT_NEAR(Scrolled(), 700, 0.1);

    clip->SetbaseClipRegion({0, 0, 300, 500});  // The view stays at the end.
    EXPECT_NEAR(Scrolled(), 600, 0.1);
    Fill(20);
    Frames(2);
    EXPECT_NEAR(bar->barSize(), 0.25, 1e-4);
}

TEST_F(ScrollBarsTest, RowsThatSpringToTheirPlacesAreMeasuredOnceInAFrame) {
    static int measurements;
    struct CountingView : UIScrollView {
        Bounds MeasureContent() override {
            ++measurements;
            return UIScrollView::MeasureContent();
        }
    };
    MakeList<CountingView>(10);
    AttachBar();
    UIGrid* grid = AddGrid();
    grid->animateSmoothly = true;
    Frames(2);
    Destroy(content->ChildAt(0));
    grid->Reposition();
    Frames(2);
    measurements = 0;
    Frames();
    EXPECT_TRUE(content->ChildAt(8)->Get<SpringPosition>()->Enabled());
    EXPECT_EQ(measurements, 1);
}

TEST_F(ScrollBarsTest, ARefreshedListStaysWhereAScriptScrollsItBeforeItsGridHasPlacedTheRows) {
    MakeList(10);
    AttachBar();
    UIGrid* grid = AddGrid();
    Frames(2);
    for (const float amount : {0.5f, 1.0f}) {
        Fill(10);
        for (Node* row : content->Children()) {
            row->Transform().SetLocalPosition({});
        }
        view->SetDragAmountAndUpdate(0, amount);
        grid->Reposition();
        Settle();
        EXPECT_NEAR(Scrolled(), 700 * amount, 0.1);
    }
}

TEST_F(ScrollBarsTest, TheWheelReachesTheEndOfATextThatHasGrownAboveAGrid) {
    MakeList(1);
    AttachBar();
    WgtTools::AddChildStepLayer(content.Get())->Add<UIGrid>();
    auto* text = content->ChildAt(0)->Get<UIWidget>();
    text->Setpivot(UIEnum::ePivot::eTop);
    for (const int height : {400, 900}) {
        text->Setheight(height);
        Settle();
        view->Scroll(-20);
        Settle();
        EXPECT_NEAR(Scrolled(), height - 300, 1);
    }
}

TEST_F(ScrollBarsTest, TheBarFadesAccordingToItsCondition) {
    MakeList(10);
    UIScrollBar* bar = AttachBar();
    EXPECT_EQ(bar->alpha(), 1);
    view->showScrollBars = UIEnum::eShowCondition::eWhenDragging;
    Frames(1, 0.1);
    EXPECT_NEAR(bar->alpha(), 0.7, 1e-4);
    Grab();
    Frames(5);
    EXPECT_EQ(bar->alpha(), 1);
    Release();
    view->showScrollBars = UIEnum::eShowCondition::eOnlyIfNeeded;
    Fill(3);
    Settle();
    EXPECT_EQ(bar->alpha(), 0);
}

TEST_F(ScrollBarsTest, AWheelThatTurnsWhileTheContentFitsDoesNotScrollItLater) {
    MakeList(2);
    view->disableDragIfFits = true;
    AttachBar();
    Settle();
    view->Scroll(-5);
    Fill(10);
    view->UpdateScrollbars(true);
    Settle();
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(ScrollBarsTest, TheFixedThumbIsHiddenAndKeepsItsValueWhileTheContentFits) {
    MakeList<MyUIScrollView>(10);
    MyUIScrollBar* bar = AttachBar<MyUIScrollBar>();
    bar->addBtn = AddTarget({250, -200, 0})->Add<UIButton>();
    view->SetDragAmountAndUpdate(0, 0.5f);
    EXPECT_FLOAT_EQ(bar->barSize(), 0.1f);
    EXPECT_NEAR(bar->foregroundWidget()->drawRegion().y, 0.45, 1e-4);
    EXPECT_NEAR(bar->foregroundWidget()->drawRegion().w, 0.55, 1e-4);
    EXPECT_TRUE(bar->foregroundWidget()->GetNode().Active() && bar->addBtn->GetIsEnabled());

    Fill(2);
    view->UpdateScrollbars(true);
    EXPECT_NEAR(bar->Value(), 0.5, 1e-4);
    EXPECT_FALSE(bar->foregroundWidget()->GetNode().Active() || bar->addBtn->GetIsEnabled());
}

TEST_F(UIScrollViewTest, AControllerPansAlongTheAxisOfTheView) {
    MakeList(10);
    view->Scroll(-2);
    Settle();
    const float once = Scrolled();
    EXPECT_GT(once, 10);
    content->ChildAt(0)->Send("OnPan", Value::Pack(Vec2{5, -2}));
    Settle();
    EXPECT_NEAR(Scrolled(), 2 * once, 1);
}
