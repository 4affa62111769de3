/*
 * Checks how a ClipPlayer on "root" turns named clips into poses of the nodes below it. The
 * fixture freezes the clock, so time moves just when a test advances it and runs a frame; Pass
 * does both, and X reads where the arm ended up. Slide makes a clip, adds it to the player under
 * its name and returns it, so a test can still change the clip or the state that Find gives. Most
 * expected positions follow from straight curves and can be worked out from time, speed and
 * weight. Lamp stands in for a user's component with a described field, property and message.
 */
#include "runtime/animation/ClipPlayer.h"

#include <gtest/gtest.h>

#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/Allocations.h"

namespace runtime {
namespace {

/// What clips drive besides the platform's own parts: a field, a part of a record, a property with a setter.
class Lamp final : public Switchable {
public:
    float power = 0;
    Color color = kWhite;
    std::vector<std::string> heard;

    Vec2 Size() const { return size_; }
    void SetSize(Vec2 size) { size_ = size; }
    void Hear(const std::string& text) { heard.push_back(text); }

    // Curves and events reach members by the names given here. The size sits behind a getter and a
    // setter, so driving one part of it means reading the whole value, changing that part and
    // writing it back.
    static void Describe(TypeInfo<Lamp>& type) {
        type.Name("Test.Lamp")
            .Base<Switchable>()
            .Field("power", &Lamp::power)
            .Field("color", &Lamp::color)
            .Property("size", &Lamp::Size, &Lamp::SetSize)
            .Message("Hear", &Lamp::Hear);
    }

private:
    Vec2 size_;
};

class ClipPlayerTest : public testing::Test {
protected:
    ClipPlayerTest() {
        // From here to Thaw in the destructor the clock stands still between calls of Advance,
        // which makes the expected poses exact.
        Time::Freeze();
        FrameLoop::Frame();
        root = Node::Create("root");
        arm = Node::Create("arm", root);
        hand = Node::Create("hand", arm);
        player = root->Add<ClipPlayer>();
    }
    ~ClipPlayerTest() override {
        Destroy(root);
        FrameLoop::Frame();
        Time::Thaw();
    }

    /// Moves "arm" along x from `from` to `to`.
    AnimationClip* Slide(std::string_view name, float from, float to, float seconds, WrapMode mode = WrapMode::Once) {
        auto* clip = Make<AnimationClip>();
        clip->SetName(name);
        clip->wrapMode = mode;
        clip->SetCurve("arm", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, from, seconds, to));
        player->AddClip(clip, name);
        return clip;
    }
    static void Pass(double seconds) {
        // The clock has to move first: the frame then sees the whole step and animates by it.
        Time::Advance(seconds);
        FrameLoop::Frame();
    }
    float X() const { return arm->Transform().LocalPosition().x; }

