#include <gtest/gtest.h>

#include <algorithm>

#include "data/anim/EffectCombineDataBeta.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "tests/support/Allocations.h"
#include "tests/support/Bytes.h"
#include "tests/support/GlFixture.h"

namespace LightQz {
namespace {

using runtime::Vec4;

/// An effect with two merged objects: three children with one texture layer, and one child with two layers.
class MergedEffect : public testing::Test {
protected:
    static Bytes Head(bool animated) {
        Bytes bytes;
        bytes.Int(2).Text("a").Int(3, 4).Text("b").Int(1, 6).Byte(animated);
        return bytes;
    }
    static Bytes NoTextures() { return Bytes().Int(0); }
    static Bytes NoChildren() { return Bytes().Text("Tranform").Int(0); }
    /// A matrix with this first element.
    static Bytes Matrix(float number) {
        return Bytes().Float(number, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15);
    }
    /// A curve with a constant value for these children.
    static Bytes Curve(int property, float value, std::initializer_list<MergedChild> targets) {
        Bytes bytes;
        bytes.Int(property, 77, 78, 1).Float(0, value, 0, 0).Int(targets.size());
        for (const auto& [object, child] : targets) {
            bytes.Int(object, child);
        }
        return bytes;
    }
    static Bytes Controller(int wrapMode, const std::vector<Bytes>& curves, const Bytes& transforms = Bytes().Byte(0)) {
        Bytes bytes;
        bytes.Int(1, wrapMode, curves.size());
        for (const Bytes& curve : curves) {
            bytes.Add(curve);
        }
        return bytes.Add(transforms);
    }
    /// Matrices for the first child, each with its frame number as the first element.
    static Bytes Frames(int count) {
        Bytes bytes;
        bytes.Byte(1).Int(1, count);
        for (int i = 0; i < count; ++i) {
            bytes.Add(Matrix(static_cast<float>(i)));
        }
        return bytes.Int(1, 0, 0);
    }

    bool Load(const Bytes& bytes) {
        RuvoStream stream = bytes.Stream();
        effect.Read(stream, 0);
        rest = stream.GetRest();
        return effect.InitCombineMat(materials);
    }
    bool LoadAnimated(const Bytes& controller) {
        return Load(Head(true).Add(controller).Add(NoChildren()).Add(NoTextures()));
    }

    template <class T>
    std::vector<T> Get(int object, std::string_view name) const {
        const auto* values = materials[object]->Values().Find<std::vector<T>>(runtime::Shader::Id(name));
        return values != nullptr ? *values : std::vector<T>();
    }
    Vec4 First(std::string_view name) const { return Get<Vec4>(0, name).at(0); }

