/*
 * Shows the world through a texture up to twice as fine as the screen: the texture lies on a quad
 * in front of a camera that counts in pixels, and the line of text lies before the quad. `Wake`
 * builds the nodes and that camera, but the textures wait for the first `Update` that sees a
 * screen with an area. It calls `Lay`, which uses `backdrop` and `world`, so both must be set by
 * then. Each later change of size runs `Lay` again, while a rebuilt font repeats only the text.
 */
#include "client/Page.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"
#include "runtime/text/TextMesh.h"

using namespace runtime;

static const Described<Page> describedPage;

namespace {

constexpr int32_t kPageLayer = 5;

/// What is bright shines beyond its edges.
class Glow final : public ImageStep {
public:
    // Filters the source into a quarter of its size, halves that three times, then adds the levels
    // up again from the smallest and lays the sum over the source. A source of 1280 by 720 gives
    // levels of 320 by 180, 160 by 90, 80 by 45 and 40 by 22.
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        constexpr int kLevels = 4;
        enum Pass { kFilter, kFirstDown, kDown, kUp, kAdd };
        RenderTexture* levels[kLevels];
        RenderTexture* last = &source;
        for (int i = 0; i < kLevels; ++i) {
            const int32_t step = i == 0 ? 4 : 2;
            levels[i] = RenderTexture::GetTemporary(last->Width() / step, last->Height() / step);
            Blit(last, levels[i], material_.Get(), i == 0 ? kFilter : kDown);
            last = levels[i];
        }
        static const int32_t base = Shader::Id("_BaseTex");
        for (int i = kLevels - 2; i >= 0; --i) {
            RenderTexture* sum = RenderTexture::GetTemporary(levels[i]->Width(), levels[i]->Height());
            // The upward pass takes two inputs: the coarser level through `Blit`, and the finer
            // one under this name.
            material_->Values().SetTexture(base, levels[i]);
            Blit(levels[i + 1], sum, material_.Get(), kUp);
            // The sum takes the level's place, so the next step up reads the light gathered so
            // far. The replaced texture goes back at once, which leaves one texture per level for
            // the loop at the end.
            RenderTexture::ReleaseTemporary(std::exchange(levels[i], sum));
        }
        material_->Values().SetTexture(base, &source);
        Blit(levels[0], destination, material_.Get(), kAdd);
        // The source belongs to the caller, so the material must not keep pointing to it after the
        // step.
        material_->Values().SetTexture(base, nullptr);
        for (RenderTexture* level : levels) {
            RenderTexture::ReleaseTemporary(level);
        }
    }

    static void Describe(TypeInfo<Glow>& type) { type.Name("Client.Glow").Base<ImageStep>(); }

private:
    void Wake() override {
        material_ = Make<Material>(Shader::Find("Hidden/Image Effects/Cinematic/Bloom"));
        material_->SetKeyword("ANTI_FLICKER", true);  // or the first, large step would miss pixels
        PropertyBlock& values = material_->Values();
        values.SetFloat(Shader::Id("_Threshold"), 0.78f);
        values.SetFloat(Shader::Id("_SampleScale"), 1);
        values.SetFloat(Shader::Id("_Intensity"), 0.42f);
    }

    Ref<Material> material_;
};
const Described<Glow> describedGlow;

// The layer matters: the page's camera draws nothing else, so a node without it would not show
// there.
Node* Add(std::string_view name, Mesh* mesh, Material* material) {
    Node* node = Node::Create(name);
    node->SetLayer(kPageLayer);
    node->Add<MeshFilter>()->SetSharedMesh(mesh);
    node->Add<MeshRenderer>()->SetSharedMaterial(material);
    return node;
}

}  // namespace

