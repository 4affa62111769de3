#include "client/FirstScene.h"

#include <algorithm>
#include <cmath>

#include "client/Shapes.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Scene.h"
#include "runtime/text/TextMesh.h"

using namespace runtime;

namespace {

constexpr char kLit[] = "runtime/diffuse";
constexpr char kPlain[] = "lightqz/3d/normal/opaque/texture";
constexpr char kPlainTransparent[] = "lightqz/3d/normal/transparent/texture";

constexpr int32_t kWorldLayer = 0;
constexpr int32_t kPageLayer = 5;

constexpr Color kZenith{0.05f, 0.09f, 0.19f, 1};
constexpr Color kDusk{0.24f, 0.29f, 0.45f, 1};
constexpr Color kHorizon{0.70f, 0.52f, 0.50f, 1};

// Things that move -----------------------------------------------------------------------------------------------

/// Turns its node and lets it float.
class Turner final : public Behaviour {
public:
    Vec3 degreesPerSecond;
    float lift = 0;
    float phase = 0;

    void Update() override {
        Transform().Rotate(degreesPerSecond * Time::Delta());
        const double angle = Time::Now() * 1.1 + phase;
        Vec3 position = Transform().LocalPosition();
        position.y = height_ + lift * static_cast<float>(std::sin(angle));
        Transform().SetLocalPosition(position);
    }

    static void Describe(TypeInfo<Turner>& type) {
        type.Name("Client.Turner")
            .Base<Behaviour>()
            .Field("degreesPerSecond", &Turner::degreesPerSecond)
            .Field("lift", &Turner::lift)
            .Field("phase", &Turner::phase);
    }

private:
    void Start() override { height_ = Transform().LocalPosition().y; }

    float height_ = 0;
};
const Described<Turner> describedTurner;

/// What is bright shines beyond its edges.
class Glow final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        constexpr int kLevels = 5;
        enum Pass { kFilter, kFirstDown, kDown, kUp, kAdd };
        RenderTexture* levels[kLevels];
        RenderTexture* last = &source;
        for (int i = 0; i < kLevels; ++i) {
            levels[i] = RenderTexture::GetTemporary(last->Width() / 2, last->Height() / 2);
            Blit(last, levels[i], material_.Get(), i == 0 ? kFilter : kDown);
            last = levels[i];
        }
        static const int32_t base = Shader::Id("_BaseTex");
        for (int i = kLevels - 2; i >= 0; --i) {
            RenderTexture* sum = RenderTexture::GetTemporary(levels[i]->Width(), levels[i]->Height());
            material_->Values().SetTexture(base, levels[i]);
            Blit(levels[i + 1], sum, material_.Get(), kUp);
            RenderTexture::ReleaseTemporary(std::exchange(levels[i], sum));
        }
        material_->Values().SetTexture(base, &source);
        Blit(levels[0], destination, material_.Get(), kAdd);
        material_->Values().SetTexture(base, nullptr);
        for (RenderTexture* level : levels) {
            RenderTexture::ReleaseTemporary(level);
        }
    }

    static void Describe(TypeInfo<Glow>& type) { type.Name("Client.Glow").Base<ImageStep>(); }

private:
    void Wake() override {
        material_ = Make<Material>(Shader::Find("Hidden/Image Effects/Cinematic/Bloom"));
        material_->SetKeyword("HIGH_QUALITY", true);
        PropertyBlock& values = material_->Values();
        values.SetFloat(Shader::Id("_Threshold"), 0.78f);
        values.SetFloat(Shader::Id("_SampleScale"), 1);
        values.SetFloat(Shader::Id("_Intensity"), 0.35f);
    }

    Ref<Material> material_;
};
const Described<Glow> describedGlow;

/// Lays the picture of the world and the line of text on the screen, pixel by pixel.
class Page final : public Behaviour {
public:
    Ref<Camera> world;
    std::string line;

