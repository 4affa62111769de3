#include "runtime/screen/ScreenCanvas.h"

#include <algorithm>

#include "runtime/graphics/Graphics.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenCanvas> describedScreenCanvas;

std::vector<ScreenCanvas*>& ScreenCanvas::AllWorking() {
    static std::vector<ScreenCanvas*>& canvases = *new std::vector<ScreenCanvas*>;
    return canvases;
}

void ScreenCanvas::OnEnable() {
    AllWorking().push_back(this);
}

void ScreenCanvas::OnDisable() {
    std::erase(AllWorking(), this);
}

// Layout --------------------------------------------------------------------------------------------------------

template <class Visit>
void ScreenCanvas::Walk(const Visit& visit) const {
    const Vec2 pixels = GraphicsDevice::Current().ScreenSize();
    Place screen;
    screen.scale = std::min(pixels.x / size.x, pixels.y / size.y);
    if (!(screen.scale > 0)) {
        return;  // a window without a picture
    }
    const Vec2 units = pixels / screen.scale;
    screen.area = {-units.x / 2, -units.y / 2, units.x, units.y};
    screen.world = Trs({pixels.x / 2, pixels.y / 2, 0}, kNoRotation, {screen.scale, screen.scale, 1});
    for (const Node* child : GetNode().Children()) {
        Walk(*child, screen, visit);
    }
}

template <class Visit>
void ScreenCanvas::Walk(const Node& node, const Place& above, const Visit& visit) {
    if (!node.Active()) {
        return;
    }
    auto* part = node.Get<ScreenPart>();
    const Place place = PlaceOf(node, part, above);
    if (part != nullptr && part->ActiveAndEnabled()) {
        visit(*part, place);
    }
    for (const Node* child : node.Children()) {
        Walk(*child, place, visit);
    }
}

ScreenPart::Place ScreenCanvas::PlaceOf(const Node& node, const ScreenPart* part, const Place& above) {
    const Vec2 outer{above.area.width, above.area.height};
    Vec2 size = outer, anchor{0.5f, 0.5f}, pivot = anchor;
    if (part != nullptr) {
        size = part->size + Scale(part->stretch, outer);
        anchor = part->anchor;
        pivot = part->pivot;
    }
    const runtime::Transform& transform = node.Transform();
    Vec3 position = transform.LocalPosition();
    position.x += above.area.x + anchor.x * outer.x;
    position.y += above.area.y + anchor.y * outer.y;
    position.z = 0;

    Place place = above;
    place.world = above.world * Trs(position, transform.LocalRotation(), transform.LocalScale());
    place.area = {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
    if (const auto* button = node.Get<ScreenButton>()) {
        place.tint = place.tint * button->Tint();
    }
    return place;
}

ScreenImage* ScreenCanvas::ImageAt(Vec2 pixel) {
    ScreenImage* topmost = nullptr;
    for (const ScreenCanvas* canvas : AllWorking()) {
        canvas->Walk([&](ScreenPart& part, const Place& place) {
            auto* image = dynamic_cast<ScreenImage*>(&part);
            Mat4 toNode;
            if (image != nullptr && Invert(place.world, toNode)) {
                const Vec3 point = toNode.AffinePoint({pixel.x, pixel.y, 0});
                topmost = place.area.Contains({point.x, point.y}) ? image : topmost;
            }
        });
    }
    return topmost;
}

// Drawing -------------------------------------------------------------------------------------------------------

void ScreenCanvas::Draw(ScreenPart& part, const Place& place) {
    const ScreenPart::Look look = part.LookAt(place);
    if (look.mesh == nullptr) {
        return;
    }
    static const int32_t mainTexture = Shader::Id("_MainTex"), color = Shader::Id("_Color");
    static PropertyBlock& values = *new PropertyBlock;
    values.SetTexture(mainTexture, look.texture);
    values.SetTextureScale(mainTexture, look.uvScale);
    values.SetTextureOffset(mainTexture, look.uvOffset);
    values.SetColor(color, look.color);
    DrawCall call;
    call.mesh = look.mesh;
    call.material = look.material;
    call.pass = &look.material->Shader()->Passes().front();
    call.overrides = &values;
    call.world = look.world;
    GraphicsDevice::Current().Draw(call);
    values.SetTexture(mainTexture, nullptr);  // or it would stay loaded
}

void ScreenCanvas::DrawAll() {
    if (AllWorking().empty()) {
        return;
    }
    GraphicsDevice& device = GraphicsDevice::Current();
    const Vec2 pixels = device.ScreenSize();
    View view;
    view.pixels = {0, 0, pixels.x, pixels.y};
    view.projection = Orthographic(0, pixels.x, 0, pixels.y, -1, 1);
    device.Begin(view);
    // At the start no camera has cleared the picture of the last frame.
    const std::vector<Camera*> cameras = Camera::All();
    const bool clear = std::ranges::none_of(cameras, [](const Camera* camera) { return camera->Target() == nullptr; });
    device.Clear(clear, true, kBlack);
    for (const ScreenCanvas* canvas : AllWorking()) {
        canvas->Walk([](ScreenPart& part, const Place& place) { LifeCycle::Guard(part, [&] { Draw(part, place); }); });
    }
}

void ScreenCanvas::Describe(TypeInfo<ScreenCanvas>& type) {
    type.Name("NativeEngine.ScreenCanvas").Base<Switchable>().Field("size", &ScreenCanvas::size);
}

}  // namespace runtime