void Page::Wake() {
    picture_ = Add("Picture", Mesh::Primitive(Mesh::Kind::Quad), Make<Material>(Shader::Find("Copy")));
    font_ = Font::Load("WenQuanYi Micro Hei");
    // The mesh starts empty; `LayLine` fills this same mesh again each time.
    text_ = Add("Text", Make<Mesh>(), font_->Material());
    // The event is shared by all fonts and does not belong to the page, so `OnNodeDestroyed` has
    // to take the handler out again.
    Font::Rebuilt().Add(Bind<&Page::OnFontRebuilt>(this));

    camera_ = GetNode().Add<Camera>();
    camera_->cullingMask = 1U << kPageLayer;
    camera_->clearFlags = ClearFlags::Color;
    camera_->depth = 1;
    camera_->orthographic = true;
    // The clip range from 0 to 10 must enclose the depths given in `Lay` and `LayLine`: 9 for the
    // picture and 1 for the text.
    camera_->nearClip = 0;
    camera_->farClip = 10;
    GetNode().Add<Glow>();
}

void Page::OnNodeDestroyed() {
    Font::Rebuilt().Remove(Bind<&Page::OnFontRebuilt>(this));
}

void Page::Update() {
    const Vec2 screen{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    // A screen without width or height keeps the last layout, as no texture could be made for it.
    if (screen != size_ && screen.x > 0 && screen.y > 0) {
        size_ = screen;
        Lay();
    }
}

void Page::OnFontRebuilt(Font& font) {
    if (font_ == &font) {
        LayLine();
    }
}

void Page::PutBackdrop(Camera& /*world*/) {
    // The world's camera draws into the same texture right after this, and it clears only depth,
    // so these pixels stay wherever the world leaves a gap.
    Blit(fineBackdrop_.Get(), finePicture_.Get());
}

void Page::Lay() {
    // Twice as fine as the screen in both directions, for smooth edges.
    const int32_t most = Device::Current().maxTextureSize;
    // A screen of 1280 by 720 gives 2560 by 1440, unless the device's limit for a side is lower.
    const int32_t width = std::min(static_cast<int32_t>(size_.x) * 2, most);
    const int32_t height = std::min(static_cast<int32_t>(size_.y) * 2, most);
    for (Ref<RenderTexture>* picture : {&finePicture_, &fineBackdrop_}) {
        Destroy(picture->Get());
        *picture = Make<RenderTexture>(width, height);
    }
    fineBackdrop_->SetSmooth(false);  // is copied pixel by pixel
    backdrop->SetTarget(fineBackdrop_.Get());
    // This camera is switched off, so this call is what draws it, and the target has to be set
    // first.
    backdrop->Render();

    world->SetTarget(finePicture_.Get());
    // Clearing colour as well would wipe out the backdrop that `PutBackdrop` has just copied.
    world->clearFlags = ClearFlags::Depth;
    // `Lay` runs once per size; without the removal every resize would add one more copy of the
    // backdrop per frame.
    world->beforeCull.Remove(Bind<&Page::PutBackdrop>(this));
    world->beforeCull.Add(Bind<&Page::PutBackdrop>(this));
    picture_->Get<MeshRenderer>()->SharedMaterial()->SetMainTexture(finePicture_.Get());
    picture_->Transform().SetLocalPosition({size_.x / 2, size_.y / 2, 9});
    picture_->Transform().SetLocalScale({size_.x, size_.y, 1});

    // A unit is a pixel, counted from the bottom left.
    camera_->orthographicSize = size_.y / 2;
    Transform().SetLocalPosition({size_.x / 2, size_.y / 2, 0});
    LayLine();
}

// Reads `line` anew, so a changed text appears with the next layout or font rebuild.
void Page::LayLine() {
    // The text is 4.6% of the screen's height: 33 pixels at 720, and the lower bound of 10 at 200,
    // where the share would be 9.2.
    const auto size = static_cast<int32_t>(std::clamp(size_.y * 0.046f, 10.0f, 200.0f));
    Mesh& mesh = *text_->Get<MeshFilter>()->SharedMesh();
    const float width = LayOutText(mesh, *font_, line, {}, size, {0.98f, 0.93f, 0.84f, 0.95f});
    // Rounding down to whole pixels keeps the glyphs from falling between two. A text 501 wide on
    // a screen of 1280 starts at 389, not 389.5.
    text_->Transform().SetLocalPosition({std::floor((size_.x - width) / 2), std::floor(size_.y * 0.075f), 1});
}

void Page::Describe(TypeInfo<Page>& type) {
    type.Name("Client.Page").Base<Behaviour>();
}
