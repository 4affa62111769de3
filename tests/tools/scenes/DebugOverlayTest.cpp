/*
 * Renders debug lines, collider outlines, a button and a log message into a small image and checks
 * the pixels. Tests queue something to draw, run FrameLoop::Frame() and then read the image
 * through Seen() or LitPixels(). What was queued lasts for one frame, so each check belongs to the
 * frame just before it. Pixel rows count from the bottom, as touch positions do, while button
 * rectangles are measured from the top.
 */
#include "app/util/LogData.h"
#include "components/collision/colliders/BoxCollider2DEx.h"
#include "components/collision/colliders/BoxColliderEx.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/input/Input.h"
#include "runtime/screen/DebugDraw.h"
#include "runtime/screen/DebugGui.h"
#include "tests/support/GlFixture.h"

using namespace runtime;

namespace {

class DebugOverlayTest : public GlFixture {
protected:
    /// The camera shows x and y from -2 to 2 at z = 0, which is eight pixels for each unit.
    static void AddCamera() {
        auto* camera = Node::Create()->Add<Camera>();
        camera->GetNode().SetTag("MainCamera");
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
        camera->fieldOfView = 90;
        camera->Transform().SetPosition({0, 0, -2});
    }
    // Counts pixels with clear green in the rows from bottom up to, but not including, top. Green
    // also catches white text, and the threshold of 0.3 still takes in blended edges.
    static int LitPixels(int32_t bottom, int32_t top) {
        int count = 0;
        for (int32_t i = bottom * kSize; i < top * kSize; ++i) {
            count += Seen(i % kSize, i / kSize).g > 0.3f;
        }
        return count;
    }
};

TEST_F(DebugOverlayTest, ALineThatPassesBehindTheCameraIsCutAndLastsOneFrame) {
    AddCamera();
    DebugDraw::Line({0, -1, 0}, {0, -1, -9}, {0, 1, 0, 1});
    FrameLoop::Frame();
    // The start at y = -1 falls on row (-1 + 2) * 8 = 8. Nearer to the camera the line runs down
    // the screen and leaves it at row 0, so rows 0 to 7 are lit. Row 8 is the border and is not
    // checked. Without the cut, the part behind the camera would project into the upper half.
    EXPECT_GE(LitPixels(0, 8), 8);
    EXPECT_EQ(LitPixels(9, kSize), 0);
    FrameLoop::Frame();
    EXPECT_EQ(LitPixels(0, kSize), 0);
}

TEST_F(DebugOverlayTest, CollidersDrawTheirOutlines) {
    AddCamera();
    Node* node = Node::Create();
    auto* flat = node->Add<LightQz::BoxCollider2DEx>();
    flat->m_transform = &node->Transform();
    flat->Initialization({0, 0}, {2, 1});
    flat->DebugDrawOut();
    FrameLoop::Frame();
    // The box reaches from -1 to 1 in x and from -0.5 to 0.5 in y. Its right edge is at column (1
    // + 2) * 8 = 24 and its top at row (0.5 + 2) * 8 = 20, while the middle stays unfilled.
    ExpectNear(Seen(24, 16), {0, 1, 0, 1});
    ExpectNear(Seen(16, 20), {0, 1, 0, 1});
    ExpectNear(Seen(16, 16), kBlack);

    auto* box = node->Add<LightQz::BoxColliderEx>();
    box->SetSceneNode(node, 0, "", {});
    box->Initialization({1, 0, 0}, {2, 4, 6});
    box->DebugDrawOut(kWhite);
    FrameLoop::Frame();
    ASSERT_EQ(DebugDraw::Shown().size(), 12u);
    // The corner is the centre plus half the size: (1, 0, 0) + (1, 2, 3).
    EXPECT_EQ(DebugDraw::Shown()[0].from, (Vec3{2, 2, 3}));
}

TEST_F(DebugOverlayTest, AButtonHoldsTheTouchThatBeganOnItAndClicksOnlyIfThatEndsOnIt) {
    int clicks = 0;
    DebugGui::Pass().Add([&clicks] { clicks += DebugGui::Button({0, 0, 16, 10}, ""); });
    const auto touch = [](TouchPhase phase, Vec2 position) {
        Input::ReportTouch(0, phase, position);
        FrameLoop::Frame();
        return DebugGui::HoldsInput();
    };
    // In an image 32 pixels high, y = 28 is 4 below the top and so within the button's height of
    // 10, while y = 5 is 27 below it.
    const Vec2 inside{5, 28}, outside{5, 5};
    EXPECT_FALSE(touch(TouchPhase::Began, outside));
    EXPECT_FALSE(touch(TouchPhase::Ended, inside));
    EXPECT_TRUE(touch(TouchPhase::Began, inside));
    const Color pressed = Seen(5, 28);
    EXPECT_FALSE(touch(TouchPhase::Ended, outside));
    // The pressed look must go once the touch ends, even outside the button.
    EXPECT_NE(Seen(5, 28), pressed);
    touch(TouchPhase::Began, inside);
    EXPECT_FALSE(touch(TouchPhase::Canceled, inside));
    EXPECT_EQ(clicks, 0);
    touch(TouchPhase::Began, inside);
    touch(TouchPhase::Ended, inside);
    // The three earlier touches each broke one condition: begun outside, ended outside, or
    // canceled. Only this one counts, and it counts once.
    EXPECT_EQ(clicks, 1);
}

TEST_F(DebugOverlayTest, ALogMessageShowsItsStackBelowItOnRequest) {
    const auto message = ZUroz::LogData::Init("HHH", "HHH", "");
    message.Show(false);
    FrameLoop::Frame();
    EXPECT_GT(LitPixels(12, kSize), 30);
    EXPECT_EQ(LitPixels(0, 8), 0);
    message.Show(true);
    FrameLoop::Frame();
    EXPECT_GT(LitPixels(0, 8), 10);
}

}  // namespace
