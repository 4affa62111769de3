#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UILabel;
class UISprite;
class UISpriteAnimation;

/// A face in a chat message, and its position in the space of the label.
struct FacePostion {
    float posX = 0, posY = 0;
    /// The face's number minus 1.
    int32_t facePackID = 0;
    /// The number of its first frame.
    int32_t faceID = 0;
};

/// Shows a chat message with animated faces. Each tag from "#f01" to "#f34" becomes a gap in the label's text, and a
/// sprite is laid over the gap. Scripts use it through `ChatFaceLabelBridge`. They must have loaded the template
/// "ui_chat_face", or the gaps stay empty.
class ChatFaceLabel : public StreamDataBehaviour {
public:
    /// The faces of earlier texts stay until `Clear`.
    void SetTxt(std::string_view text);
    /// Shows the text as it is.
    void SetCommonTxt(std::string_view text);
    /// Empties the text and keeps the face sprites for reuse.
    void Clear();
    /// Forgets the label and the sprites. Operations that need the label then throw NullReferenceError.
    void Destory();

    runtime::Vec2 GetSize() const;
    int32_t lineNum() const;
    /// Returns the width of the last line and the number of lines, if the text is broken at any character beyond
    /// `maxW`.
    runtime::Vec2 CalculateTxtSize(std::string_view text, int32_t maxW);
    /// Estimates the width of the text on one line from the kinds of its characters.
    float CalculateSingleLineX(std::string_view text, int32_t fontSize);
    std::string StripSymbols(std::string_view text) const;
    const std::vector<FacePostion>& Positions() const { return posList; }

    static void Describe(runtime::TypeInfo<ChatFaceLabel>& type);

    runtime::Ref<UILabel> label;
    /// Scripts set it, but it has no effect.
    bool isFaceXReturn = false;
    /// A face of the last text was moved to a new line.
    bool m_isMulitLineFace = false;

protected:
    void OnNodeDestroyed() override;

private:
    struct Face {
        runtime::Ref<UISprite> sprite;
        runtime::Ref<UISpriteAnimation> animation;
    };

    /// Returns the text with gaps in place of the tags. `faces` gets the face of each ideographic space in the result,
    /// or -1 for one that the text had before.
    static std::string replaceFace(std::string_view text, std::vector<int32_t>& faces);
    /// Records the faces where the label shows their gaps. A face that would end beyond the label gets a new line.
    void PlaceFaces(const std::vector<int32_t>& faces);
    void DrawFace(const FacePostion& position);
    /// Returns a pooled or new face. Its sprite is null if the template is not loaded.
    Face TakeFace();

    std::vector<FacePostion> posList;
    std::vector<Face> faces;
    std::deque<Face> facePool;
    /// The find ids of all instances of the face template that this label has made.
    std::vector<int32_t> m_instances;
    int32_t m_lineHeight = 0;
    int32_t m_fontSize = 14;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::ChatFaceLabel>();
