/*
 * Checks the ghosts that a moving body leaves behind by reading pixels of the drawn scene. The
 * body is red and its ghosts are tinted green, so the green channel shows a ghost alone; moving
 * the body from -2 to 2 uncovers the place where they were taken.
 */
#include "data/shader/ShaderIds.h"
#include "tests/support/DrawnObjectFixture.h"

namespace LightQz {
namespace {

class AfterImageTest : public DrawnObjectFixture {
protected:
    AfterImageTest() {
        Start();
        AddShader(ShaderIds::SHADER_TRANSPARENT_TEXTURE, "lightqz/3d/normal/transparent/texture");
        LookFromTheFront();
        statue = &ReadyDisplay(kStatue, {-2, 0});
        // One part is enough, and the five would blend over each other.
        for (const char* part : {"mod_helmet", "mod_glove", "mod_leg", "mod_shoes"}) {
            statue->GetNode()->Child(part)->SetActive(false);
        }
        FramesUntil([this] { return statue->IsPlayAnim(kStand); });
        statue->SetAnimPercent(0.5f);  // The upper edge is half a unit to the right.
        statue->SetafterImageMixColor({0, 1, 0, 1});
        statue->SetafterImageEnable(true);
    }

    DisplayObjectQz* statue = nullptr;
};

TEST_F(AfterImageTest, AGhostStaysWhereItWasTakenAndFadesFasterThanLinearly) {
    statue->SetafterImageInterval(0.25f);
    Frames(3, 0.1);
    // One ghost exists by now, and the long interval prevents another.
    statue->SetafterImageInterval(100);
    statue->SetPosXYZ(2, 0, 0);
    Frames(3, 0.1);
    // Each frame multiplies the strength by 1 minus the age, which gives 0.504 after 0.3 seconds
    // instead of 0.7. The two points below show that the ghost kept the leaning pose.
    EXPECT_NEAR(Seen({-0.5f, 0}).g, 0.9f * 0.8f * 0.7f, 0.01f);
    EXPECT_GT(Seen({-0.2f, 0.2f}).g, 0);
    EXPECT_EQ(Seen({-0.2f, -0.2f}).g, 0);
    EXPECT_TRUE(IsNear(Seen({0.5f, 0}), {1, 0, 0, 1}));
    statue->ClearAfterImage();
    Frames();
    EXPECT_EQ(Seen({-0.5f, 0}).g, 0);
}

TEST_F(AfterImageTest, AShieldedBodyLeavesNoGhosts) {
    statue->SetafterImageInterval(0.05f);
    Frames(3, 0.1);
    // Ghosts may already exist here, and the shield has to hide those as well.
    statue->SetbShield(true);
    statue->SetPosXYZ(2, 0, 0);
    Frames(3, 0.1);
    EXPECT_EQ(Seen({-0.5f, 0}).g, 0);
}

TEST_F(AfterImageTest, AStandingBodyReusesItsGhostsAndTheyGoWithIt) {
    const auto meshes = [] { return runtime::Loaded<runtime::Mesh>().size(); };
    const std::size_t before = meshes();
    Frames(100, 0.1);
    // Ten seconds pass, so without reuse the meshes would pile up.
    EXPECT_LE(meshes(), before + 6);
    EXPECT_TRUE(IsNear(Seen({-0.5f, 0}), {1, 0, 0, 1}));
    Registry().DeleteDisplayObject(statue->GetDisplayHandle());
    Frames(2);
    EXPECT_LE(meshes(), before);
}

}  // namespace
}  // namespace LightQz