    Node* root;
    Node* arm;
    Node* hand;
    ClipPlayer* player;
};

TEST_F(ClipPlayerTest, EveryUseOfATransformSeesThePoseOfTheFrame) {
    Slide("slide", 0, 100, 100);
    AnimationClip* lift = Slide("lift", 0, 0, 100);
    lift->SetCurve("arm/hand", TypeOf<Transform>(), "m_LocalScale.y", AnimationCurve::Linear(0, 1, 100, 101));
    Node* ring = Node::Create("ring", hand);
    // Each call passes a quarter of a second. The clip "slide" moves one unit per second, so the
    // arm's x can be compared with the state's time directly.
    const auto second = [] {
        Time::Advance(0.25);
        FrameLoop::Frame();
    };
    const auto time = [this](const char* name) { return player->Find(name)->time; };
    player->Play("slide");
    second();
    // The ring has no curve of its own. Its flag can come back only through the arm above it,
    // which shows that animated movement reaches descendants.
    ring->Transform().SetChanged(false);

    second();
    EXPECT_TRUE(ring->Transform().Changed());
    second();
    EXPECT_NEAR(ring->Transform().Position().x, time("slide"), 0.001f);
    second();
    EXPECT_NEAR(Clone(arm)->Transform().LocalPosition().x, time("slide"), 0.001f);
    second();
    arm->Transform().SetLocalPosition({-1, 0, 0});  // A write after the frame's animation replaces it.
    EXPECT_EQ(ring->Transform().Position().x, -1);

    // What a clip has animated last stays when another one takes over.
    player->Play("lift");
    second();
    second();
    // The scale curve runs from 1 to 101 in 100 seconds, so its value is 1 plus the time. It is
    // noted before "slide" takes over, since that clip has no curve for the scale.
    const float scale = 1 + time("lift");
    player->Play("slide");
    second();
    second();
    const float x = time("slide");
    Destroy(player);
    FrameLoop::Frame();
    EXPECT_NEAR(ring->Transform().Scale().y, scale, 0.001f);
    EXPECT_NEAR(arm->Transform().LocalPosition().x, x, 0.001f);
    // Without this the comparison of x would also pass if "slide" had never moved the arm.
    EXPECT_GT(x, 0);
}

TEST_F(ClipPlayerTest, OnceEndsAtItsLastPoseAndRewinds) {
    Slide("go", 0, 10, 1);
    EXPECT_FALSE(player->Play("nothing"));
    EXPECT_TRUE(player->Play("go"));
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 2.5f);
    EXPECT_FLOAT_EQ(player->Find("go")->NormalizedTime(), 0.25f);
    player->Play("go");  // goes on
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 5);
    // The time would reach 1.25, beyond the length of 1. The arm gets the last pose, the state
    // stops, and its time goes back to 0 for the next Play.
    Pass(0.75);
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_FALSE(player->Playing());
    EXPECT_EQ(player->Find("go")->time, 0);

    // Backwards from the end.
    player->Play("go");
    player->Find("go")->speed = -2;
    // Set after Play, as the state rewound when it ended. From 1 at speed -2, a quarter of a
    // second leads to 0.5 and so to x 5.
    player->Find("go")->SetNormalizedTime(1);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 5);
    Pass(1);
    EXPECT_FLOAT_EQ(X(), 0);
    EXPECT_FALSE(player->Playing("go"));

    player->Play("go");
    // A time that is not a number could never reach an end, so the state has to stop rather than
    // play on forever.
    player->Find("go")->speed = std::numeric_limits<float>::quiet_NaN();
    Pass(0.25);
    EXPECT_FALSE(player->Playing());
}

TEST_F(ClipPlayerTest, WrapModesOfStatePlayerAndClip) {
    Slide("go", 0, 10, 1, WrapMode::Loop);
    ClipPlayer::State& state = *player->Find("go");
    player->Play("go");
    // The state's time keeps counting laps (2.25); only the pose uses the remainder 0.25.
    Pass(2.25);
    EXPECT_NEAR(X(), 2.5f, 1e-4f);
    EXPECT_FLOAT_EQ(state.time, 2.25f);
    // The player's mode goes before the clip's. At 3.25 the fourth lap runs backwards, so the pose
    // is the one at 0.75.
    player->wrapMode = WrapMode::PingPong;
    Pass(1);
    EXPECT_NEAR(X(), 7.5f, 1e-4f);
    // The state's own mode goes before both others. Held at its end, the clip still counts as
    // playing.
    state.wrapMode = WrapMode::ClampForever;
    Pass(1);
    Pass(1);
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_TRUE(player->Playing("go"));

    // Standing still is playing, too; stopping leaves the pose.
    state.time = 0.5f;
    state.speed = 0;
    Pass(5);
    EXPECT_FLOAT_EQ(X(), 5);
    EXPECT_TRUE(player->Playing());
    player->StopAll();
    Pass(1);
    EXPECT_FLOAT_EQ(X(), 5);
    EXPECT_FALSE(player->Playing());
}

