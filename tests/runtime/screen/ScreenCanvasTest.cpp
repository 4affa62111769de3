/*
 * Runs whole frames with canvases in the scene and checks what reaches the screen. Most tests
 * install a device that records draws, then read places from the world matrices, colors and
 * textures from the property values, and text from the meshes. The last ones draw through GL and
 * read pixels back. Places on the screen are in pixels counted from the bottom left, while sizes
 * and positions of parts are in canvas units, which equal pixels at 1280 x 720.
 */
#include "runtime/screen/ScreenCanvas.h"

#include <gmock/gmock.h>

#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenImage.h"
#include "runtime/screen/ScreenText.h"
#include "tests/support/GlFixture.h"
#include "tests/support/SceneFixture.h"

namespace runtime {
namespace {

using testing::ElementsAre;

// Adds a nameless node with one part under the parent. With the anchor and pivot left alone,
// position {0, 0} is the middle of the parent, which is (640, 360) for a canvas on the 1280 x 720
// screen. Of two siblings the later one lies on top, so the order of calls matters.
template <class T>
T* Put(Node* parent, Vec2 position, Vec2 size) {
    T* part = Node::Create("", parent)->Add<T>();
    part->Transform().SetLocalPosition({position.x, position.y, 0});
    part->size = size;
    return part;
}

class ScreenCanvasTest : public SceneFixture {
protected:
    ScreenCanvasTest() { SetScreen(1280, 720); }
    ~ScreenCanvasTest() override { GraphicsDevice::Install(nullptr); }

    void SetScreen(int32_t width, int32_t height) {
        // The plain pointer is taken before the ownership moves to GraphicsDevice. Another call
        // installs a new device, after which lists obtained from the old one must not be used.
        auto installed = std::make_unique<RecordingDevice>(width, height);
        device = installed.get();
        GraphicsDevice::Install(std::move(installed));
    }
    /// What one frame draws.
    const std::vector<RecordingDevice::Drawn>& Draw() {
        // Emptied first because the device gathers draws from frame to frame. The list returned is
        // the device's own, so the next Draw changes it under anyone who still holds the
        // reference.
        device->drawn.clear();
        Frames();
        return device->drawn;
    }
    /// The pixels that the only image covers.
    Rect Covered() {
        const std::vector<RecordingDevice::Drawn>& drawn = Draw();
        EXPECT_EQ(drawn.size(), 1U);
        // An image is drawn as a square of side 1 about the origin, so its corners at -0.5 and 0.5
        // give the covered pixels once the world matrix is applied. With nothing drawn, at()
        // throws and ends the test.
        const Vec3 a = drawn.at(0).world.AffinePoint({-0.5f, -0.5f, 0});
        const Vec3 b = drawn.at(0).world.AffinePoint({0.5f, 0.5f, 0});
        return {a.x, a.y, b.x - a.x, b.y - a.y};
    }
    std::vector<Color> Colors() {
        std::vector<Color> colors;
        for (const RecordingDevice::Drawn& drawn : Draw()) {
            // One entry for each draw, in drawing order, so the index also tells what lies above
            // what.
            const Vec4 color = *drawn.values.Find<Vec4>(Shader::Id("_Color"));
            colors.push_back({color.x, color.y, color.z, color.w});
        }
        return colors;
    }
    // Uses the same finger for the whole test and runs a frame after each report, so that no two
    // phases fall into one frame.
    void Touch(TouchPhase phase, Vec2 at) {
        Input::ReportTouch(7, phase, at);
        Frames();
    }
    void Tap(Vec2 at) {
        Touch(TouchPhase::Began, at);
        Touch(TouchPhase::Ended, at);
    }