    EffectCombineDataBeta effect;
    std::vector<runtime::Ref<runtime::Material>> materials{runtime::Make<runtime::Material>(),
                                                           runtime::Make<runtime::Material>()};
    uint32_t rest = 0;
    runtime::Log::Capture log;
};

TEST_F(MergedEffect, WhatIsNotStoredIsZero) {
    ASSERT_TRUE(Load(Head(false).Add(NoChildren()).Add(NoTextures())));
    EXPECT_EQ(rest, 0u);
    EXPECT_EQ(effect.combineObjectNum, 2);
    for (const auto name :
         {"_TintColorArr", "_UVFrame1", "_TransRow0", "_TransRow1", "_TransRow2", "_UVTransform1", "_TexSampleMode"}) {
        EXPECT_EQ(Get<Vec4>(0, name), std::vector<Vec4>(3)) << name;
    }
    EXPECT_EQ(Get<float>(0, "_MMultiplierArr"), std::vector<float>(3));
    for (const auto name : {"_ScrollArr", "_UVFrame2", "_UVTransform2"}) {
        EXPECT_TRUE(Get<Vec4>(0, name).empty()) << name;
        EXPECT_EQ(Get<Vec4>(1, name), std::vector<Vec4>(1)) << name;
    }
    EXPECT_EQ(materials[0]->Queue(), 6000);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(MergedEffect, ChildrenAndTexturesComeFromTheirBytes) {
    Bytes bytes = Head(false).Text("Tranform").Int(3);
    bytes.Int(0, 2).Add(Matrix(0)).Float(1, 2, 3, 4, 0.1, 0.2, 0.3, 0.4, 3, 0.5).Int(3100);
    bytes.Int(0, 1).Add(Matrix(0)).Float(0, 0, 0, 0, 0, 0, 0, 0, 1, 1).Int(3050);
    bytes.Int(1, 0).Add(Matrix(0)).Float(0, 0, 0, 0, 0, 0, 0, 0, 1, 1).Int(2500);
    bytes.Float(5, 6, 7, 8, 9, 10, 11, 12);  // scroll and second frame
    bytes.Int(2);
    bytes.Int(0, 1).Float(1, 1, 0, 0.5).Int(1);
    bytes.Int(1, 1).Float(2, 2, 0, 0).Int(0).Float(3, 3, 0, 0).Int(1);
    ASSERT_TRUE(Load(bytes));
    EXPECT_EQ(rest, 0u);
    EXPECT_EQ(Get<Vec4>(0, "_TransRow0")[2], (Vec4{0, 1, 2, 3}));
    EXPECT_EQ(Get<Vec4>(0, "_TransRow2")[2], (Vec4{8, 9, 10, 11}));
    EXPECT_EQ(Get<Vec4>(0, "_UVFrame1")[2], (Vec4{1, 2, 3, 4}));
    EXPECT_EQ(Get<Vec4>(0, "_TintColorArr")[2], (Vec4{0.1f, 0.2f, 0.3f, 0.4f}));
    EXPECT_EQ(Get<float>(0, "_MMultiplierArr"), (std::vector<float>{0, 1, 1.5f}));
    EXPECT_EQ(Get<Vec4>(1, "_ScrollArr")[0], (Vec4{5, 6, 7, 8}));
    EXPECT_EQ(Get<Vec4>(1, "_UVFrame2")[0], (Vec4{9, 10, 11, 12}));
    EXPECT_EQ(Get<Vec4>(0, "_UVTransform1"), (std::vector<Vec4>{{1, 1, 0, 0.5f}, {}, {}}));
    EXPECT_EQ(Get<Vec4>(0, "_TexSampleMode"), (std::vector<Vec4>{{0, 1, 0, 0}, {}, {}}));
    EXPECT_EQ(Get<Vec4>(1, "_UVTransform2")[0], (Vec4{3, 3, 0, 0}));
    EXPECT_EQ(Get<Vec4>(1, "_TexSampleMode")[0], (Vec4{1, 0, 0, 1}));
    EXPECT_EQ(materials[0]->Queue(), 3050);
    EXPECT_EQ(materials[1]->Queue(), 3000);
}

TEST_F(MergedEffect, CurvesDriveTheirTargets) {
    const MergedChild first{0, 0}, second{0, 1}, other{1, 0};
    ASSERT_TRUE(LoadAnimated(Controller(
        8, {Curve(3, 9, {first}), Curve(0, 9, {first}), Curve(0, 9, {first}),  // scale curves, which are not played
            Curve(11, 9, {first}),                                             // a property that is not drawn
            Curve(6, 1, {first}), Curve(0, 2, {first}), Curve(0, 3, {first}), Curve(0, 4, {second, other}),
            Curve(12, 5, {other}), Curve(0, 6, {other}), Curve(0, 7, {other}), Curve(0, 8, {other}),
            Curve(9, 0.5, {first}), Curve(10, 2, {first, second}), Curve(9, 3, {second})})));
    EXPECT_EQ(rest, 0u);
    EXPECT_EQ(Get<Vec4>(0, "_TintColorArr"), (std::vector<Vec4>{{}, {1, 2, 3, 4}, {}}));  // the last curve's targets
    EXPECT_EQ(Get<Vec4>(1, "_TintColorArr")[0], (Vec4{1, 2, 3, 4}));
    EXPECT_EQ(Get<Vec4>(1, "_ScrollArr")[0], (Vec4{5, 6, 7, 8}));
    EXPECT_EQ(Get<float>(0, "_MMultiplierArr"), (std::vector<float>{1, 6, 0}));
}

TEST_F(MergedEffect, GroupsWithGapsArePassed) {
    const MergedChild first{0, 0};
    ASSERT_TRUE(LoadAnimated(
        Controller(0, {Curve(6, 1, {first}), Curve(6, 2, {}), Curve(6, 3, {first}), Curve(6, 4, {first}),
                       Curve(10, 2, {first}), Curve(9, 2, {first}), Curve(7, 1, {first}), Curve(7, 1, {first})})));
    EXPECT_EQ(First("_TintColorArr"), Vec4());
    EXPECT_EQ(First("_UVFrame1"), Vec4());
    EXPECT_EQ(Get<float>(0, "_MMultiplierArr")[0], 4);
    EXPECT_TRUE(log.Contains("找不到动画的目标合并物体！数据错误"));
}

TEST_F(MergedEffect, AnEmptySlotAtTheStartOfAGroupSkipsOnlyItself) {
    const MergedChild first{0, 0};
    ASSERT_TRUE(LoadAnimated(Controller(0, {Curve(6, 1, {}), Curve(10, 2, {first}), Curve(9, 3, {first})})));
    EXPECT_EQ(Get<float>(0, "_MMultiplierArr")[0], 6);
}

TEST_F(MergedEffect, ABlockMayHaveMoreChildrenThanBytes) {
    ASSERT_TRUE(Load(Bytes().Int(1).Text("").Int(100, 4).Byte(0).Add(NoChildren()).Add(NoTextures())));
    EXPECT_EQ(Get<Vec4>(0, "_TintColorArr").size(), 100u);
}

TEST_F(MergedEffect, BakedMovementsGoByFrames) {
    const struct {
        int wrapMode, frames;
        std::vector<std::pair<float, float>> shown;  // time, frame
    } cases[] = {
        {2, 45, {{0.999f, 29}, {1, 31}, {2, 17}, {-1, 0}}},
        {0, 40, {{0.5f, 15}, {2, 15}, {0.1f, 3}}},  // keeps the previous matrix after the end
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(LoadAnimated(Controller(c.wrapMode, {}, Frames(c.frames))));
        EXPECT_EQ(rest, 0u);
        for (const auto& [time, frame] : c.shown) {
            effect.UpdateCombinedObject(time, materials);
            EXPECT_EQ(First("_TransRow0"), (Vec4{frame, 1, 2, 3})) << time;
        }
    }
}

TEST_F(MergedEffect, CopiesThatPlayAtTheSameTimeDoNotMoveEachOther) {
    Bytes frames;
    frames.Byte(1).Int(2, 10);  // the first child stops moving long before the second one
    for (int i = 0; i < 10; ++i) {
        frames.Add(Matrix(static_cast<float>(i)));
    }
    frames.Int(1, 0, 0).Int(31);
    for (int i = 0; i < 31; ++i) {
        frames.Add(Matrix(static_cast<float>(100 + i)));
    }
    frames.Int(1, 0, 1);
    ASSERT_TRUE(LoadAnimated(Controller(0, {}, frames)));
    effect.UpdateCombinedObject(0.5f, materials);

    const std::vector<runtime::Ref<runtime::Material>> second{runtime::Make<runtime::Material>(),
                                                              runtime::Make<runtime::Material>()};
    ASSERT_TRUE(effect.InitCombineMat(second));
    effect.UpdateCombinedObject(0.6f, materials);
    EXPECT_EQ(Get<Vec4>(0, "_TransRow0")[0].x, 9);
    EXPECT_EQ(Get<Vec4>(0, "_TransRow0")[1].x, 118);
}

TEST_F(MergedEffect, PlayingAllocatesNothing) {
    Bytes curve;
    curve.Int(10, 0, 0, 2).Float(0, 0, 0, 1, 4, 4, 1, 0).Int(1, 0, 0);
    ASSERT_TRUE(LoadAnimated(Controller(8, {curve, Curve(9, 1, {{0, 0}})}, Frames(60))));
    const Allocations allocations;
    for (const float time : {0.5f, 1.0f, 1.5f}) {
        effect.UpdateCombinedObject(time, materials);
    }
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_NEAR(Get<float>(0, "_MMultiplierArr")[0], 1.5f, 1e-5f);
}

TEST_F(MergedEffect, EndedAndMissingOnesAreRefused) {
    const Bytes bytes = Head(false).Add(NoChildren()).Add(NoTextures());
    ASSERT_TRUE(Load(bytes));
    materials[1] = nullptr;
    EXPECT_FALSE(effect.InitCombineMat(materials));
    effect.Destory();
    EXPECT_FALSE(effect.InitCombineMat(materials));
    EXPECT_TRUE(log.Contains("资源是否已被销毁:True,"));
    effect.UpdateCombinedObject(1, materials);
}

TEST_F(MergedEffect, DamagedDataIsLoggedAndNotPlayed) {
    const Bytes child = Matrix(0).Float(0, 0, 0, 0, 0, 0, 0, 0, 1, 1).Int(3000);
    const struct {
        const char* what;
        Bytes bytes;
        int objects = 2;
    } cases[] = {
        {"object outside", Head(false).Text("Tranform").Int(1).Int(2, 0).Add(child).Int(0)},
        {"child outside", Head(false).Text("Tranform").Int(1).Int(0, 3).Add(child).Int(0)},
        {"texture outside", Head(false).Add(NoChildren()).Int(1, 1, 2).Float(0, 0, 0, 0).Int(0).Add(child).Add(child)},
        {"target outside", Head(true).Add(Controller(0, {Curve(9, 1, {{-1, 0}})})).Add(NoChildren()).Int(0)},
        {"too many curves", Head(true).Int(1, 0, 0x7FFFFFFF)},
        {"too many frames", Head(true).Int(1, 0, 0).Byte(1).Int(1, 0x7FFFFFFF, 0)},
        {"too many objects", Bytes().Int(0x7FFFFFFF), 0},
        {"too many children", Bytes().Int(1).Text("").Int(0x7FFFFFFF, 0).Byte(0).Add(NoChildren()), 0},
    };
    for (const auto& c : cases) {
        log.Clear();
        EXPECT_FALSE(Load(c.bytes)) << c.what;
        EXPECT_EQ(effect.combineObjectNum, c.objects) << c.what;
        EXPECT_TRUE(log.Contains("The data of a merged effect is damaged")) << c.what;
    }
}

/// Draws a merged effect, and the same parts one by one.
class MergedEffectPicture : public runtime::GlFixture {
protected:
    struct Part {
        runtime::Mat4 world;
        Vec4 tint, frame1, frame2, scroll;
    };

    MergedEffectPicture() { runtime::Time::Freeze(); }
    ~MergedEffectPicture() override { runtime::Time::Thaw(); }

    /// Two squares. The third uv set holds the index of the part.
    static runtime::Mesh* MergedSquares() {
        std::vector<runtime::Vec3> positions = Square()->Positions();
        positions.insert(positions.end(), positions.begin(), positions.begin() + 4);
        const std::vector<runtime::Vec2> uvs{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}, {0, 1}};
        auto* mesh = runtime::Make<runtime::Mesh>();
        mesh->SetPositions(positions);
        mesh->SetUvs(0, uvs);
        mesh->SetUvs(1, uvs);
        mesh->SetUvs(2, std::vector<runtime::Vec2>{{}, {}, {}, {}, {1, 1}, {1, 1}, {1, 1}, {1, 1}});
        mesh->SetTriangles({0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7});
        return mesh;
    }
    static runtime::Material* Clipped(std::string_view shader) {
        auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find(shader));
        material->Values().SetVector(runtime::Shader::Id("_ClipRange0"), {-0.8f, 0.5f, 0.8f, -0.6f});
        return material;
    }
    static runtime::Image Picture() { return runtime::GraphicsDevice::Current().Read(nullptr, 0, 0, kSize, kSize); }
};

/// The images of the parts lie side by side in an atlas. With two layers, the second part repeats its image. The stored
/// multiplier is the _MMultiplier of the material, and 2 for a material that has none.
TEST_F(MergedEffectPicture, EqualsThatOfItsParts) {
    using runtime::Shader;
    const auto at = [](float x, float y) { return Trs({x, y, 0}, runtime::kNoRotation, {0.4f, 0.7f, 1}); };
    const Part parts[] = {
        {at(-0.5f, 0), {0.5f, 0.3f, 0.1f, 0.5f}, {1, 1, 0, 0}, {1, 1, 0.3f, 0}, {0.1f, 0, 0, 0.2f}},
        {at(0.5f, 0.1f), {0.2f, 0.5f, 0.4f, 0.4f}, {2, 1, 0.3f, 0.1f}, {1, 2, 0, 0.1f}, {0.3f, 0.6f, 0.7f, 0}}};
    runtime::Time::Advance(0.7);
    runtime::FrameLoop::Frame();
    for (const auto& [single, merged, materialId, layers] :
         {std::tuple{"lightqz/particle/particle_add_color", "Hidden/merge/particle/particle_add_color", 4, 1},
          {"lightqz/particle/particle_uv_alpha", "Hidden/merge/particle/particle_uv_alpha", 7, 2}}) {
        SCOPED_TRACE(merged);
        auto* atlas = runtime::Make<runtime::Texture2D>(8, 4);
        atlas->SetSmooth(layers == 1);  // A filter would make a difference at the seams of a repeated image.
        runtime::Texture2D* images[2];
        for (int i = 0; i < 2; ++i) {
            images[i] = runtime::Make<runtime::Texture2D>(4, 4);
            images[i]->SetSmooth(atlas->Smooth());
            images[i]->SetRepeat(i == 1 && layers == 2);
            for (int p = 0; p < 16; ++p) {
                const runtime::Color color{0.3f + 0.04f * p, i == 0 ? 1.0f : 0.2f, 1 - 0.05f * (p * 7 % 16), 1};
                images[i]->SetPixel(p % 4, p / 4, color);
                atlas->SetPixel(4 * i + p % 4, p / 4, color);
            }
        }

        Clear();
        Bytes children, areas;
        for (int i = 0; i < 2; ++i) {
            const Part& part = parts[i];
            runtime::Material* material = Clipped(single);
            runtime::PropertyBlock& values = material->Values();
            values.SetTexture(Shader::Id("_MainTex"), images[i]);
            values.SetTexture(Shader::Id("_Texture2"), images[1 - i]);
            if (layers == 2) {
                values.SetFloat(Shader::Id("_MMultiplier"), 1.5f);
            }
            for (const auto& [name, value] : {std::pair{layers == 2 ? "_Color" : "_TintColor", part.tint},
                                              {"_MainTex_ST", part.frame1},
                                              {"_Texture2_ST", part.frame2},
                                              {"_Scroll_X_Y_2X_2Y", part.scroll}}) {
                values.SetVector(Shader::Id(name), value);
            }
            DrawIntoPresent(material, Square(), part.world);

            const auto add = [&children](const Vec4& v) { children.Float(v.x, v.y, v.z, v.w); };
            children.Int(0, i);
            for (const float number : part.world.m) {
                children.Float(number);
            }
            add(part.frame1);
            add(part.tint);
            children.Float(layers == 2 ? 1.5f : 2, 1).Int(3000);
            areas.Float(0.5, 1, 0.5 * i, 0).Int(images[i]->Repeat() ? 0 : 1);
            if (layers == 2) {
                add(part.scroll);
                add(part.frame2);
                areas.Float(0.5, 1, 0.5 - 0.5 * i, 0).Int(images[1 - i]->Repeat() ? 0 : 1);
            }
        }
        const runtime::Image wanted = Picture();

        Bytes stored;
        stored.Int(1).Text("").Int(2, materialId).Byte(0).Text("Tranform").Int(2).Add(children);
        RuvoStream stream = stored.Int(1, 0, 2).Add(areas).Stream();
        EffectCombineDataBeta effect;
        effect.Read(stream, 0);
        const runtime::Ref<runtime::Material> material = Clipped(merged);
        material->SetMainTexture(atlas);
        material->Values().SetTexture(Shader::Id("_Texture2"), atlas);
        ASSERT_TRUE(effect.InitCombineMat({&material, 1}));
        Clear();
        Draw(material.Get(), MergedSquares());
        EXPECT_GT(Seen(8, 16).r, 0.1f);
        EXPECT_GT(Seen(24, 16).b, 0.1f);
        EXPECT_TRUE(
            std::ranges::equal(wanted.pixels, Picture().pixels, [](int a, int b) { return std::abs(a - b) < 4; }));
    }
}

}  // namespace
}  // namespace LightQz