TEST_F(ClipPlayerTest, PicturesChangeAtTheirKeys) {
    const Ref<Sprite> stand = Make<Sprite>(), step = Make<Sprite>(), jump = Make<Sprite>();
    auto* renderer = arm->Add<SpriteRenderer>();
    const auto film = [&](std::string_view name, std::vector<AnimationClip::ObjectKey> keys) {
        auto* clip = Make<AnimationClip>();
        clip->frameRate = 4;
        clip->wrapMode = WrapMode::Loop;
        clip->SetObjects("arm", TypeOf<SpriteRenderer>(), "m_Sprite", std::move(keys));
        player->AddClip(clip, name);
        return clip;
    };
    // At 4 frames a second the last key, here an empty picture, lasts one frame of 0.25, so the
    // length is 0.5 + 0.25. Without that frame the loop would never show it.
    AnimationClip* walk = film("walk", {{0, stand}, {0.25f, step}, {0.5f, nullptr}});
    film("leap", {{0, jump}});
    // Neither track fits its target: a material is no sprite, and a sprite is no number. Both must
    // leave the renderer and the arm as they are.
    film("wrong", {{0, Make<Material>()}})->SetObjects("arm", TypeOf<Transform>(), "m_LocalPosition.x", {{0, jump}});
    arm->Transform().SetLocalPosition({3, 0, 0});
    EXPECT_EQ(walk->Length(), 0.75f);

    player->Play("walk");
    Pass(0.125);
    EXPECT_EQ(renderer->Sprite(), stand.Get());
    Pass(0.25);
    EXPECT_EQ(renderer->Sprite(), step.Get());
    Pass(0.25);
    EXPECT_EQ(renderer->Sprite(), nullptr);
    Pass(0.25);
    EXPECT_EQ(renderer->Sprite(), stand.Get());

    // While clips mix, the one that has more of the pose is seen.
    player->CrossFade("leap", 1);
    Pass(0.25);
    EXPECT_EQ(renderer->Sprite(), step.Get());
    Pass(0.5);
    EXPECT_EQ(renderer->Sprite(), jump.Get());

    player->Play("wrong");
    Pass(0.25);
    EXPECT_EQ(renderer->Sprite(), jump.Get());
    EXPECT_EQ(X(), 3);
    walk->SetObjects("arm", TypeOf<SpriteRenderer>(), "m_Sprite", {});
    EXPECT_EQ(walk->Length(), 0);
}

TEST_F(ClipPlayerTest, RecordsBehindSettersNeedNoMemory) {
    auto* lamp = arm->Add<Lamp>();
    lamp->SetSize({1, 7});
    auto* clip = Make<AnimationClip>();
    clip->SetCurve("arm", TypeOf<Lamp>(), "size.x", AnimationCurve::Linear(0, 0, 10, 10));
    player->AddClip(clip, "grow");
    player->Play("grow");
    // This pass stays outside the count, so that only a frame of a clip already running has to do
    // without memory.
    Pass(1);
    const Allocations allocations;
    Pass(1);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_FLOAT_EQ(lamp->Size().x, 2);
    // The curve drives x alone; the y set above has to survive each write of the whole size.
    EXPECT_EQ(lamp->Size().y, 7);
}

TEST_F(ClipPlayerTest, EnablingStartsTheDefaultClip) {
    player->clip = Slide("stand", 0, 10, 1, WrapMode::Loop);
    player->SetEnabled(false);
    player->playAutomatically = false;
    player->SetEnabled(true);
    EXPECT_FALSE(player->Playing());
    player->playAutomatically = true;
    // Activating the node counts as enabling the player, just like SetEnabled, and now
    // playAutomatically allows the start.
    root->SetActive(false);
    root->SetActive(true);
    EXPECT_TRUE(player->Playing("stand"));
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 5);

    // A copy brings its clips along, moves its own nodes, and starts anew.
    Node* copy = Clone(root);
    EXPECT_TRUE(copy->Get<ClipPlayer>()->Playing("stand"));
    // The copy begins at 0 and reaches 2.5, while the original goes on from 0.5 to 0.75.
    Pass(0.25);
    EXPECT_FLOAT_EQ(copy->Child("arm")->Transform().LocalPosition().x, 2.5f);
    EXPECT_FLOAT_EQ(X(), 7.5f);
    Destroy(copy);
}