    RecordingDevice* device = nullptr;
    // Members are initialized before the constructor's body runs, so the canvas exists before the
    // first device is installed, and the null above does not undo SetScreen.
    Node* canvas = [] {
        Node* node = Node::Create("Canvas");
        node->Transform().SetLocalPosition({50, 60, 70});  // changes nothing
        node->Add<ScreenCanvas>();
        return node;
    }();
};

constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};

// Layout --------------------------------------------------------------------------------------------------------

TEST_F(ScreenCanvasTest, PartsStandAgainstScreensOfEveryShape) {
    const struct {
        int32_t width, height;
        Rect whole, corner, middle;
    } cases[] = {
        {1280, 720, {0, 0, 1280, 720}, {1170, 10, 100, 50}, {729, 235, 100, 50}},
        {1600, 720, {0, 0, 1600, 720}, {1490, 10, 100, 50}, {889, 235, 100, 50}},
        {2560, 1440, {0, 0, 2560, 1440}, {2340, 20, 200, 100}, {1458, 470, 200, 100}},
        {480, 720, {0, 0, 480, 720}, {425, 5, 50, 25}, {284.5f, 297.5f, 50, 25}},  // narrow: shrinks
    };
    // The group has no part of its own, so the image has to find the canvas's rectangle through
    // it.
    auto* image = Put<ScreenImage>(Node::Create("Group", canvas), {}, {});
    for (const auto& expected : cases) {
        SCOPED_TRACE(testing::Message() << expected.width << " x " << expected.height);
        SetScreen(expected.width, expected.height);
        // All settings are written again in each pass, as the image still has those of the pass
        // before.
        image->size = {};
        image->stretch = {1, 1};
        image->anchor = image->pivot = {0.5f, 0.5f};
        image->Transform().SetLocalPosition({});
        EXPECT_EQ(Covered(), expected.whole);
        image->size = {100, 50};
        image->stretch = {};
        // On the first screen the left edge is 640 + 139 - 50 = 729 and the bottom 360 - 100 - 25
        // = 235. On the narrow one all lengths are halved: 240 + 69.5 - 25 = 284.5.
        image->Transform().SetLocalPosition({139, -100, 0});
        EXPECT_EQ(Covered(), expected.middle);
        // Puts the image's bottom right corner 10 left of and 10 above that of the screen: 1280 -
        // 10 - 100 = 1170.
        image->anchor = image->pivot = {1, 0};
        image->Transform().SetLocalPosition({-10, 10, 0});
        EXPECT_EQ(Covered(), expected.corner);
    }
}

TEST_F(ScreenCanvasTest, BarFillsFromItsPivot) {
    auto* frame = Put<ScreenImage>(canvas, {0, -300}, {400, 20});
    auto* bar = Put<ScreenImage>(&frame->GetNode(), {}, {});
    bar->stretch = {1, 1};
    bar->anchor = bar->pivot = {0, 0.5f};
    frame->SetEnabled(false);  // is not seen, but keeps its place
    bar->Transform().SetLocalScale({0.25f, 1, 1});
    // The frame begins at 640 - 200 = 440 and 360 - 300 - 10 = 50. A quarter of its width of 400
    // is 100, and the pivot holds the left edge in place.
    EXPECT_EQ(Covered(), (Rect{440, 50, 100, 20}));
    // At a scale of zero the bar is still drawn, with no width. Its matrix has no inverse then,
    // and the search for an image must still come back with nothing.
    bar->Transform().SetLocalScale({0, 1, 1});
    EXPECT_EQ(Covered().width, 0);
    EXPECT_EQ(ScreenCanvas::ImageAt({440, 60}), nullptr);
}

TEST_F(ScreenCanvasTest, LaterOnesLieOnTop) {
    auto* red = Put<ScreenImage>(canvas, {}, {100, 100});
    auto* green = Put<ScreenImage>(&red->GetNode(), {}, {100, 100});
    auto* blue = Put<ScreenImage>(canvas, {}, {100, 100});
    red->color = kRed;
    green->color = kGreen;
    blue->color = kBlue;
    // A part is followed by its children and then by its next sibling, so green comes before blue
    // although it lies deeper.
    EXPECT_THAT(Colors(), ElementsAre(kRed, kGreen, kBlue));
    blue->GetNode().SetSiblingIndex(0);
    EXPECT_THAT(Colors(), ElementsAre(kBlue, kRed, kGreen));
    // Green is a child of red and vanishes with it.
    red->GetNode().SetActive(false);
    EXPECT_THAT(Colors(), ElementsAre(kBlue));
    EXPECT_EQ(ScreenCanvas::ImageAt({640, 360}), blue);

    Node* second = Node::Create("Second canvas");
    second->Add<ScreenCanvas>();
    Put<ScreenImage>(second, {}, {100, 100})->color = kRed;
    EXPECT_THAT(Colors(), ElementsAre(kBlue, kRed));
    // Canvases are drawn in the order in which they were switched on, so this one moves behind the
    // second and comes out on top.
    canvas->SetActive(false);
    canvas->SetActive(true);
    EXPECT_THAT(Colors(), ElementsAre(kRed, kBlue));
}

TEST_F(ScreenCanvasTest, ImagesShowSpritesAndTextures) {
    auto* image = Put<ScreenImage>(canvas, {}, {100, 100});
    Texture2D* sheet = Make<Texture2D>(40, 20);
    // The sprite is a part of the sheet: its scale is 20/40 and 10/20, its offset 10/40 and 5/20.
    // As long as it is set, the texture below is passed over.
    image->sprite = Make<Sprite>(sheet, Rect{10, 5, 20, 10}, Vec2{0.5f, 0.5f});
    image->texture = Make<Texture2D>(8, 8);
    // Returns a copy, since the next Draw overwrites the list that the slot stands in.
    const auto slot = [this] { return *Draw().at(0).values.Find<PropertyBlock::TextureSlot>(Shader::Id("_MainTex")); };
    EXPECT_EQ(slot().texture, sheet);
    EXPECT_EQ(slot().scale, (Vec2{0.5f, 0.5f}));
    EXPECT_EQ(slot().offset, (Vec2{0.25f, 0.25f}));
    image->sprite = nullptr;
    EXPECT_EQ(slot().texture, image->texture);
    EXPECT_EQ(slot().scale, (Vec2{1, 1}));
    // The slot must still be there, with a null texture, or the lambda would follow a null
    // pointer.
    image->texture = nullptr;
    EXPECT_EQ(slot().texture, nullptr);
}

// Buttons -------------------------------------------------------------------------------------------------------

/// A dialog whose button shows the next one, as a retry does.
struct Dialog {
    explicit Dialog(Node* canvas) : canvas(canvas) { Show(); }
    void Show() {
        // When called from OnClick this destroys the button whose onClick is still running, which
        // is the case the dialog is here for. On the first call root is still null.
        Destroy(root);
        root = Node::Create("Dialog", canvas);
        // Covers the whole screen under the button, so it is draw 0 of the dialog, and the
        // button's image is draw 1.
        Put<ScreenImage>(root, {}, {})->stretch = {1, 1};
        Node& node = Put<ScreenImage>(root, {0, -100}, {200, 60})->GetNode();
        Put<ScreenText>(&node, {}, {200, 60})->text = "OK";
        button = node.Add<ScreenButton>();
        // The handler holds the address of this dialog, which therefore must stay in place as long
        // as its button can be tapped.
        button->onClick.Add(Bind<&Dialog::OnClick>(this));
    }
    void OnClick() {
        ++clicks;
        Show();
    }