    void Update() override {
        const Vec2 screen{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
        if (screen != size_ && screen.x > 0 && screen.y > 0) {
            size_ = screen;
            Lay();
        }
    }

    static void Describe(TypeInfo<Page>& type) { type.Name("Client.Page").Base<Behaviour>(); }

private:
    void Wake() override {
        picture_ = Add("Picture", Mesh::Primitive(Mesh::Kind::Quad), Make<Material>(Shader::Find("Copy")));
        font_ = Font::Load("WenQuanYi Micro Hei");
        text_ = Add("Text", Make<Mesh>(), font_->Material());
        Font::Rebuilt().Add(Bind<&Page::OnFontRebuilt>(this));

        camera_ = GetNode().Add<Camera>();
        camera_->cullingMask = 1U << kPageLayer;
        camera_->clearFlags = ClearFlags::Color;
        camera_->depth = 1;
        camera_->orthographic = true;
        camera_->nearClip = 0;
        camera_->farClip = 10;
        GetNode().Add<Glow>();
    }
    void OnNodeDestroyed() override { Font::Rebuilt().Remove(Bind<&Page::OnFontRebuilt>(this)); }

    Node* Add(std::string_view name, Mesh* mesh, Material* material) {
        Node* node = Node::Create(name);
        node->SetLayer(kPageLayer);
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        node->Add<MeshRenderer>()->SetSharedMaterial(material);
        return node;
    }
    void OnFontRebuilt(Font& font) {
        if (font_ == &font) {
            LayLine();
        }
    }

    void Lay() {
        // Twice as fine as the screen in both directions, for smooth edges.
        const int32_t most = Device::Current().maxTextureSize;
        Destroy(finePicture_.Get());
        finePicture_ = Make<RenderTexture>(std::min(static_cast<int32_t>(size_.x) * 2, most),
                                           std::min(static_cast<int32_t>(size_.y) * 2, most));
        world->SetTarget(finePicture_.Get());
        picture_->Get<MeshRenderer>()->SharedMaterial()->SetMainTexture(finePicture_.Get());
        picture_->Transform().SetLocalPosition({size_.x / 2, size_.y / 2, 9});
        picture_->Transform().SetLocalScale({size_.x, size_.y, 1});

        // A unit is a pixel, counted from the bottom left.
        camera_->orthographicSize = size_.y / 2;
        Transform().SetLocalPosition({size_.x / 2, size_.y / 2, 0});
        LayLine();
    }
    void LayLine() {
        const auto size = static_cast<int32_t>(std::clamp(size_.y * 0.046f, 10.0f, 200.0f));
        Mesh& mesh = *text_->Get<MeshFilter>()->SharedMesh();
        const float width = LayText(mesh, *font_, line, {}, size, {0.98f, 0.93f, 0.84f, 0.95f});
        text_->Transform().SetLocalPosition({std::floor((size_.x - width) / 2), std::floor(size_.y * 0.075f), 1});
    }

    Vec2 size_;
    Ref<Camera> camera_;
    Ref<Font> font_;
    Ref<Node> picture_, text_;
    Ref<RenderTexture> finePicture_;
};
const Described<Page> describedPage;

// Things that stand ----------------------------------------------------------------------------------------------

Material* Painted(const char* shader, Color color) {
    Material* material = Make<Material>(Shader::Find(shader));
    material->SetColor(color);
    return material;
}

Node* Put(Node* parent, std::string_view name, Mesh* mesh, Material* material, Vec3 place, Vec3 size = {1, 1, 1}) {
    Node* node = Node::Create(name, parent);
    node->SetLayer(kWorldLayer);
    node->Transform().SetLocalPosition(place);
    node->Transform().SetLocalScale(size);
    node->Add<MeshFilter>()->SetSharedMesh(mesh);
    node->Add<MeshRenderer>()->SetSharedMaterial(material);
    return node;
}

void Turn(Node* node, Vec3 degreesPerSecond, float lift, float phase) {
    Turner* turner = node->Add<Turner>();
    turner->degreesPerSecond = degreesPerSecond;
    turner->lift = lift;
    turner->phase = phase;
}

void Shine(Node* parent, Light::Kind kind, Color color, float intensity, Vec3 place, Vec3 euler = {}) {
    Node* node = Node::Create("Light", parent);
    node->Transform().SetLocalPosition(place);
    node->Transform().SetLocalEuler(euler);
    Light* light = node->Add<Light>();
    light->kind = kind;
    light->color = color;
    light->intensity = intensity;
    light->range = 7;
}

/// From the zenith to the horizon, and the same again below it: the lake shows it upside down.
void PaintSky() {
    constexpr int32_t kRows = 512;
    Texture2D* texture = Make<Texture2D>(1, kRows);
    for (int32_t row = 0; row < kRows; ++row) {
        const float height = std::abs((float(row) + 0.5f) / kRows * 2 - 1);
        const float low = std::exp(-height * 9);
        const Color sky = Lerp(kDusk, kZenith, std::min(height * 2.2f, 1.0f));
        texture->SetPixel(0, row, Lerp(sky, kHorizon, low));
    }
    Material* material = Make<Material>(Shader::Find("Sky"));
    material->SetMainTexture(texture);

    RenderSettings& settings = RenderSettings::Current();
    settings.skyBox = material;
    settings.ambientLight = {0.30f, 0.32f, 0.42f, 1};
    settings.fog = true;
    settings.fogMode = FogMode::Linear;
    settings.fogStart = 10;
    settings.fogEnd = 900;
    settings.fogColor = kHorizon;
}

/// A texture one pixel wide, from the bottom up.
Texture2D* Gradient(Color bottom, Color top) {
    constexpr int32_t kRows = 64;
    Texture2D* texture = Make<Texture2D>(1, kRows);
    for (int32_t row = 0; row < kRows; ++row) {
        texture->SetPixel(0, row, Lerp(bottom, top, float(row) / (kRows - 1)));
    }
    return texture;
}

/// Mist lies at their feet.
void PutMountains(Node* parent) {
    struct Range {
        float width, height, steepness, place, distance;
        Color foot, top;
    };
    const Range ranges[] = {
        {300, 36, 0.050f, 0.6f, 120, {0.62f, 0.48f, 0.52f, 1}, {0.40f, 0.36f, 0.50f, 1}},
        {220, 19, 0.080f, 2.9f, 85, {0.52f, 0.43f, 0.50f, 1}, {0.27f, 0.28f, 0.42f, 1}},
        {160, 9.0f, 0.12f, 5.1f, 58, {0.42f, 0.37f, 0.47f, 1}, {0.16f, 0.19f, 0.32f, 1}},
        {120, 3.4f, 0.20f, 1.3f, 38, {0.24f, 0.25f, 0.37f, 1}, {0.07f, 0.10f, 0.20f, 1}},
    };
    for (const Range& range : ranges) {
        Material* material = Painted(kPlain, kWhite);
        material->SetMainTexture(Gradient(range.foot, range.top));
        Put(parent, "Range", MakeRidge(range.width, range.height, range.steepness, range.place), material,
            {0, 0, range.distance});
    }
}

void PutMoon(Node* parent) {
    const std::string file = Files::StreamingFolder() + "/moon.png";
    if (!Files::Exists(file)) {
        Log::Warning("The content has no moon.png.");
        return;
    }
    Texture2D* texture = Make<Texture2D>();
    texture->Load(Files::Read(file));
    Material* material = Painted(kPlainTransparent, {0.97f, 0.93f, 0.84f, 1});
    material->SetMainTexture(texture);
    Put(parent, "Moon", Mesh::Primitive(Mesh::Kind::Quad), material, {-30, 37, 130}, {13, 13, 1});
}

void PutStones(Node* parent) {
    Material* jade = Painted(kLit, {0.33f, 0.62f, 0.52f, 1});
    Material* lacquer = Painted(kLit, {0.72f, 0.16f, 0.13f, 1});
    Material* brass = Painted(kLit, {0.76f, 0.55f, 0.28f, 1});
    Material* pearl = Painted(kLit, {0.80f, 0.78f, 0.76f, 1});

    Turn(Put(parent, "Ring", MakeRing(1.12f, 0.11f), jade, {0, 2.6f, 0}), {0, 24, 0}, 0.05f, 0);
    Turn(Put(parent, "Gem", MakeGem(6, 0.40f, 0.70f), lacquer, {0, 2.6f, 0}), {0, -40, 0}, 0.05f, 0);

    struct Stone {
        Mesh* mesh;
        Material* material;
        Vec3 place;
        float size;
        Vec3 turn;
    };
    Mesh* gem = MakeGem(4, 0.5f, 0.72f);
    Mesh* ring = MakeRing(0.5f, 0.075f);
    Mesh* ball = Mesh::Primitive(Mesh::Kind::Sphere);
    const Stone stones[] = {
        {ring, brass, {-2.35f, 2.05f, 0.6f}, 0.72f, {20, 36, 0}},
        {ball, pearl, {-2.35f, 2.05f, 0.6f}, 0.26f, {0, 20, 0}},
        {gem, jade, {2.35f, 2.15f, 0.6f}, 0.62f, {0, 34, 0}},
        {gem, brass, {-4.1f, 3.0f, 2.6f}, 0.46f, {0, -30, 0}},
        {ring, lacquer, {4.2f, 3.15f, 2.6f}, 0.60f, {16, -32, 0}},
        {ball, pearl, {4.2f, 3.15f, 2.6f}, 0.22f, {0, 20, 0}},
    };
    for (const Stone& stone : stones) {
        Node* node =
            Put(parent, "Stone", stone.mesh, stone.material, stone.place, {stone.size, stone.size, stone.size});
        node->Transform().SetLocalEuler({12, 40 * stone.place.x, 8});
        Turn(node, stone.turn, 0.07f, stone.place.x);
    }
}

/// Lamps that drift on the lake.
void PutLamps(Node* parent) {
    Material* paper = Painted(kPlain, kWhite);
    paper->SetMainTexture(Gradient({1, 0.88f, 0.60f, 1}, {0.93f, 0.46f, 0.20f, 1}));
    Material* wood = Painted(kLit, {0.30f, 0.20f, 0.16f, 1});
    const Vec3 places[] = {{-2.9f, 0, 0.4f}, {3.3f, 0, 0.9f}, {-5.3f, 0, 3.4f}, {5.9f, 0, 4.2f}, {0.9f, 0, 5.2f},
                           {-2.2f, 0, 9},    {3.2f, 0, 12},   {-8.5f, 0, 14},   {9.5f, 0, 19},   {-1.5f, 0, 22}};
    for (const Vec3 place : places) {
        Node* lamp = Node::Create("Lamp", parent);
        lamp->Transform().SetLocalPosition(place);
        lamp->Transform().SetLocalEuler({0, place.x * 40, 0});
        Put(lamp, "Paper", Mesh::Primitive(Mesh::Kind::Cube), paper, {0, 0.2f, 0}, {0.2f, 0.26f, 0.2f});
        Put(lamp, "Float", Mesh::Primitive(Mesh::Kind::Cube), wood, {0, 0.04f, 0}, {0.36f, 0.06f, 0.36f});
    }
}

void Build() {
    PaintSky();

    Node* shore = Node::Create("Shore");
    PutMountains(shore);
    PutMoon(shore);
    PutStones(shore);
    PutLamps(shore);
    // The lake: everything upside down, under a thin layer of water.
    Node* mirrored = Clone(shore);
    mirrored->SetName("Reflection");
    mirrored->Transform().SetLocalScale({1, -1, 1});
    Material* water = Painted(kPlainTransparent, {0.07f, 0.11f, 0.21f, 0.58f});
    water->SetQueue(water->Queue() + 1);  // after what shines through it
    Put(nullptr, "Water", Mesh::Primitive(Mesh::Kind::Plane), water, {0, 0, 140}, {60, 1, 30});

    Node* lights = Node::Create("Lights");
    Shine(lights, Light::Kind::Directional, {1.0f, 0.86f, 0.72f, 1}, 0.62f, {}, {38, 32, 0});
    Shine(lights, Light::Kind::Directional, {0.45f, 0.58f, 0.95f, 1}, 0.45f, {}, {12, -125, 0});
    Shine(lights, Light::Kind::Point, {1.0f, 0.62f, 0.30f, 1}, 0.55f, {-1.2f, 0.5f, -1.4f});
    Shine(lights, Light::Kind::Point, {1.0f, 0.62f, 0.30f, 1}, 0.55f, {1.5f, 0.5f, -1.0f});

    Node* eye = Node::Create("World camera");
    eye->SetTag("MainCamera");
    eye->Transform().SetLocalPosition({0, 1.75f, -9.5f});
    eye->Transform().LookAt({0, 2.55f, 0});
    Camera* world = eye->Add<Camera>();
    world->cullingMask = 1U << kWorldLayer;
    world->fieldOfView = 34;
    world->nearClip = 0.5f;
    world->farClip = 400;

    Page* page = Node::Create("Page")->Add<Page>();
    page->world = world;
    const std::string text = Files::StreamingFolder() + "/line.txt";
    if (Files::Exists(text)) {
        page->line = text::Trim(Files::ReadText(text));
    } else {
        Log::Warning("The content has no line.txt.");
    }
}

}  // namespace

void LoadFirstScene() {
    Scene::Register("First", &Build);
    Scene::Load("First");
}