TEST_F(ClipPlayerTest, WhatStartsInALongFrameIsSeenFromItsStart) {
    class Starter final : public Behaviour {
    public:
        std::function<void()> next;
        void Update() override {
            // Takes the function out before calling it and leaves an empty one in its place, so it
            // runs once. A test has to set it before the first frame, as calling an unset
            // std::function throws.
            std::exchange(next, [] {})();
        }
    };
    Slide("go", 1, 11, 1);
    Slide("stand", 21, 21, 1, WrapMode::Loop);
    auto* starter = hand->Add<Starter>();
    starter->next = [&] { player->Play("go"); };
    // The clip starts during Update of a frame that is 5 seconds long. Counting that frame would
    // end the clip at once, so it shows its first pose instead.
    Pass(5);
    EXPECT_EQ(X(), 1);
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 6);
    player->Find("go")->speed = 0;
    starter->next = [&] { player->CrossFade("stand", 1); };
    // The same holds for a fade: its weight is still 0 after the long frame. Half a second later,
    // half of 6 and half of 21 make 13.5.
    Pass(5);
    EXPECT_FLOAT_EQ(X(), 6);
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 13.5f);
}

TEST_F(ClipPlayerTest, SamplesWhileDisabled) {
    AnimationClip* clip = Slide("go", 0, 10, 2);
    player->SetEnabled(false);
    player->Play("go");
    // Frames do not move a disabled player, but Sample below applies the state's time at once. The
    // clip covers 10 units in 2 seconds, hence time * 5.
    Pass(1);
    EXPECT_EQ(X(), 0);
    for (const float time : {0.5f, 2.0f, 1.0f}) {
        player->Find("go")->time = time;
        player->Sample();
        EXPECT_FLOAT_EQ(X(), time * 5);
    }
    // A looping clip set to its end shows its end.
    clip->wrapMode = WrapMode::Loop;
    player->Find("go")->time = 2;
    player->Sample();
    EXPECT_FLOAT_EQ(X(), 10);

    clip->Sample(*root, 0.5f);
    EXPECT_FLOAT_EQ(X(), 2.5f);
    // Removing the clip from the player does not end the clip itself; it can still be sampled on a
    // node.
    player->RemoveClip("go");
    clip->Sample(*root, 1);
    EXPECT_FLOAT_EQ(X(), 5);
}

TEST_F(ClipPlayerTest, CrossFadesByWeight) {
    Slide("a", 0, 0, 1, WrapMode::Loop);
    Slide("b", 10, 10, 1, WrapMode::Loop);
    player->Play("a");
    player->CrossFade("b", 1);
    // Clip a holds 0 and b holds 10, so x is ten times the weight of b.
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 2.5f);
    EXPECT_TRUE(player->Playing("a"));
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 7.5f);
    player->CrossFade("a", 0.5f);  // turns round from where it is
    Pass(0.25);
    EXPECT_GT(X(), 2);
    EXPECT_LT(X(), 7.5f);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 0);
    EXPECT_FALSE(player->Playing("b"));

    // One that ends while it fades out is held, so that nothing jumps.
    Slide("short", 0, 20, 0.25f);
    player->Play("short");
    player->CrossFade("b", 1);
    // Held at 20 with half the weight, "short" adds 10 to the 5 of b. Had it been dropped at its
    // end, x would jump to 10.
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 15);
    // Played again while it is held, it starts from the beginning.
    player->CrossFade("short", 0.25f);
    Pass(0.125);
    EXPECT_FLOAT_EQ(player->Find("short")->time, 0.125f);
    Pass(0.125);
    // Its time now equals its length of 0.25 exactly, which still counts as playing.
    EXPECT_TRUE(player->Playing("short"));
}