    Node* canvas;
    Node* root = nullptr;
    ScreenButton* button = nullptr;
    int clicks = 0;
};

TEST_F(ScreenCanvasTest, ButtonIsClickedWhereItWasPressed) {
    // The button's middle is at 360 - 100 = 260 and it reaches from 230 to 290, so kOff meets only
    // the image behind it.
    constexpr Vec2 kOn{640, 260}, kOff{640, 400};
    Dialog dialog(canvas);
    Tap(kOn);
    EXPECT_EQ(dialog.clicks, 1);
    Tap(kOn);  // the new one
    EXPECT_EQ(dialog.clicks, 2);
    Tap(kOff);

    Touch(TouchPhase::Began, kOn);
    EXPECT_TRUE(dialog.button->Pressed());
    EXPECT_LT(Colors().at(1).r, 1);
    // Sliding off before letting go takes the click back, and the tint goes with it.
    Touch(TouchPhase::Moved, kOff);
    Touch(TouchPhase::Ended, kOff);
    EXPECT_FALSE(dialog.button->Pressed());
    EXPECT_EQ(Colors().at(1), kWhite);

    // Neither a press that began elsewhere nor one that the system cancelled counts, and a
    // disabled button takes none; the count is checked once for all three.
    Touch(TouchPhase::Began, kOff);
    Touch(TouchPhase::Ended, kOn);
    Touch(TouchPhase::Began, kOn);
    Touch(TouchPhase::Canceled, kOn);
    dialog.button->SetEnabled(false);
    Tap(kOn);
    EXPECT_LT(Colors().at(1).a, 1);
    dialog.button->SetEnabled(true);
    EXPECT_EQ(dialog.clicks, 2);

    Dialog above(canvas);  // covers the first one
    Tap(kOn);
    EXPECT_EQ(above.clicks, 1);
    EXPECT_EQ(dialog.clicks, 2);
}

// Text ----------------------------------------------------------------------------------------------------------

/// The text as it is laid: a list of characters for each line, told apart by height.
class ScreenTextTest : public ScreenCanvasTest {
protected:
    /// Of a font whose letters are 10 wide and 20 high.
    ScreenTextTest() {
        std::vector<Glyph> glyphs;
        for (const char16_t character : std::u16string_view(u"abcdefghlor<>=#/12更新游戏，。（）")) {
            Glyph glyph;
            glyph.character = character;
            glyph.maxX = glyph.advance = 10;
            glyph.maxY = 20;
            glyph.bottomLeft.x = float(character);  // by which it is known again
            glyphs.push_back(glyph);
        }
        // Has an advance but no rectangle, so it takes up room in a line without leaving letters
        // in the mesh: "a b" reads back as "ab".
        Glyph space;
        space.character = ' ';
        space.advance = 10;
        glyphs.push_back(space);
        text->font = Font::FromGlyphs("Test", Make<Material>(), glyphs, 20, 20);
        text->fontSize = 20;
    }

