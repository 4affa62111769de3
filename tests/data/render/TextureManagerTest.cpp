/*
 * Follows textures through TextureManager from registration to release. Resource textures are
 * known by number, camera targets by name, and temporary ones are borrowed and given back. The
 * tests hold references that turn false when a texture is destroyed, which shows whether a removal
 * ended it or merely forgot it. The develop setting changes that outcome for resource textures but
 * not for camera targets, so each test sets it where it matters.
 */
#include "data/render/TextureManager.h"

#include <memory>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using runtime::Make;
using runtime::Ref;
using runtime::RenderTexture;
using runtime::Texture;
using runtime::Texture2D;

class TextureManagerTest : public SceneFixture {
protected:
    TextureManagerTest() { GlobalConfig::SetUseDevelop(false); }
    ~TextureManagerTest() override { GlobalConfig::SetUseDevelop(develop_); }

    // Registers a new texture under the number and expects the manager to return the very object
    // it was given.
    Ref<Texture> Add(int32_t id, const char* name = "") {
        Texture2D* texture = Make<Texture2D>();
        texture->SetName(name);
        EXPECT_EQ(textures.CreateEngineTexture(texture, id, "unused"), texture);
        return texture;
    }

    TextureManager textures;

private:
    // Member initializers run before the constructor body, so this saves the old setting before
    // the constructor turns it off. The destructor can then restore it.
    bool develop_ = GlobalConfig::UseDevelop();
};

TEST_F(TextureManagerTest, TexturesOfResourcesEndWithTheirId) {
    // Declarators are initialized from left to right, so `second` takes over number 7 from
    // `first`. The number 0 is not tracked, and removing it later changes nothing.
    const Ref<Texture> first = Add(7), second = Add(7), unnumbered = Add(0);
    textures.RemoveInnerTexture(7);
    EXPECT_TRUE(first);  // replaced, not destroyed
    EXPECT_FALSE(second);
    textures.RemoveInnerTexture(7);
    textures.RemoveInnerTexture(0);
    EXPECT_TRUE(unnumbered);

    // An object that is no texture gives null, and so does null itself. Removing the number
    // afterwards must still be harmless.
    EXPECT_EQ(textures.CreateEngineTexture(runtime::Node::Create("no texture"), 8, ""), nullptr);
    EXPECT_EQ(textures.CreateEngineTexture(nullptr, 9, ""), nullptr);
    textures.RemoveInnerTexture(8);

    GlobalConfig::SetUseDevelop(true);
    const Ref<Texture> kept = Add(10, "kept");
    // In develop mode the removal drops the entry but leaves the texture alive. The missing log
    // line at the end proves that the entry is gone.
    textures.RemoveInnerTexture(10);
    EXPECT_TRUE(kept);
    textures.UnInitSingleton();
    EXPECT_FALSE(log.Contains("kept"));
}

TEST_F(TextureManagerTest, CameraTargetsEndWithTheirName) {
    const Ref<Texture> target = textures.CreateRenderTexture(64, 32, 1, 1, 1, "stagetar");
    EXPECT_EQ(target->Width(), 64);
    EXPECT_EQ(target->Height(), 32);
    EXPECT_EQ(target->Name(), "stagetar");
    EXPECT_TRUE(static_cast<RenderTexture&>(*target).HasDepth());
    // A name can be in use only once, even for a different size.
    EXPECT_THROW(textures.CreateRenderTexture(8, 8, 0, 1, 1, "stagetar"), runtime::KeyError);

    // The develop setting does not spare camera targets: the removal by pointer below destroys the
    // target. An empty name, an unknown name and a null pointer are ignored.
    GlobalConfig::SetUseDevelop(true);
    textures.RemoveInnerTexture(std::string());
    textures.RemoveInnerTexture("other");
    // The cast selects the overload for textures; a bare nullptr would not say which one is meant.
    textures.RemoveInnerTexture(static_cast<Texture*>(nullptr));
    EXPECT_TRUE(target);
    textures.RemoveInnerTexture(target.Get());
    EXPECT_FALSE(target);
    EXPECT_THROW(textures.GetorCreateRenderTexture(1, 1, 0, 0, 0, ""), AbstractMethodError);
}

TEST_F(TextureManagerTest, BorrowedTexturesGoBackOnce) {
    RenderTexture* texture = textures.CreateTempRenderTexture(512, 512, 0, runtime::PixelFormat::Rgba32);
    // Taken directly from the runtime, so the manager does not know it and must ignore its
    // release.
    RenderTexture* foreign = RenderTexture::GetTemporary(512, 512);
    EXPECT_NE(texture, foreign);
    textures.ReleaseTempRenderTexture(foreign);
    textures.ReleaseTempRenderTexture(nullptr);
    textures.ReleaseTempRenderTexture(texture);
    textures.ReleaseTempRenderTexture(texture);
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_EQ(textures.CreateTempRenderTexture(512, 512, 0, runtime::PixelFormat::Rgba32), texture);
    textures.UnInitSingleton();
    EXPECT_TRUE(log.Lines().empty());
    // The manager gave back the texture that was still borrowed, so the runtime can lend out the
    // same object again.
    EXPECT_EQ(RenderTexture::GetTemporary(512, 512), texture);
    // Both were taken from the runtime directly this time, so the test returns them itself.
    RenderTexture::ReleaseTemporary(texture);
    RenderTexture::ReleaseTemporary(foreign);
}

TEST_F(TextureManagerTest, TheEndReportsWhatIsLeft) {
    for (const bool develop : {false, true}) {
        GlobalConfig::SetUseDevelop(develop);
        const Ref<Texture> resource = Add(1, "stone");
        // Registers null under number 2. It must not be reported, which is why exactly two lines
        // are expected.
        textures.CreateEngineTexture(nullptr, 2, "");
        const Ref<Texture> target = textures.CreateRenderTexture(8, 8, 0, 1, 1, "phototar");
        log.Clear();
        textures.UnInitSingleton();
        ASSERT_EQ(log.Lines().size(), 2u);
        EXPECT_EQ(log.Lines()[0].text, "游戏退出未释放贴图--stone");
        EXPECT_EQ(log.Lines()[0].level, runtime::LogLevel::Warning);
        EXPECT_EQ(log.Lines()[1].text, "游戏退出未释放贴图--phototar");
        // At the end resource textures survive in develop mode only, whereas the camera target is
        // destroyed in both modes.
        EXPECT_EQ(static_cast<bool>(resource), develop);
        EXPECT_FALSE(target);
    }
}

// The two settings treat 0 in opposite ways: it is the one false filter value and the one true
// wrap value. Other numbers, negative ones included, behave alike.
TEST(TextureSettingsTest, OnlyZeroIsSpecial) {
    EXPECT_FALSE(FilterModeFunc::IntToType(0));
    EXPECT_TRUE(TextureWrapModeFunc::IntToType(0));
    EXPECT_EQ(TextureWrapModeFunc::GetTexProgramString(0), "repeat");
    for (const int32_t mode : {-1, 1, 2}) {
        EXPECT_TRUE(FilterModeFunc::IntToType(mode));
        EXPECT_FALSE(TextureWrapModeFunc::IntToType(mode));
        EXPECT_EQ(TextureWrapModeFunc::GetTexProgramString(mode), "clamp");
    }
}

}  // namespace
}  // namespace LightQz