TEST_F(ClipPlayerTest, HigherLayersWin) {
    Slide("body", 0, 0, 1, WrapMode::Loop);
    AnimationClip* wave = Slide("wave", 10, 10, 1, WrapMode::Loop);
    player->Find("body")->clip->SetCurve("arm/hand", TypeOf<Transform>(), "m_LocalPosition.y",
                                         AnimationCurve::Linear(0, 3, 1, 3));
    // The layer is set before Play, since a plain Play stops just the clips of its own layer. On
    // the same layer "wave" would end "body".
    player->Find("wave")->layer = 1;
    player->Play("body");
    player->Play("wave");
    Pass(0.25);
    EXPECT_TRUE(player->Playing("body"));
    EXPECT_FLOAT_EQ(X(), 10);
    EXPECT_FLOAT_EQ(hand->Transform().LocalPosition().y, 3);  // the higher layer does not move it
    // A fade of 0 seconds sets the weight at once. The higher layer takes a quarter and leaves
    // three quarters to "body": 10 * 0.25 + 0 * 0.75 = 2.5.
    player->Blend("wave", 0.25f, 0);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 2.5f);
    player->Play("wave", ClipPlayer::Stop::All);
    EXPECT_FALSE(player->Playing("body"));
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 10);
    // The clip goes away while it plays. The next frame has to cope with that and leave the last
    // pose.
    Destroy(wave);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 10);
}

TEST_F(ClipPlayerTest, QueuedClipsFollowEachOther) {
    Slide("stand", 0, 0, 1, WrapMode::Loop);
    Slide("a", 1, 1, 1);
    Slide("b", 2, 2, 1, WrapMode::ClampForever);
    Slide("c", 3, 3, 1);
    player->Play("stand");
    // Starts right away and stops "stand"; the queue below would otherwise wait for a loop that
    // has no end.
    player->PlayQueued("a", ClipPlayer::Queue::Now, ClipPlayer::Stop::All);
    // The second "a" is queued while the first one plays, so it needs a state of its own.
    for (const char* name : {"b", "a", "c"}) {
        player->PlayQueued(name, ClipPlayer::Queue::WhenOthersEnd, ClipPlayer::Stop::All);
    }
    std::vector<float> seen;
    for (int i = 0; i < 9; ++i) {
        Pass(0.5);
        seen.push_back(X());
    }
    // Each clip lasts two passes. Even b, which would hold its end forever, gives way to the next
    // after its length. The ninth value is the pose that c left behind.
    EXPECT_EQ(seen, (std::vector<float>{1, 1, 2, 2, 1, 1, 3, 3, 3}));
    EXPECT_FALSE(player->Playing());

    // A fade starts before the end of what it follows, also from a clip into itself.
    Slide("run", 0, 8, 1);
    player->Play("run");
    // The fade begins at 1 - 0.5 = 0.5, so both runs of the clip overlap for the last half second.
    player->CrossFadeQueued("run", 0.5f);
    Pass(0.5);
    EXPECT_FLOAT_EQ(X(), 4);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 4);  // half of 6 and half of 2
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 4);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 6);
    // One state for each added clip: stand, a, b, c and run. The extra ones made for queued clips
    // are gone once they have played.
    EXPECT_EQ(player->States().size(), 5u);

    // Whoever plays something else drops what waits; an endless clip is never followed.
    player->PlayQueued("c");
    player->Play("stand");
    player->PlayQueued("a");
    Pass(10);
    EXPECT_EQ(X(), 0);
}

TEST_F(ClipPlayerTest, RotatesByQuaternionOrAngles) {
    auto* quaternion = Make<AnimationClip>();
    const Quat to = FromEuler({0, 90, 0});
    const std::pair<const char*, float> parts[] = {{"x", 0}, {"y", to.y}, {"z", 0}, {"w", to.w}};
    for (const auto& [part, value] : parts) {
        // Longer than one, as curves between keys give it.
        quaternion->SetCurve("arm", TypeOf<Transform>(), std::string("m_LocalRotation.") + part,
                             AnimationCurve::Linear(0, value * 3, 1, value * 3));
    }
    auto* angles = Make<AnimationClip>();
    angles->SetCurve("arm", TypeOf<Transform>(), "localEulerAngles.y", AnimationCurve::Linear(0, 0, 1, 720));
    player->AddClip(quaternion, "q");
    player->AddClip(angles, "e");
    quaternion->Sample(*root, 0.5f);
    EXPECT_NEAR(Angle(arm->Transform().LocalRotation(), to), 0, 0.1f);
    // The curves give a quaternion three times too long; the transform must receive it at length
    // one.
    EXPECT_NEAR(Dot(arm->Transform().LocalRotation(), arm->Transform().LocalRotation()), 1, 1e-5f);
    angles->Sample(*root, 0.75f);
    // Angles are written as they are, not brought back into one turn: 720 * 0.75 = 540.
    EXPECT_EQ(arm->Transform().LocalEuler().y, 540);

    // A full turn is the same as no rotation. Equal weights with the 90 degrees of "q" must give
    // 45; averaging the bare angles would give 225.
    angles->SetCurve("arm", TypeOf<Transform>(), "localEulerAngles.y", AnimationCurve::Linear(0, 360, 1, 360));
    player->Play("q");
    player->Blend("e", 1, 0);
    Pass(0.5);
    EXPECT_NEAR(Angle(arm->Transform().LocalRotation(), FromEuler({0, 45, 0})), 0, 0.1f);
}

