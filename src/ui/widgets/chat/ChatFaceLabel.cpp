/*
 * Shows a chat message with animated sprites in place of its face tags. SetTxt swaps each tag for
 * a blank gap, lets the label lay out the text, reads back where the gaps lie and puts a sprite on
 * each. Clear hides the sprites and pools them for later messages. It has to be called between two
 * messages, since SetTxt only adds to the positions and sprites already there. The instances are
 * destroyed with the node. The methods at the end measure the label or a given text.
 */
#include "ui/widgets/chat/ChatFaceLabel.h"

#include <algorithm>
#include <array>

#include "components/collision/Collider2DQuick.h"
#include "kernel/data/StringProxy.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "runtime/text/Font.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

template const runtime::Type& runtime::TypeOf<LightQz::ChatFaceLabel>();

namespace LightQz {

static const runtime::Described<ChatFaceLabel> describedChatFaceLabel;

namespace {

using luaBridge::UIResFacade;

constexpr char kFaceTemplate[] = "ui_chat_face";
constexpr std::size_t FACE_NAME_LENGTH = 4;
/// A gap is this space and an ordinary one. Wrapping may drop the ordinary one at the end of a line.
constexpr char16_t kGapStart = u'\u3000';
/// The line spacing of a message.
constexpr int32_t FACE_SPACE_Y = 5;
/// The width and height of an ordinary face.
constexpr int32_t faceWH = 32;
/// Frames per second.
constexpr int32_t FACE_FRAME = 10;
/// The number of frames of each face.
constexpr std::array<int32_t, 34> FACE_LENGTH_CONST{8,  2, 12, 2, 4, 5,  2, 2,  4, 2, 4, 2, 8, 4, 13, 3, 10,
                                                    10, 8, 6,  9, 4, 10, 4, 11, 6, 5, 8, 2, 9, 1, 1,  1, 1};
// The first frames of two system icons.
constexpr int32_t kPositionIcon = 3001, kVoiceIcon = 3101;

/// Returns the index of the face whose tag starts the text, or -1.
int32_t FaceAtStart(std::u16string_view text) {
    if (text.size() < FACE_NAME_LENGTH || !text.starts_with(u"#f")) {
        return -1;
    }
    const int32_t number = StringProxy::String2Int(runtime::text::ToUtf8(text.substr(2, 2)));
    // Tags count from 1 and faces from 0: "#f05" gives 4, while "#f00" and "#f35" stay plain text.
    return number >= 1 && number <= std::ssize(FACE_LENGTH_CONST) ? number - 1 : -1;
}

struct FaceLayout {
    int32_t width, height;
    runtime::Vec2 offset;
};

FaceLayout LayoutOfFace(int32_t firstFrame, int32_t fontSize) {
    if (firstFrame == kPositionIcon) {
        return fontSize == 20 ? FaceLayout{22, 30, {5, -2}} : FaceLayout{20, 26, {5, 2}};
    }
    return firstFrame == kVoiceIcon ? FaceLayout{23, 30, {3, 0}} : FaceLayout{faceWH, faceWH, {}};
}

/// The typical width of a character as a fraction of the font size.
float TypicalWidth(char16_t c) {
    if (c < ' ') {
        return 0;
    }
    if (c >= 'A' && c <= 'Z') {
        return 0.7f;
    }
    if (c >= '0' && c <= '9') {
        return 0.57f;
    }
    return c == '(' || c == ')' ? 0.34f : c == '%' ? 0.9f : c <= 127 ? 0.5f : 1;
}

}  // namespace

void ChatFaceLabel::Describe(runtime::TypeInfo<ChatFaceLabel>& type) {
    type.Name("WgtExtend.Label.ChatFaceLabel")
        .Base<StreamDataBehaviour>()
        .Field("label", &ChatFaceLabel::label)
        .Field("isFaceXReturn", &ChatFaceLabel::isFaceXReturn)
        .Message("Clear", &ChatFaceLabel::Clear)
        .Message("Destory", &ChatFaceLabel::Destory);
}

void ChatFaceLabel::SetTxt(std::string_view text) {
    using runtime::text::Replace;
    // Only the server's markers produce the position and voice icons. Their tags are hidden while the faces are
    // replaced, so that a player who types one gets plain text.
    const bool hasPositionTag = text.find("#f31") != text.npos, hasVoiceTag = text.find("#f32") != text.npos;
    // For "#f31 &PS*", the inner step gives "&PS& &PS*" and the outer one "&PS& #f31", so only the
    // marker becomes a face. In the other order, the marker's own tag would be hidden too.
    std::string result = Replace(Replace(text, "#f31", "&PS&"), "&PS*", "#f31");
    result = Replace(Replace(result, "#f32", "$VE&"), "$VE*", "#f32");
    result = Replace(Replace(result, "$VT*", "#f33"), "$VM*", "#f34");

    std::vector<int32_t> newFaces;
    result = replaceFace(result, newFaces);
    if (hasPositionTag) {
        result = Replace(result, "&PS&", "#f31");
    }
    if (hasVoiceTag) {
        result = Replace(result, "$VE&", "#f32");
    }
    m_fontSize = label->fontSize();
    m_lineHeight = FACE_SPACE_Y;
    // The spacing is set before PlaceFaces runs, because that reads the positions of the gaps from
    // the label's layout.
    label->SetspacingY(FACE_SPACE_Y);
    label->Settext(result);
    PlaceFaces(newFaces);
    for (const FacePostion& position : posList) {
        DrawFace(position);
    }
}

void ChatFaceLabel::SetCommonTxt(std::string_view text) {
    label->Settext(text);
}

// Returns the text with a gap for each tag, and adds one entry to `faces` for each kGapStart in
// the result. One that the message itself contained gets -1, so that entries and gaps stay in
// step: "a#f05" followed by such a character gives {4, -1}.
std::string ChatFaceLabel::replaceFace(std::string_view text, std::vector<int32_t>& faces) {
    const std::u16string units = runtime::text::ToUtf16(text);
    std::u16string result;
    for (std::u16string_view rest = units; !rest.empty();) {
        const int32_t face = FaceAtStart(rest);
        if (face >= 0) {
            result += {kGapStart, u' '};
        } else {
            result += rest.front();
        }
        if (face >= 0 || rest.front() == kGapStart) {
            faces.push_back(face);
        }
        rest.remove_prefix(face >= 0 ? FACE_NAME_LENGTH : 1);
    }
    return runtime::text::ToUtf8(result);
}

void ChatFaceLabel::PlaceFaces(const std::vector<int32_t>& faces) {
    m_isMulitLineFace = false;
    // This is also true of an empty list, so a message without faces keeps the label's own
    // wrapping.
    if (std::ranges::all_of(faces, [](int32_t face) { return face < 0; })) {
        return;
    }
    std::u16string text = runtime::text::ToUtf16(label->text());
    const Quad bounds = label->GetLocalCorners();
    std::vector<runtime::Vec2> gaps =
        label->FindCharacter(kGapStart);  // Fewer than `faces` if the label cuts the text.
    std::size_t position = 0;
    for (std::size_t i = 0; i < faces.size() && i < gaps.size(); ++i) {
        position = text.find(kGapStart, position);
        // In a label from 0 to 200, a face at 180 would reach 212, so a line break goes in before
        // it. A gap already at the left edge gets none, as a new line would give it no more room.
        if (faces[i] >= 0 && gaps[i].x > bounds[0].x && gaps[i].x + faceWH > bounds[2].x) {
            text.insert(position++, 1, u'\n');
            label->Settext(runtime::text::ToUtf8(text));
            gaps = label->FindCharacter(kGapStart);
            m_isMulitLineFace = true;
        }
        ++position;
    }
    // The positions are recorded only now, since each break added above can move gaps.
    for (std::size_t i = 0; i < faces.size() && i < gaps.size(); ++i) {
        if (faces[i] >= 0) {
            // Face 4 starts at frame 401, and as it has 4 frames, DrawFace loops it from 401 to
            // 404.
            posList.push_back(
                {.posX = gaps[i].x - 5, .posY = gaps[i].y - 22, .facePackID = faces[i], .faceID = faces[i] * 100 + 1});
        }
    }
}

void ChatFaceLabel::DrawFace(const FacePostion& position) {
    const Face face = TakeFace();
    // Without a sprite, the gap in the text simply stays blank.
    if (!face.sprite) {
        return;
    }
    UISprite& sprite = *face.sprite;
    sprite.GetNode().SetActive(true);
    luaBridge::UIUtilsFacade::SetSceneNodeParent(sprite.GetNode(), label->GetNode(), true);

    UISpriteAnimation& animation = *face.animation;
    animation.clientSpritePrefix = "f";
    animation.clientLoopStartIndex = position.faceID;
    animation.clientLoopEndIndex = position.facePackID * 100 + FACE_LENGTH_CONST[position.facePackID];
    animation.clientLoopIndexDigit = 4;
    animation.SetnamePrefix(std::to_string(position.facePackID));
    animation.RebuildSpriteList();
    sprite.SetspriteName("f" + std::to_string(position.faceID));

    const FaceLayout layout = LayoutOfFace(position.faceID, m_fontSize);
    sprite.Setwidth(layout.width);
    sprite.Setheight(layout.height);
    sprite.Transform().SetLocalPosition({position.posX + layout.offset.x, position.posY + layout.offset.y, 0});
    faces.push_back(face);
}

// Takes a sprite from the pool if it can, and drops entries whose sprite no longer exists. A new
// instance is noted in `m_instances` so that OnNodeDestroyed can destroy it. Its pivot and frame
// rate are set just once, here, because nothing in this class changes them later.
ChatFaceLabel::Face ChatFaceLabel::TakeFace() {
    while (!facePool.empty()) {
        const Face face = facePool.front();
        facePool.pop_front();
        if (face.sprite) {
            return face;
        }
    }
    const int32_t findId = UIResFacade::CreateInstance(kFaceTemplate);
    runtime::Node* node = UIResFacade::GetObjByFindId(findId);
    if (node == nullptr) {
        return {};
    }
    m_instances.push_back(findId);
    const Face face{node->Get<UISprite>(), node->Get<UISpriteAnimation>()};
    if (auto* collider = node->Get<BoxCollider2DQuick>()) {
        collider->SetEnabled(false);
    }
    face.sprite->Setpivot(UIEnum::ePivot::eBottomLeft);
    face.animation->SetframesPerSecond(FACE_FRAME);
    return face;
}

void ChatFaceLabel::Clear() {
    label->Settext("");
    posList.clear();
    for (const Face& face : std::exchange(faces, {})) {
        if (face.sprite) {
            face.sprite->GetNode().SetActive(false);
            // Its id stays in `m_instances`, because a pooled sprite must still be destroyed in
            // the end.
            facePool.push_back(face);
        }
    }
}

// Drops the references only; the instances live on until OnNodeDestroyed. The label must be set
// again before the next text.
void ChatFaceLabel::Destory() {
    label = nullptr;
    posList.clear();
    faces.clear();
    facePool.clear();
}

void ChatFaceLabel::OnNodeDestroyed() {
    // A registered instance would keep the template loaded for ever.
    for (const int32_t findId : std::exchange(m_instances, {})) {
        UIResFacade::DestroyObject(findId);
    }
}

// Measuring.

runtime::Vec2 ChatFaceLabel::GetSize() const {
    return {static_cast<float>(label->width()), static_cast<float>(label->height())};
}

int32_t ChatFaceLabel::lineNum() const {
    // `m_lineHeight` holds the spacing and not a whole line: with 5 and a font size of 20, a
    // height of 75 gives 3. The division rounds down, and the minimum of 1 keeps it from dividing
    // by zero.
    return label->height() / std::max(1, m_lineHeight + m_fontSize);
}

std::string ChatFaceLabel::StripSymbols(std::string_view text) const {
    return WgtText::StripSymbols(text);
}

// Returns the width of the last line in x and the number of lines in y. With a `maxW` of 100 and
// characters 20 wide, six characters give {20, 2}, as the sixth would reach 120 and starts the
// second line.
runtime::Vec2 ChatFaceLabel::CalculateTxtSize(std::string_view text, int32_t maxW) {
    if (text.empty()) {
        return {0, 1};
    }
    const std::string plain = StripSymbols(text);
    label->PreGetCharInfo(plain);
    float x = 0, lines = 1;
    char16_t previous = 0;
    for (const char16_t c : runtime::text::ToUtf16(plain)) {
        // The line break is tested first, because it is itself below the space character and would
        // otherwise count as a character without width.
        if (c == '\n') {
            x = 0;
            ++lines;
        } else if (const float width = c < ' ' ? 0 : WgtText::GetGlyphWidth(c, previous); width != 0) {
            x += width;
            previous = c;
            if (runtime::RoundToInt(x) > maxW) {
                x = width;
                ++lines;
            }
        }
    }
    return {x, lines};
}

// Estimates the width from TypicalWidth instead of the font's glyphs: at size 20, "A1" gives 14 +
// 11.4 = 25.4. Line breaks add nothing, so the text counts as one line. The call also changes the
// font and, unless the text is empty, the size held in WgtText.
float ChatFaceLabel::CalculateSingleLineX(std::string_view text, int32_t fontSize) {
    WgtText::dynamicFont = label->trueTypeFont();
    if (text.empty()) {
        return 0;
    }
    WgtText::finalSize = fontSize;
    float width = 0;
    for (const char16_t c : runtime::text::ToUtf16(StripSymbols(text))) {
        width += static_cast<float>(fontSize) * TypicalWidth(c);
    }
    return width;
}

}  // namespace LightQz
