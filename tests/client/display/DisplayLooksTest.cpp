/*
 * Checks visual effects by rendering real frames and counting the pixels that differ between two
 * screenshots. `ShowHero` builds a still scene with one figure, and `Changed` takes a picture,
 * applies a change, runs some frames and takes another. Small predicates decide which pixel pairs
 * count. Anything else that moves or loads between the pictures would be counted too, so the tests
 * wait for loading and stop animations first.
 */
#include <functional>
#include <string>

#include "components/option/SceneNodeOption.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/graphics/Image.h"
#include "tests/support/ClientFixture.h"

namespace {

using namespace LightQz;

/// The sample's hero on its map, drawn with OpenGL and without the UI.
class DisplayLooksTest : public ClientFixture {
protected:
    DisplayObjectQz& ShowHero() {
        options.openGl = true;
        options.width = 640;
        options.height = 360;
        Bake();
        PlayToLoginScreen();
        // `Loaded` needs both the actor and the map's load progress, because either one arriving
        // later would alter the pictures.
        RunLua(R"(
            local E = luaBridge.EngineBridge.EngineBridgeManager
            E.GoToMap(1, 32, 0, 24)
            hero = require("Sample.Actor").New{display = 1, x = 32, z = 24, direction = 150}
            E.SetVIPObject(hero.handle)
            function Loaded() return hero.ready and E.GetLoadProgress(true) >= 1 end
        )");
        // With the UI camera off, no interface pixels get into the comparison.
        UICamera::mainCamera()->SetEnabled(false);
        RunUntilLua("Loaded()");
        RunLua("luaBridge.EngineBridge.EngineBridgeManager.SetCameraLookAtDistance(5)");
        DisplayObjectQz& hero = *ObjectSingleton::Inst->GetDisplayObject(Eval<uint32_t>("hero.handle"));
        RunUntil([&hero] { return hero.IsShowing(); });
        // The animation is stopped only after the hero is showing. The ten frames then let the
        // scene settle before the first screenshot.
        hero.SetAnimationRate(0);
        RunFrames(10);
        return hero;
    }

    /// Runs the change and a few frames, and counts the pixels that have become clearly different in the given way.
    int Changed(const std::function<void()>& change, bool (*differs)(const uint8_t* before, const uint8_t* after),
                int frames = 2) {
        const runtime::Image before = Client::Screenshot();
        change();
        RunFrames(frames);
        const runtime::Image after = Client::Screenshot();
        int count = 0;
        // A pixel takes four bytes, so a 640 by 360 picture gives 230400 comparisons. The size of
        // `after` bounds the loop, so both screenshots must have the same size.
        for (std::size_t i = 0; i < after.pixels.size(); i += 4) {
            count += differs(&before.pixels[i], &after.pixels[i]);
        }
        return count;
    }
    // Looks at the green channel alone, with a margin of 15 against noise: a drop from 100 to 84
    // counts, a drop to 85 does not.
    static bool Darker(const uint8_t* before, const uint8_t* after) { return after[1] + 15 < before[1]; }
    static bool Brighter(const uint8_t* before, const uint8_t* after) { return Darker(after, before); }
    // Ignores the earlier picture and counts each magenta pixel in the later one. That is why
    // switching the outline off can be expected to give exactly 0.
    static bool Magenta(const uint8_t* /*before*/, const uint8_t* after) {
        return after[0] > 200 && after[1] < 60 && after[2] > 200;
    }
};

TEST_F(DisplayLooksTest, ShadowsOutlinesFlashesAndXRaysChangeTheImage) {
    DisplayObjectQz& hero = ShowHero();
    const auto setQuality = [](eEngineQuality quality) { ZUroz::Global::m_Engine->SetGameQuality(quality); };
    setQuality(eEngineQuality::eHighQuality);
    // The shadow is removed first, so that the picture before the change has none and the
    // difference is the shadow itself.
    hero.DisableShadow();
    RunFrames(2);
    EXPECT_GT(Changed([&] { hero.SetCastShadow(true); }, Darker), 300) << "the projected shadow";

    // Here the shadow is measured the other way round: it is already cast when the quality drops,
    // and disabling it must make the ground brighter.
    setQuality(eEngineQuality::eLowQuality);
    RunFrames(10);
    EXPECT_GT(Changed([&] { hero.DisableShadow(); }, Brighter), 300) << "the ground shadow";

    const runtime::Color magenta{1, 0, 1, 1};
    EXPECT_GT(Changed([&] { hero.SetCastOutline(true, magenta, magenta, 3); }, Magenta), 100);
    EXPECT_EQ(Changed([&] { hero.SetCastOutline(false, magenta, magenta, 0); }, Magenta), 0);

    // A copy of the hero stands in front of it, and is large enough to hide it.
    RunLua("wall = require('Sample.Actor').New{display = 1, x = 32, z = 23}");
    DisplayObjectQz& wall = *ObjectSingleton::Inst->GetDisplayObject(Eval<uint32_t>("wall.handle"));
    wall.SetSizeXYZ(8, 2, 1);
    wall.SetColor(0);
    wall.SetHeightOffset(-1);
    RunUntil([&wall] { return wall.IsShowing(); });
    wall.SetAnimationRate(0);
    wall._GetInnerObject()->m_voz->SetSceneModelRenderOrder();
    const std::string twin = "lightqz/specific/talo/player_flow_light_phone_x_ray";
    // The table row and the registered shader must share the key 69999, so that an id found in the
    // table leads to a shader in `m_mats`. Both are in place before the x-ray view is switched on.
    CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex)
        ->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{twin, 69999, 0, ""}));
    ShaderManager::Inst->m_mats[69999] = runtime::Shader::Register(twin);
    RunFrames(2);
    EXPECT_GT(Changed([&] { hero.SetXRayView(true); }, Brighter), 300) << "the x-ray view";
    // Clears the x-ray view and the wall away, as the flash can be measured only on a visible
    // hero.
    hero.SetXRayView(false);
    wall.SetShow(false);

    hero.ChangeEquipment("guard", eBoneName::ePart_body, false);
    // The new equipment loads over several frames. Without this wait its appearance could fall
    // between the two screenshots and be counted as the flash.
    RunUntil([&hero] { return hero.GetLoadedEquipRes().size() == 1 && hero.GetLoadedEquipRes()[0].first->IsLoaded(); });
    RunFrames(5);
    EXPECT_GT(Changed([&] { hero.SetEquipmentFlash(eBoneName::ePart_body); }, Brighter), 300);
}

TEST_F(DisplayLooksTest, AFigureWithoutAlphaLeavesTheImageAsIfItWereHidden) {
    DisplayObjectQz& hero = ShowHero();
    hero.DisableShadow();
    RunFrames(2);
    const auto differs = [](const uint8_t* before, const uint8_t* after) {
        return Darker(before, after) || Brighter(before, after);
    };
    // Kept in a variable so that this change surely runs first. The hero is already transparent
    // when he is hidden below, so the second count is only what fading had left on the screen, and
    // it must be the smaller one.
    const int faded = Changed([&] { hero.ForceSetAlpha(0); }, differs);
    EXPECT_GT(faded, Changed([&] { hero.SetShow(false); }, differs));  // The grass and the attachments differ too.
}

}  // namespace