TEST_F(ClipPlayerTest, DrivesFieldsAndActivity) {
    Lamp* lamp = hand->Add<Lamp>();
    auto* clip = Make<AnimationClip>();
    const auto set = [&](const Type& type, const char* property, float to) {
        // Halfway through the second, each value stands at half of its goal.
        clip->SetCurve("arm/hand", type, property, AnimationCurve::Linear(0, 0, 1, to));
    };
    set(TypeOf<Lamp>(), "power", 8);
    set(TypeOf<Lamp>(), "color.g", 0.5f);
    set(TypeOf<Lamp>(), "m_Size.y", 6);
    set(TypeOf<Lamp>(), "m_Enabled", 0);
    set(TypeOf<Lamp>(), "missing", 1);
    set(TypeOf<Node>(), "m_IsActive", 0);
    // No such node exists. This curve and the one for "missing" must be passed over without
    // stopping the others.
    clip->SetCurve("nowhere", TypeOf<Transform>(), "m_LocalScale.x", AnimationCurve::Linear(0, 0, 1, 1));
    player->AddClip(clip, "clip");
    player->Play("clip");
    Pass(0.5);
    EXPECT_FLOAT_EQ(lamp->power, 4);
    EXPECT_EQ(lamp->color, (Color{1, 0.25f, 1, 1}));
    EXPECT_EQ(lamp->Size(), (Vec2{0, 3}));
    EXPECT_FALSE(lamp->Enabled());
    EXPECT_FALSE(hand->Active());
}

TEST_F(ClipPlayerTest, DrivesARenderersOwnMaterial) {
    auto* material = Make<Material>();
    material->SetColor(kWhite);
    auto* renderer = arm->Add<MeshRenderer>();
    renderer->SetSharedMaterial(material);
    auto* clip = Make<AnimationClip>();
    const AnimationCurve curve = AnimationCurve::Linear(0, 0, 1, 1);
    // Material values are reached through the renderer, by a "material." prefix or by the type
    // Material. Either way the renderer's own copy changes, and the shared material stays white.
    clip->SetCurve("arm", TypeOf<MeshRenderer>(), "material._Color.a", curve);
    clip->SetCurve("arm", TypeOf<MeshRenderer>(), "material._Cutoff", curve);
    // In the _ST vector x and y are the texture's scale, z and w its offset, so z moves the offset
    // along x.
    clip->SetCurve("arm", TypeOf<Material>(), "_MainTex_ST.z", curve);
    clip->Sample(*root, 0.25f);
    const Material& own = *renderer->OwnMaterial();
    EXPECT_EQ(own.Color(), (Color{1, 1, 1, 0.25f}));
    EXPECT_EQ(own.Float(Shader::Id("_Cutoff")), 0.25f);
    EXPECT_EQ(own.TextureScale(Shader::Id("_MainTex")), (Vec2{1, 1}));
    EXPECT_EQ(own.TextureOffset(Shader::Id("_MainTex")), (Vec2{0.25f, 0}));
    EXPECT_EQ(material->Color(), kWhite);
}

