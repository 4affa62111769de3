#include <gtest/gtest.h>

#include <limits>

#include "data/anim/AnimTransformKeyFrame.h"
#include "runtime/core/Log.h"
#include "tests/support/Allocations.h"

namespace LightQz {
namespace {

using runtime::Vec3;

/// A node and tracks with the key values in x.
class KeyFrameTracks : public testing::Test {
protected:
    struct Key {
        float time, x;
    };
    ~KeyFrameTracks() override { runtime::Destroy(node.Get()); }

    static std::shared_ptr<AnimRenderNodeKeyData> Track(std::initializer_list<Key> keys, int loops = 0, int delay = 0) {
        auto track = std::make_shared<AnimRenderNodeKeyData>();
        track->_type = eAnimKeyFrameType::ePos;
        track->_loopTime = loops;
        track->_delayTime = delay;
        for (const Key& key : keys) {
            auto data = std::make_unique<AnimKeyFramePostionData>();
            data->_time = key.time;
            data->_postion = {key.x, 0, 0};
            track->_keys.push_back(std::move(data));
        }
        return track;
    }
    static std::shared_ptr<AnimRenderNodeKeyData> Turn(std::initializer_list<Vec3> degrees) {
        auto track = std::make_shared<AnimRenderNodeKeyData>();
        track->_type = eAnimKeyFrameType::eRotate;
        for (const Vec3& angles : degrees) {
            auto data = std::make_unique<AnimKeyFrameRotateQuaternionData>();
            data->_time = static_cast<float>(track->_keys.size());
            data->_rotaion = runtime::FromEuler(angles);
            track->_keys.push_back(std::move(data));
        }
        return track;
    }
    void Play(std::shared_ptr<AnimRenderNodeKeyData> track) { player.InitData(node.Get(), {std::move(track)}, false); }
    float X() const { return node->Transform().LocalPosition().x; }
    void ExpectSteps(float step, std::initializer_list<float> positions) {
        for (const float x : positions) {
            player.Update(step);
            EXPECT_NEAR(X(), x, 1e-4f);
        }
    }

