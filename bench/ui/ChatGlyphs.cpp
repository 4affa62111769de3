// A Chinese chat in four font sizes, whose characters fill the glyph atlas again and again. The atlas must make room
// without a frame that is longer than the limit, and four times the messages take about four times as long.

#include <algorithm>
#include <random>

#include "bench/Ratio.h"
#include "bench/ThreadTime.h"
#include "runtime/core/Text.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/text/Font.h"
#include "tests/support/UIShaders.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/UILabel.h"

using namespace LightQz;
using namespace runtime;

namespace {

constexpr double kLongestFrame = 5;  // milliseconds

class Chat {
public:
    Chat() {
        UIPanel* panel = WgtTools::CreateUIRoot(false, Node::LayerNamed("UI"));
        Font* font = Font::Load("WenQuanYi Micro Hei");
        for (int i = 0; i < kLines * 4; ++i) {
            auto* label = WgtTools::AddChild_Wgt<UILabel>(&panel->GetNode());
            label->Transform().SetLocalPosition({float(i % 4 * 320 - 480), float(i / 4 * 50 - 300), 0});
            label->SetDimensions(320, 32);
            label->SetfontSize(14 + i % 4 * 4);
            label->SetoverflowMethod(UIEnum::eOverflow::eClampContent);
            label->SettrueTypeFont(font);
            labels_.push_back(label);
        }
        Receive(kLines * 4);
    }

    /// Shows a new message in each frame, in place of the oldest one of its size. Returns the longest frame.
    double Receive(int messages) {
        double longest = 0;
        for (int i = 0; i < messages; ++i) {
            std::string text;
            for (int character = 0; character < 20; ++character) {
                text += text::ToUtf8(char32_t(U'一' + common_(random_)));
            }
            const double start = ThreadMilliseconds();
            labels_[received_++ % labels_.size()]->Settext(text);
            FrameLoop::Frame();
            longest = std::max(longest, ThreadMilliseconds() - start);
        }
        return longest;
    }

private:
    static constexpr int kLines = 12;

    const UIShaders shaders_;
    std::vector<UILabel*> labels_;
    std::size_t received_ = 0;
    std::mt19937 random_{1};
    std::uniform_int_distribution<int> common_{0, 3499};
};

}  // namespace

int main() {
    GraphicsDevice::Install(MakeGlDevice({1280, 720, "", false}));
    FrameLoop::SetTargetRate(0);
    Chat chat;
    // The atlas is crowded several times in each run, so the run that the machine has disturbed least counts.
    double longestFrame = 1e9;
    const bool isLinear = WithinRatio(
        "400 messages", 6, [&] { longestFrame = std::min(longestFrame, chat.Receive(400)); },
        [&] { chat.Receive(100); });
    std::printf("The longest frame takes %.1f ms (at most %.1f).\n", longestFrame, kLongestFrame);
    return isLinear && longestFrame <= kLongestFrame ? 0 : 1;
}
