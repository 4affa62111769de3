// A frame of 121 floating texts of six digits, against a loop that writes the same vectors by hand.

#include <array>

#include "bench/Ratio.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "objects/overlays/floating/FloatStringResource.h"
#include "objects/tables/FloatStringCsv.h"
#include "tests/objects/overlays/OverlayFixture.h"

namespace LightQz {
namespace {

// Both sides of the comparison share these numbers. A frame has 121 * 6 = 726 quads, and a
// measured run has 100 frames.
constexpr int kTexts = 121, kDigits = 6, kFrames = 100;

/// In one second the text rises by 40, doubles its size and fades out.
std::vector<uint8_t> RisingClip() {
    auto clip = std::make_shared<AnimationClipData>();
    clip->_name = "rise";
    // Each call adds one linear pair of keys, at 0 and 1 second, for a single property. The scale
    // needs two calls because x and y are separate curves.
    const auto add = [&clip](const char* property, float from, float to) {
        AnimationCurveData& curve = *clip->_curves.emplace_back(std::make_unique<AnimationCurveData>());
        curve._propertyName = property;
        curve._keyFrame = {{0, from}, {1, to}};
    };
    add("m_LocalPosition.y", 0, 40);
    add("m_LocalScale.x", 1, 2);
    add("m_LocalScale.y", 1, 2);
    add("material._Color.a", 1, 0);
    FloatStringClipData file;
    file.SetAnimationClipsData({clip});
    RuvoStream stream(MemoryBuffer(), false);
    file.Save(stream, 1, 0);
    return stream.PopBuffer().Take();
}

struct PlainTexts {
    void Update(float now) {
        std::size_t quad = 0;
        for (int text = 0; text < kTexts; ++text) {
            // The starts stay at zero, so `time` equals `now`. At 0.5 the text has risen by 20,
            // its scale is 1.5 and its alpha is 0.5, the values that the curves of `RisingClip`
            // describe.
            const float time = now - starts[text], scale = 1 + time;
            const runtime::Vec3 point = viewProjection.Point(anchors[text] + runtime::Vec3{0, 40 * time, 0});
            const float width = sprite.fWidth * scale * unit.x, height = sprite.fHeight * scale * unit.y;
            for (int digit = 0; digit < kDigits; ++digit, ++quad) {
                // `kDigits / 2` is 3, so the six digits get offsets from -3 to 2 widths around the
                // projected anchor. The y coordinate changes its sign.
                placements[quad] = {point.x + width * (static_cast<float>(digit) - kDigits / 2),
                                    0.5f * height - point.y, width, height};
                uvs[quad] = sprite.UVs();
                colors[quad] = {1, 1, 1, 1 - time};
            }
        }
        // Nothing reads the arrays afterwards. This empty statement makes the compiler assume that
        // they are read, so it can't drop the loop's writes.
        asm volatile("" : : "r"(this) : "memory");
    }

    runtime::Mat4 viewProjection;
    runtime::Vec2 unit;
    AtlasInfo sprite;
    std::array<float, kTexts> starts{};
    std::array<runtime::Vec3, kTexts> anchors;
    std::array<runtime::Vec4, kTexts * kDigits> placements, uvs, colors;
};

using FloatingTexts = OverlayFixture;

TEST_F(FloatingTexts, OneFrame) {
    AddCompressedFile({.id = 34, .name = "clips", .type = "floatstring"}, RisingClip());
    auto& service = AddService<FloatStringEffectManager>();
    service.InitSingleton();
    Start();
    Load(34);
    // The row "hit" refers to the clip by the name "rise", which `RisingClip` has given it. The
    // texts below are requested as "hit", so the three places must agree.
    CsvWrapperManager::Inst->GetCsv<FloatStringCsv>(eAllCSV::eFloatString)
        ->Add(std::make_shared<FLOATSTRING_STRUCT>(FLOATSTRING_STRUCT{"hit", "rise"}));
    service.ProLoadResLoaded();

    PlainTexts plain;
    plain.viewProjection = MainCamera().Projection() * MainCamera().View();
    plain.unit = Image3DConst::UnitsPerPixel();
    UISpriteData digit;
    digit.SetRect(0, 0, 10, 10);
    plain.sprite.SetInfo(1, digit, 20, 20);
    // The service gets the same sprite as the hand-written loop, so both work with equal sizes and
    // UVs.
    service.SetUIAtlas({&plain.sprite, 1}, Swatches(), eCombineType::eCT_ImageTrans);
    for (int text = 0; text < kTexts; ++text) {
        plain.anchors[text] = {static_cast<float>(text), 20, 0};
        service.SetFlowEffect(std::vector(kDigits, 1), "hit", nullptr, eBoneName::eMax_Bone, plain.anchors[text]);
    }
    service.Update(0, 0);
    MainCamera().Render();
    // The test stops here if the pixel isn't red, so a service that draws nothing never gets a
    // time.
    ASSERT_EQ(Seen(60, 20), kRed);

    const auto frames = [](auto update) {
        return [update] {
            for (int frame = 0; frame < kFrames; ++frame) {
                // The cast avoids an integer division, which would give 0 in each frame. The times
                // run from 0 to 0.99, so a run ends before the clip does, and the next run starts
                // again at 0.
                update(static_cast<float>(frame) / kFrames);
            }
        };
    };
    EXPECT_TRUE(WithinRatio("100 frames of 121 texts", 3, frames([&](float now) { service.Update(now, 0); }),
                            frames([&](float now) { plain.Update(now); })));
}

}  // namespace
}  // namespace LightQz

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