    // Reads the text back from the mesh. A letter has four corners, the first being its bottom
    // left, whose u is the character code stored by the constructor. A corner at another height
    // than the one before begins a new line, which works because all glyphs here have the same
    // bottom.
    std::vector<std::string> Lines() {
        std::vector<std::string> lines;
        const Mesh& mesh = *Draw().at(0).mesh;
        float y = 0;
        for (std::size_t i = 0; i < mesh.Positions().size(); i += 4) {
            // The first line may itself lie at height 0, so the height alone would not start it.
            if (lines.empty() || mesh.Positions()[i].y != y) {
                lines.emplace_back();
                y = mesh.Positions()[i].y;
            }
            lines.back() += text::ToUtf8(char32_t(mesh.Uvs()[i].x));
        }
        return lines;
    }

    // Six letters of 10 fill a line exactly; the cases below count on it.
    ScreenText* text = Put<ScreenText>(canvas, {}, {60, 100});
};

TEST_F(ScreenTextTest, WrapsBetweenWordsAndChineseCharacters) {
    // In the sixth case the comma would come seventh and begin the second line, so the character
    // before it goes down too, leaving five above. In the seventh case the opening bracket would
    // be sixth, at the end of the line, and goes down with what it opens.
    const struct {
        const char* text;
        std::vector<std::string> lines;
    } cases[] = {
        {"abc def", {"abc", "def"}},
        {"abcdef gh", {"abcdef", "gh"}},  // exactly as wide
        {"abcdefgh", {"abcdef", "gh"}},   // no place to break
        {"a b\nc", {"ab", "c"}},
        {"更新游戏更新游戏", {"更新游戏更新", "游戏"}},
        {"更新游戏更新，游", {"更新游戏更", "新，游"}},  // no mark begins a line
        {"更新游戏更（新）", {"更新游戏更", "（新）"}},  // or is left behind
        {"更新abcdef", {"更新", "abcdef"}},
    };
    for (const auto& expected : cases) {
        text->text = expected.text;
        EXPECT_EQ(Lines(), expected.lines) << expected.text;
    }
}

TEST_F(ScreenTextTest, AlignsItsLines) {
    text->text = "ab\nabcd";
    const auto first = [this] { return Draw().at(0).mesh->Positions().at(0); };
    // "ab" is 20 wide, so it starts at -10 when centered. Two lines of 20 reach from 20 down to
    // -20, which puts the bottom of the first at 0.
    EXPECT_EQ(first(), (Vec3{-10, 0, 0}));
    text->align = {0, 1};
    // The left edge is at -30, and the first line hangs from the top at 50, so its bottom is at
    // 30.
    EXPECT_EQ(first(), (Vec3{-30, 30, 0}));
    text->align = {1, 0};
    EXPECT_EQ(first(), (Vec3{10, -30, 0}));
}

TEST_F(ScreenTextTest, TagsColourPiecesOfIt) {
    text->size.x = 1000;
    text->color = {1, 1, 1, 0.5f};
    // Colors nest, and a closing tag goes back to the one around it. Six digits keep the alpha of
    // the text, here 0.5, while eight bring their own.
    text->text = "a<color=#ff0000>b<color=#0000ffff>c</color>d</color>e";
    EXPECT_THAT(Lines(), ElementsAre("abcde"));
    std::vector<Color> colors;
    const Ref<Mesh> mesh = Draw().at(0).mesh;
    for (std::size_t i = 0; i < mesh->Colors().size(); i += 4) {
        colors.push_back(mesh->Colors()[i]);
    }
    EXPECT_THAT(colors, ElementsAre(text->color, Color{1, 0, 0, 0.5f}, kBlue, Color{1, 0, 0, 0.5f}, text->color));

    // What is not a complete, known tag is shown as it is written: a closing tag with nothing
    // open, an unknown name, too few digits, digits that are not hexadecimal, and tags without an
    // end.
    for (const char* plain : {"</color>", "a<b>c", "<color=#12>", "<color=#1212gg>", "<color=#121212", "<"}) {
        text->text = plain;
        EXPECT_THAT(Lines(), ElementsAre(plain));
    }
}

// On the screen -------------------------------------------------------------------------------------------------

class ScreenPictureTest : public GlFixture {};

TEST_F(ScreenPictureTest, LiesOverWhatCamerasDrewAndClearsWithoutThem) {
    Camera* camera = Node::Create("Camera")->Add<Camera>();
    camera->clearFlags = ClearFlags::Color;
    camera->background = kRed;
    camera->orthographic = true;
    camera->orthographicSize = 1;
    Node* near = Node::Create("Near");
    near->Transform().SetLocalPosition({0, 0, 0.31f});
    near->Transform().SetLocalScale({4, 4, 1});
    near->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Quad));
    near->Add<MeshRenderer>()->SetSharedMaterial(Colored("lightqz/3d/normal/opaque/texture", kBlue));

    Node* canvas = Node::Create("Canvas");
    // Makes one canvas unit one pixel of the picture. The image then covers the 16 pixels right of
    // the middle and leaves the left half to the camera.
    canvas->Add<ScreenCanvas>()->size = {kSize, kSize};
    Put<ScreenImage>(canvas, {8, 0}, {16, 32})->color = kGreen;
    FrameLoop::Frame();
    EXPECT_EQ(Seen(8, 16), kBlue);
    EXPECT_EQ(Seen(24, 16), kGreen);
    // With no camera left to clear the picture, the canvas has to do it, or the blue of the last
    // frame would stay.
    camera->SetEnabled(false);
    FrameLoop::Frame();
    EXPECT_EQ(Seen(8, 16), kBlack);
    EXPECT_EQ(Seen(24, 16), kGreen);
}

TEST_F(ScreenPictureTest, LettersAreSeen) {
    Node* canvas = Node::Create("Canvas");
    canvas->Add<ScreenCanvas>()->size = {kSize, kSize};
    auto* text = Put<ScreenText>(canvas, {}, {32, 32});
    // A solid square, so the pixel in the middle is surely covered. No font is set, so the text
    // has to find one by itself.
    text->text = "■";
    text->fontSize = 30;
    text->color = kGreen;
    FrameLoop::Frame();
    EXPECT_EQ(Seen(), kGreen);
}

}  // namespace
}  // namespace runtime
