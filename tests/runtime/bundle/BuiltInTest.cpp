/*
 * Checks nodes built by registered functions, and sprites and texts read from the Resources folder
 * inside the streaming folder. The tests write the files they need with Ship(), and the destructor
 * deletes the whole folder again.
 */
#include "runtime/bundle/BuiltIn.h"

#include "runtime/core/Errors.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Files.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

class BuiltInTest : public SceneFixture {
protected:
    ~BuiltInTest() override {
        // The registration is made through a static call and not tied to the fixture, so it is
        // replaced with null here.
        BuiltIn::Register("dialogs/alert", nullptr);
        Files::DeleteFolder(Files::StreamingFolder());
    }
    static void Ship(const std::string& name, std::span<const uint8_t> bytes) {
        Files::Write(Files::StreamingFolder() + "/" + name, bytes);
    }
};

// Keeps the number of children seen at the moment of waking.
struct Counter : Behaviour {
    void Wake() override { parts = GetNode().ChildCount(); }
    int32_t parts = 0;
};

TEST_F(BuiltInTest, TemplatesAreCompleteBeforeTheyWake) {
    BuiltIn::Register("dialogs/alert", [](Node& root) {
        root.Add<Counter>();
        Node::Create("ok", &root);
        Node::Create("cancel", &root);
    });
    Node* alert = BuiltIn::Make("dialogs/alert");
    EXPECT_EQ(alert->Name(), "alert");
    // The counter was added before both children, so 2 proves that waking waited for the builder
    // to return.
    EXPECT_EQ(alert->Get<Counter>()->parts, 2);
    EXPECT_NE(BuiltIn::Make("dialogs/alert"), alert);

    EXPECT_EQ(BuiltIn::Make("alert"), nullptr);
    BuiltIn::Register("dialogs/alert", [](Node&) { throw ParseError("half a dialog"); });
    // A builder that throws must not leave its unfinished root in the scene.
    const std::size_t before = Scene::Active().Roots().size();
    EXPECT_THROW(BuiltIn::Make("dialogs/alert"), ParseError);
    EXPECT_EQ(Scene::Active().Roots().size(), before);
}

TEST_F(BuiltInTest, SpritesAndTextsComeFromTheShippedFolderOnly) {
    // A zero and a byte that is not valid UTF-8 show that the content is returned as it is,
    // neither cut nor decoded.
    const std::vector<uint8_t> text{0, 0xEF, 'x'};
    Ship("Resources/Lua/main.lua", text);
    Ship("secret.lua", text);
    Ship("Resources/loading/bar.png", EncodePng(Image(6, 4)));
    Ship("Resources/loading/back.jpg", EncodeJpeg(Image(8, 8)));
    Ship("Resources/broken.png", text);

    EXPECT_EQ(BuiltIn::LoadText("Lua/main.lua"), text);
    EXPECT_EQ(BuiltIn::LoadText("Lua/other.lua"), std::nullopt);
    // This file exists, so the error is about leaving the folder. A file that is merely missing
    // gives nullopt, as above.
    EXPECT_THROW(BuiltIn::LoadText("../secret.lua"), IoError);

    // Sprites are named without extension, and both .png and .jpg files are found. A missing one
    // gives null, an unreadable one throws.
    const Sprite* bar = BuiltIn::LoadSprite("loading/bar");
    ASSERT_NE(bar, nullptr);
    EXPECT_EQ(bar->rect, (Rect{0, 0, 6, 4}));
    EXPECT_EQ(BuiltIn::LoadSprite("loading/back")->texture->Width(), 8);
    EXPECT_EQ(BuiltIn::LoadSprite("loading/front"), nullptr);
    EXPECT_THROW(BuiltIn::LoadSprite("broken"), ParseError);
}

}  // namespace
