#include <gtest/gtest.h>

#include <limits>

#include "data/anim/AnimationData.h"
#include "data/anim/AnimationDataParseUtil.h"
#include "data/anim/AnimationDataPools.h"
#include "data/anim/AnimationDataUtil.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "tests/support/Bytes.h"

namespace LightQz {
namespace {

using runtime::WrapMode;

/// A curve that moves the node "hand" from x = 1 to x = 3 in two seconds.
Bytes StoredCurve(int mainType = 1, int propertyType = 0) {
    Bytes bytes;
    bytes.Text("hand").Text("nativeengine.transform").Int(mainType).Text("m_LocalPosition.x").Int(propertyType);
    bytes.Int(8, 4);  // wrap modes after and before
    bytes.Int(2);
    bytes.Float(0, 1, 0.5, 0.25, 0.1, 0.2).Int(3);  // the weighted mode comes last
    bytes.Float(2, 3, 0, 0, 0, 0).Int(0);
    bytes.Byte(1).Int(1).Float(1, 9, 0, 0, 0, 0).Int(0);  // an inserted key
    return bytes;
}

Bytes StoredClip(int version, int wrapMode, const Bytes& curve = StoredCurve()) {
    Bytes bytes;
    bytes.Int(version).Text("a note").Text("wave").Float(30).Byte(1).Int(wrapMode).Int(1);
    return bytes.Add(curve);
}

TEST(AnimationData, ClipsComeFromTheirBytes) {
    const Bytes bytes = StoredClip(2, 4, StoredCurve(7, 2)).Byte(1);
    RuvoStream stream = bytes.Stream();
    AnimationClipData data;
    data.Read(stream, 1, 0);
    EXPECT_EQ(stream.GetRest(), 0u);
    ASSERT_EQ(data._curves.size(), 1u);
    EXPECT_EQ(data._curves[0]->_mainType, eAnimMainType::eNone);
    EXPECT_EQ(data._curves[0]->_insertKeys.size(), 1u);

    const runtime::Ref<runtime::AnimationClip> clip = AnimationDataParseUtil::TransToAnimationClip(&data);
    EXPECT_EQ(clip->Name(), "wave");
    EXPECT_EQ(clip->frameRate, 30);
    EXPECT_EQ(clip->wrapMode, WrapMode::Loop);  // takes precedence over the stored wrap mode
    ASSERT_EQ(clip->Bindings().size(), 1u);
    const auto& binding = clip->Bindings()[0];
    EXPECT_EQ(binding.path, "hand");
    EXPECT_EQ(binding.type, &runtime::TypeOf<runtime::Transform>());
    EXPECT_EQ(binding.property, "m_LocalPosition.x");
    EXPECT_EQ(binding.curve.after, WrapMode::ClampForever);
    EXPECT_EQ(binding.curve.before, WrapMode::PingPong);
    const std::vector<runtime::CurveKey> keys{{0, 1, 0.5f, 0.25f, 0.1f, 0.2f, 3}, {2, 3, 0, 0, 0, 0, 0}};
    EXPECT_EQ(binding.curve.Keys(), keys);

    RuvoStream written(MemoryBuffer(), false);
    data.Save(written, 1, 0);
    Bytes expected;  // without the remark and without unknown kinds
    expected.Int(2).Text("").Text("wave").Float(30).Byte(1).Int(4, 1).Add(StoredCurve(0, 0)).Byte(1);
    EXPECT_EQ(std::vector<uint8_t>(written.GetByteBuffer().begin(), written.GetByteBuffer().end()), expected.all);
}

TEST(AnimationData, OldClipsDoNotTellWhetherTheyLoop) {
    const Bytes bytes = StoredClip(2, 4).Byte(1).Add(StoredClip(1, 4));
    RuvoStream stream = bytes.Stream();
    EXPECT_EQ(AnimationDataParseUtil::LoadAnimationToClipByStream(stream, 1)->wrapMode, WrapMode::Loop);
    EXPECT_EQ(AnimationDataParseUtil::LoadAnimationToClipByStream(stream, 1)->wrapMode, WrapMode::PingPong);
    EXPECT_EQ(stream.GetRest(), 0u);
}

TEST(AnimationData, TheLastCurveOfAPropertyHolds) {
    AnimationClipData data;
    const auto add = [&](const char* path, std::vector<runtime::CurveKey> keys) {
        auto& curve = data._curves.emplace_back(std::make_unique<AnimationCurveData>());
        curve->_path = path;
        curve->_mainName = "NativeEngine.Transform";
        curve->_propertyName = "m_LocalScale.x";
        curve->_keyFrame = std::move(keys);
    };
    add("b", {{0, 1}, {9, 1}});
    add("a", {{0, 2}, {4, 2}});
    add("c", {});
    add("b", {{0, 3}, {1, 3}});
    add("d", {{0, 4}});
    data._curves.back()->_mainName = "Some.Type.Of.A.Later.Engine";
    const runtime::Log::Capture log;
    const runtime::Ref<runtime::AnimationClip> clip = AnimationDataParseUtil::TransToAnimationClip(&data);
    EXPECT_TRUE(log.Contains("an unknown type: Some.Type.Of.A.Later.Engine"));
    ASSERT_EQ(clip->Bindings().size(), 2u);
    EXPECT_EQ(clip->Bindings()[0].path, "a");
    EXPECT_EQ(clip->Bindings()[1].curve.At(0), 3);
    EXPECT_EQ(clip->Length(), 4);
}

TEST(AnimationData, ComponentsTakeTheFirstClipOfEachState) {
    Bytes bytes;
    bytes.Int(1).Text("").Text("player").Text("wave").Byte(1).Int(2).Byte(1).Int(2).Int(2);
    for (const int clips : {2, 0}) {
        bytes.Text("state").Byte(1).Int(3).Float(1, 0.25, 2, 0, 0.5).Int(1, 8, clips);
        for (int i = 0; i < clips; ++i) {
            bytes.Add(StoredClip(2, 0)).Byte(0);
        }
    }
    RuvoStream stream = bytes.Stream();
    AnimationData data;
    data.Read(stream, 0, 0);
    EXPECT_EQ(stream.GetRest(), 0u);
    RuvoStream written(MemoryBuffer(), false);
    data.Save(written, 1, 0);
    EXPECT_EQ(written.Length(), bytes.all.size() - 2 * std::string("a note").size());

    const auto state = AnimationDataParseUtil::TransToAnimationState(data._states[0].get());
    EXPECT_EQ(state->layer, 3);
    EXPECT_EQ(state->blendMode, AnimationBlendMode::Additive);
    EXPECT_EQ(state->NormalizedTime(), 0.25f);
    EXPECT_EQ(state->speed, 2);
    EXPECT_EQ(state->weight, 0.5f);
    EXPECT_EQ(state->wrapMode, WrapMode::ClampForever);

    runtime::Node* node = runtime::Node::Create("node");
    auto* player = node->Add<runtime::ClipPlayer>();
    AnimationDataParseUtil::TransToAnimation(*player, data);
    EXPECT_EQ(player->Name(), "player");
    EXPECT_EQ(player->wrapMode, WrapMode::Loop);
    EXPECT_EQ(player->Clips().size(), 1U);
    EXPECT_TRUE(player->animatePhysics);
    EXPECT_EQ(player->cullingType, AnimationCullingType::BasedOnClipBounds);
    EXPECT_TRUE(player->clip && player->clip->legacy);
    EXPECT_TRUE(player->clip && player->clip->Name() == "wave");
    runtime::Destroy(node);
}

TEST(AnimationData, DamagedClipsAreRefused) {
    const auto load = [](const Bytes& bytes) {
        RuvoStream stream = bytes.Stream();
        AnimationDataParseUtil::LoadAnimationToClipByStream(stream, 1);
    };
    Bytes head;
    head.Int(2).Text("").Text("").Float(30).Byte(1).Int(0);
    for (const int count : {-1, 1, 0x7FFFFFFF}) {
        EXPECT_THROW(load(Bytes(head).Int(count)), OutOfRanceError) << count;
    }
    Bytes curve;
    curve.Text("").Text("NoSuchComponent").Int(0).Text("x").Int(0, 0, 0);
    EXPECT_THROW(load(Bytes(head).Int(1).Add(curve).Int(0x10000000).Byte(0).Int(0)), OutOfRanceError);
}

TEST(AnimationData, SingleSegments) {
    const runtime::CurveKey a{1, 0, 0, 0}, b{3, 1, 0, 0};
    EXPECT_EQ(AnimationDataUtil::EvaluateByPrecent(a, b, 0), 0);
    EXPECT_EQ(AnimationDataUtil::EvaluateByTime(a, b, 2), 0.5f);
    EXPECT_EQ(AnimationDataUtil::EvaluateByTime(a, b, 3), 1);
    runtime::CurveKey steep = a;
    steep.outTangent = 1;  // per second, and the keys are two seconds apart
    EXPECT_EQ(AnimationDataUtil::EvaluateByPrecent(steep, b, 0.5f), 0.75f);
    for (const float tangent : {std::numeric_limits<float>::infinity(), std::numeric_limits<float>::lowest()}) {
        steep.outTangent = tangent;
        EXPECT_EQ(AnimationDataUtil::EvaluateByPrecent(steep, b, 0.9f), 0);
    }
    EXPECT_EQ(AnimationDataUtil::BeziorEvalute(0, 1, 0, 0.5f), 0.5f);
}

TEST(AnimationData, PoolsKeepSoManyRecords) {
    for (std::size_t i = 0; i <= AnimationDataPools::CURVE_MAX_NUM; ++i) {
        auto curve = std::make_unique<AnimationCurveData>();
        curve->_path = std::to_string(i);
        AnimationDataPools::PushCurveData(std::move(curve));
    }
    EXPECT_EQ(AnimationDataPools::GetCurveData()->_path, "511");
    for (std::size_t i = 1; i < AnimationDataPools::CURVE_MAX_NUM; ++i) {
        AnimationDataPools::GetCurveData();
    }
    EXPECT_EQ(AnimationDataPools::GetCurveData()->_path, "");
}

}  // namespace
}  // namespace LightQz
