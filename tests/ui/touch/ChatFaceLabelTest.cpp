/*
 * Tests the chat label that replaces face codes in a message with gaps and lays animated sprites
 * over them. SetTxt rewrites the text on the attached UILabel and records a position for each
 * face; sprites appear once their template is loaded. Clear() comes before the next message and
 * lets sprites be used again. The last test sweeps many widths and font sizes to check that gaps
 * and faces still meet after wrapping.
 */
#include "ui/widgets/chat/ChatFaceLabel.h"

#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

namespace {

using namespace LightQz;

class ChatFaceLabelTest : public UIFacadeFixture {
protected:
    void SetUp() override {
        // The template is registered before the UI starts, but it is not loaded until a test asks
        // for an instance.
        AddTemplate("ui_chat_face",
                    tree::Node("face", tree::Component("UI.UISprite") + "," +
                                           tree::Component("UI.UISpriteAnimation", R"("useClientData": true)")));
        StartUI();
        chat = WgtTools::AddChild_Wgt<ChatFaceLabel>(&luaBridge::UIShowFacade::inst()->uirootComponent->GetNode());
        label = chat->GetNode().Add<UILabel>();
        label->SettrueTypeFont(runtime::Font::Load("DejaVu Sans"));
        label->SetoverflowMethod(UIEnum::eOverflow::eClampContent);
        label->Setpivot(UIEnum::ePivot::eTopLeft);
        label->SetfontSize(14);
        label->SetDimensions(400, 76);
        // The label is attached by hand, and SetTxt writes its result there.
        chat->label = label;
    }
    std::vector<UISprite*> Sprites() const { return chat->GetNode().GetAllBelow<UISprite>(); }

    ChatFaceLabel* chat = nullptr;
    UILabel* label = nullptr;
};

TEST_F(ChatFaceLabelTest, TagsBecomeGaps) {
    // Face n starts at frame (n - 1) * 100 + 1, so 05 gives 401 and 34 gives 3301. A space counts
    // as a leading zero, and codes without a face stay as text. The forms with a star stand for
    // faces 31 to 34.
    const struct {
        const char *text, *shown;
        std::vector<int32_t> frames;
    } cases[] = {{"hi#f05there", "hi\u3000 there", {401}},
                 {"#f35#f00#fab#f1", "#f35#f00#fab#f1", {}},
                 {"😀#f 5#f34", "😀\u3000 \u3000 ", {401, 3301}},
                 {"#f31&PS*#f32$VE*", "#f31\u3000 #f32\u3000 ", {3001, 3101}},
                 {"$VT*$VM*", "\u3000 \u3000 ", {3201, 3301}}};
    for (const auto& [text, shown, frames] : cases) {
        chat->Clear();
        chat->SetTxt(text);
        EXPECT_EQ(label->text(), shown);
        EXPECT_TRUE(std::ranges::equal(chat->Positions(), frames, {}, &FacePostion::faceID)) << text;
    }
    EXPECT_TRUE(Sprites().empty()) << "The template is not loaded.";
    EXPECT_EQ(chat->lineNum(), 4);
    // Here y is a number of lines, not of pixels.
    EXPECT_EQ(chat->CalculateTxtSize("[b]a\nb", 400).y, 2);
    EXPECT_NEAR(chat->CalculateSingleLineX("[b]AB1(", 20), 46.2, 1e-4);
}

TEST_F(ChatFaceLabelTest, FacesArePlacedPooledAndReleasedWithTheLabel) {
    // Loads the template and remembers the newest id, so that the object made next can be looked
    // up at the end.
    const int32_t lastId = NewInstance("ui_chat_face");
    const float x = chat->CalculateTxtSize("hi", 400).x;
    ASSERT_GT(x, 5);
    // Leaves room for one gap behind "hi" and not for two, which forces the second face onto a new
    // line.
    label->Setwidth(static_cast<int>(x) + 40);
    chat->SetTxt("hi#f05&PS*");
    EXPECT_EQ(label->text(), "hi\u3000 \n\u3000 ");
    EXPECT_TRUE(chat->m_isMulitLineFace);
    const std::vector<UISprite*> sprites = Sprites();
    ASSERT_EQ(sprites.size(), 2u);
    EXPECT_EQ(sprites[0]->spriteName(), "f401");
    EXPECT_EQ(sprites[0]->GetNode().Get<UISpriteAnimation>()->frames(), 4);
    // The sprite starts 5 left of its gap, and the second line lies 17 lower.
    EXPECT_EQ(sprites[0]->Transform().LocalPosition(), (runtime::Vec3{x - 5, -22, 0}));
    EXPECT_EQ(sprites[1]->Transform().LocalPosition(), (runtime::Vec3{0, -39, 0}));
    EXPECT_EQ(sprites[1]->height(), 26);

    chat->Clear();
    chat->SetTxt("#f01");
    // The first sprite is taken from the pool again, and the second one is no longer listed.
    EXPECT_EQ(Sprites(), std::vector{sprites[0]});
    EXPECT_EQ(sprites[0]->GetNode().Get<UISpriteAnimation>()->frames(), 8);

    chat->Destory();
    EXPECT_THROW(chat->SetTxt("a"), runtime::NullReferenceError);
    runtime::Destroy(&chat->GetNode());
    Frames();
    // The sprites have to be released along with the chat node, so the id no longer leads to an
    // object.
    EXPECT_EQ(luaBridge::UIResFacade::GetObjByFindId(lastId + 1), nullptr);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(ChatFaceLabelTest, FacesCoverTheirGapsHoweverTheTextIsWrapped) {
    const char* messages[] = {"I lost my sword   #f05   in the lake, again and again #f29#f29 and again",
                              "我马上就来   #f12 等等我\u3000我马上就来#f12   #f12   等等我",
                              "[ffcc73]Mira:[-]  \nmeet me here #f05here#f05there"};
    for (const int32_t fontSize : {14, 20, 30}) {
        label->Setpivot(fontSize == 20 ? UIEnum::ePivot::eLeft : UIEnum::ePivot::eTopLeft);
        label->SetfontSize(fontSize);
        for (int32_t width = 60; width < 400; width += 7) {
            // The height leaves room for every line, so clamping cuts off no face.
            label->SetDimensions(width, 2000);
            for (const char* message : messages) {
                chat->Clear();
                chat->SetTxt(message);
                EXPECT_GE(chat->Positions().size(), 2u);
                const std::u16string shown = runtime::text::ToUtf16(label->processedText());
                for (const FacePostion& face : chat->Positions()) {
                    // As a face starts 5 left of its gap, adding 6 reaches one pixel into it. The
                    // index counts UTF-16 units, hence the converted text.
                    const int index = label->GetCharacterIndexAtPositionVec2({face.posX + 6, face.posY + 21}, true);
                    ASSERT_GE(index, 0) << message << " " << fontSize << " " << width;
                    ASSERT_EQ(shown[index], u'\u3000') << message << " " << fontSize << " " << width;
                    // Unless it starts a line, a face needs 32 pixels from the start of its gap to
                    // the right edge.
                    ASSERT_TRUE(face.posX == -5 || face.posX + 5 + 32 <= static_cast<float>(width)) << message;
                }
            }
        }
    }
}

}  // namespace