TEST_F(ClipPlayerTest, FindsNodesOnceAndAnewWhenAddedAgain) {
    AnimationClip* clip = Slide("go", 0, 10, 1, WrapMode::Loop);
    player->Play("go");
    Pass(0.25);
    // The player keeps the node it found at first. Neither the new name nor another node called
    // "arm" redirects the running clip.
    arm->SetName("old");
    Node* other = Node::Create("arm", root);
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 5);
    // Adding the clip again looks its nodes up anew but does not rewind it: the new "arm" gets the
    // pose at 0.75, while the old one stays at 5.
    player->AddClip(clip, "go");
    Pass(0.25);
    EXPECT_FLOAT_EQ(X(), 5);
    EXPECT_FLOAT_EQ(other->Transform().LocalPosition().x, 7.5f);
    Destroy(other);
    Pass(0.125);

    // A clip that is changed while it plays.
    clip->SetCurve("old", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, 1, 1, 1));
    // An empty curve removes the one that was there. The player notices the change by itself,
    // without another AddClip.
    clip->SetCurve("arm", TypeOf<Transform>(), "m_LocalPosition.x", {});
    Pass(0.125);
    EXPECT_EQ(X(), 1);
    clip->Clear();
    Pass(0.125);
}

TEST_F(ClipPlayerTest, EventsComeOncePerPass) {
    Lamp* lamp = root->Add<Lamp>();
    AnimationClip* clip = Slide("go", 0, 10, 1, WrapMode::Loop);
    for (const auto& [time, text] : {std::pair(0.0f, "start"), {0.5f, "half"}, {1.0f, "end"}}) {
        clip->events.push_back({time, "Hear", text});
    }
    using Texts = std::vector<std::string>;
    // Hands over what was heard and empties the list, so each check sees only what came since the
    // last one.
    const auto heard = [&] { return std::exchange(lamp->heard, {}); };
    player->Play("go");
    Pass(0.5);
    // An event exactly at the time reached waits for the next step. Otherwise "half" would come
    // here already, or twice.
    EXPECT_EQ(heard(), Texts{"start"});
    Pass(0.25);
    EXPECT_EQ(heard(), Texts{"half"});
    // From 0.75 to 2.25: the end of the first lap, the whole second lap, and the start of the
    // third.
    Pass(1.5);
    EXPECT_EQ(heard(), (Texts{"end", "start", "half", "end", "start"}));
    Pass(0);
    EXPECT_EQ(heard(), Texts{});

    ClipPlayer::State& state = *player->Find("go");
    state.wrapMode = WrapMode::ClampForever;
    state.time = 0.25f;
    Pass(5);
    Pass(5);
    EXPECT_EQ(heard(), (Texts{"half", "end"}));
    // The time was held at the clip's end, 1, however long it stood there. Going back by 0.75
    // therefore passes "end" and "half" at once.
    state.speed = -1;
    Pass(0.75);
    Pass(5);
    EXPECT_EQ(heard(), (Texts{"end", "half", "start"}));

    state.speed = 1;
    state.wrapMode = WrapMode::PingPong;
    // Forward through the clip and back to 0.25: the turn at 1 gives "end" twice, and "start" is
    // not reached again.
    Pass(1.75);
    EXPECT_EQ(heard(), (Texts{"start", "half", "end", "end", "half"}));
}

TEST_F(ClipPlayerTest, ReceiversMayRemoveWhatPlays) {
    /// Ends the player's clip when it is switched off by that clip.
    class Spoiler final : public Switchable {
    public:
        Ref<ClipPlayer> player;
        void OnDisable() override {
            // The reference turns false once the player is destroyed, so being switched off again
            // later does nothing.
            if (player) {
                player->RemoveClip("go");
                Destroy(player.Get());
            }
        }
    };
    AnimationClip* clip = Slide("go", 0, 10, 1);
    arm->Add<Spoiler>()->player = player;
    // Zero from the first frame on: the arm is switched off while the pose is being applied, and
    // the player loses its clip and itself with a curve and an event still in the same clip.
    clip->SetCurve("arm", TypeOf<Node>(), "m_IsActive", AnimationCurve::Linear(0, 0, 1, 0));
    clip->SetCurve("arm/hand", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, 1, 1, 1));
    clip->events.push_back({0, "Hear", "nobody"});
    player->Play("go");
    Pass(0.5);
    EXPECT_EQ(root->Get<ClipPlayer>(), nullptr);
}

}  // namespace
}  // namespace runtime