    runtime::Ref<runtime::Node> node = runtime::Node::Create("node");
    AnimTransformKeyFrame player;
};

TEST_F(KeyFrameTracks, MoveStraightFromKeyToKey) {
    Play(Track({{0, 0}, {1, 10}, {2, 40}}));
    EXPECT_EQ(X(), 0);
    ExpectSteps(0.25f, {2.5f, 5, 7.5f, 10, 17.5f, 25, 32.5f, 40, 40});
    player.Restart(0.5f);
    EXPECT_NEAR(X(), 5, 1e-4f);
    ExpectSteps(0.75f, {17.5f});  // past a key within one step
    player.Stop();
    ExpectSteps(0.5f, {17.5f});
    player.Start();
    ExpectSteps(0.5f, {32.5f});
}

TEST_F(KeyFrameTracks, RepeatAndWait) {
    Play(Track({{0, 0}, {1, 10}, {2, 40}}, 1));
    ExpectSteps(1.5f, {25, 10, 40, 40});
    player.Restart(0);  // with the original number of passes
    ExpectSteps(1.5f, {25, 10, 40});

    // The position in a new pass depends only on its time, not on the length of the step in which it started.
    Play(Track({{0, 0}, {2, 20}}, 1));
    ExpectSteps(1.5f, {15, 10, 20});

    Play(Track({{0, 0}, {2, 20}}, 3));
    player.Restart(5);  // in the third pass
    EXPECT_NEAR(X(), 10, 1e-4f);
    ExpectSteps(2, {10, 20});

    Play(Track({{0, 1}, {2, 21}}, 0, 2));
    ExpectSteps(1, {1, 1, 11, 21});

    Play(Track({{1, 5}, {2, 15}}));  // the first key holds until its time
    ExpectSteps(0.5f, {5, 5, 10, 15});
}

TEST_F(KeyFrameTracks, OddTracksStandStill) {
    Play(Track({{3, 7}}));
    ExpectSteps(5, {7});
    player.Restart(1);
    EXPECT_EQ(X(), 7);
    Play(Track({{0, 1}, {0, 2}}, 5));  // a track of length 0 is not repeated
    player.Restart(1);
    EXPECT_EQ(X(), 2);

    const runtime::Log::Capture log;
    auto colors = Track({{0, 1}});
    colors->_type = eAnimKeyFrameType::eColor;
    player.InitData(node.Get(), {Track({}), colors, Track({{0, 3}})}, false);
    EXPECT_EQ(X(), 3);
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(log.Lines()[0].text, "未知K帧动画类型");
    player.Destroy();
    player.Update(1);
}

TEST_F(KeyFrameTracks, TurnByTheShortWay) {
    Play(Turn({{0, 350, 0}, {0, 20, 0}}));
    const auto near = [&](Vec3 degrees) {
        return runtime::Angle(node->Transform().LocalRotation(), runtime::FromEuler(degrees)) < 0.1f;
    };
    EXPECT_TRUE(near({0, 350, 0}));
    player.Update(0.5f);
    EXPECT_TRUE(near({0, 5, 0}));
    player.Update(0.5f);
    EXPECT_TRUE(near({0, 20, 0}));
    EXPECT_NE(player.GetKeyQuaRotateData(), nullptr);
    EXPECT_EQ(player.TransfromKeyData(), nullptr);

    // The authoring tool applied the angles in a different order than the node.
    Play(Turn({{30, 0, 40}}));
    const Vec3 angles = node->Transform().LocalEuler();
    EXPECT_NEAR(angles.x, 37.0f, 0.1f);
    EXPECT_NEAR(angles.y, -22.8f, 0.1f);
    EXPECT_NEAR(angles.z, 33.8f, 0.1f);
}

TEST_F(KeyFrameTracks, RepeatedKeysAreTakenOut) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const struct {
        std::vector<float> values, left;
    } cases[] = {
        {{1, 1, 1, 2, 2, 3}, {1, 1, 2, 2, 3}},  {{1, 1, 1}, {1}},         {{1, 2, 2, 2, 2}, {1, 2, 2}},
        {{1, 1 + 1e-7f, 1}, {1, 1 + 1e-7f, 1}}, {{nan, nan, nan}, {nan}}, {{5}, {5}},
    };
    for (const auto& c : cases) {
        auto track = Track({});
        for (const float value : c.values) {
            track->_keys.push_back(std::move(Track({{static_cast<float>(track->_keys.size()), value}})->_keys[0]));
        }
        player.InitData(node.Get(), {track}, true);
        std::vector<float> left;
        for (const auto& key : track->_keys) {
            left.push_back(static_cast<AnimKeyFramePostionData&>(*key)._postion.x);
        }
        EXPECT_EQ(testing::PrintToString(left), testing::PrintToString(c.left));
    }
}

TEST_F(KeyFrameTracks, PlayingAllocatesNothing) {
    auto scale = std::make_shared<AnimRenderNodeKeyData>();
    scale->_type = eAnimKeyFrameType::eScale;
    for (const float time : {0.0f, 4.0f}) {
        auto key = std::make_unique<AnimKeyFrameScaleData>();
        key->_time = time;
        key->_scale = {1 + time, 1, 1};
        scale->_keys.push_back(std::move(key));
    }
    player.InitData(node.Get(), {Track({{0, 0}, {1, 10}, {2, 40}}, 9), Turn({{0, 0, 0}, {0, 90, 0}}), scale}, false);
    const Allocations allocations;
    for (int i = 0; i < 8; ++i) {
        player.Update(0.25f);
    }
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_NEAR(node->Transform().LocalScale().x, 3, 1e-4f);
}

}  // namespace
}  // namespace LightQz
