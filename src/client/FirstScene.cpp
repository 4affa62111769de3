/*
 * Builds an evening lake from code and loads it as a registered scene. The engine's component
 * comes first, then the shader table, because the materials and meshes that follow are taken from
 * the services. What stands still goes on the far layer and the rest on the near one, with a
 * camera for each. Both groups are cloned upside down for their reflections. At the end a page
 * receives the cameras and the line of text.
 */
#include "client/FirstScene.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

#include "client/Engine.h"
#include "client/Page.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/light/LightSingleton.h"
#include "data/primitive/PrimitiveFactory.h"
#include "data/shader/ShaderManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Scene.h"

using namespace LightQz;
using namespace runtime;

namespace {

// Layers are bit positions in the culling masks: layer 0 gives the mask 1 and layer 1 gives 2, so
// neither camera draws what belongs to the other.
constexpr int32_t kNearLayer = 0;
constexpr int32_t kFarLayer = 1;  // what never moves
constexpr float kFar = 290;       // where the lake ends and the sky stands

constexpr Color kZenith{0.05f, 0.09f, 0.19f, 1};
constexpr Color kDusk{0.24f, 0.29f, 0.45f, 1};
constexpr Color kHorizon{0.70f, 0.52f, 0.50f, 1};

/// Lets its node float and sway, about the place and the angle at which it was put.
class Floating final : public Behaviour {
public:
    float sway = 0;  // degrees
    float phase = 0;

    void Update() override {
        const auto now = static_cast<float>(Time::Now());
        // Both values come from the stored pose and the clock, not from the last frame's pose, so
        // no error adds up. The two rates differ, which keeps the turning and the bobbing from
        // repeating in step.
        Transform().SetLocalRotation(AngleAxis(sway * std::sin(now * 0.6f + phase), {0, 1, 0}) * rotation_);
        Transform().SetLocalPosition(place_ + Vec3{0, 0.07f * std::sin(now * 1.1f + phase), 0});
    }

    static void Describe(TypeInfo<Floating>& type) {
        type.Name("Client.Floating").Base<Behaviour>().Field("sway", &Floating::sway).Field("phase", &Floating::phase);
    }

private:
    void Start() override {
        // PutMeshes places and turns the node before it adds this component, so the pose read here
        // is the intended one.
        place_ = Transform().LocalPosition();
        rotation_ = Transform().LocalRotation();
    }

    Vec3 place_;
    Quat rotation_;
};
const Described<Floating> describedFloating;

// Content --------------------------------------------------------------------------------------------------------

/// The file of the content folder; empty when it is missing.
std::vector<uint8_t> Read(const std::string& name) {
    const std::string file = Files::StreamingFolder() + "/" + name;
    if (!Files::Exists(file)) {
        // A missing file costs a warning and not the scene; callers have to cope with empty data.
        Log::Warning("The content has no " + name + ".");
        return {};
    }
    return Files::Read(file);
}

std::string ReadText(const std::string& name) {
    const std::vector<uint8_t> bytes = Read(name);
    return {bytes.begin(), bytes.end()};
}

Texture2D* ReadPicture(const std::string& name) {
    const std::vector<uint8_t> file = Read(name);
    // On white the material shows its plain colour. A file that exists but is empty ends here too.
    if (file.empty()) {
        return Texture2D::White();
    }
    Texture2D* texture = Make<Texture2D>();
    texture->Load(file);
    return texture;
}

/// The shader service knows the shaders of this table from now on.
void ReadShaderTable() {
    // The table has to be filled before the shaders are preloaded from it, and both must happen
    // before the first call of Painted.
    CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex)->LoadByString(ReadText("shaderindex.csv"));
    ShaderManager::Inst->PreLoadShader();
}

// Things that stand ----------------------------------------------------------------------------------------------

Material* Painted(int32_t shaderId, Color color, Texture* texture = nullptr) {
    Material* material = Make<Material>(ShaderManager::Inst->GetShader(shaderId));
    material->SetColor(color);
    if (texture != nullptr) {
        material->SetMainTexture(texture);
    }
    return material;
}

/// A texture one pixel wide, from the bottom up.
Texture2D* Gradient(int32_t rows, const std::function<Color(float)>& colorAt) {
    Texture2D* texture = Make<Texture2D>(1, rows);
    for (int32_t row = 0; row < rows; ++row) {
        // Samples the middle of each row. With 64 rows the first is at 0.5 / 64 = 0.008 and the
        // last at 0.992, so the end colours themselves are not quite reached.
        texture->SetPixel(0, row, colorAt((float(row) + 0.5f) / float(rows)));
    }
    return texture;
}

Texture2D* Gradient(Color bottom, Color top) {
    return Gradient(64, [=](float height) { return Lerp(bottom, top, height); });
}

/// On the layer of its parent.
Node* Put(Node* parent, std::string_view name, Mesh* mesh, Material* material, Vec3 place, Vec3 size = {1, 1, 1}) {
    Node* node = Node::Create(name, parent);
    // The cameras select by layer, so a child left on another layer would be missing from its own
    // picture or turn up in the other one.
    node->SetLayer(parent->Layer());
    node->Transform().SetLocalPosition(place);
    node->Transform().SetLocalScale(size);
    node->Add<MeshFilter>()->SetSharedMesh(mesh);
    node->Add<MeshRenderer>()->SetSharedMaterial(material);
    return node;
}

/// From the zenith to the horizon, and the same again below it: the lake shows it upside down. It stands behind
/// everything, so that it is drawn last and only where it is seen.
void PutSky(Node* parent) {
    constexpr float kHeight = 700;
    Texture2D* colors = Gradient(2048, [](float place) {
        // The quad's middle is the horizon. The offset from it divided by the distance is the
        // tangent of the angle of sight, and the result is that angle as a share of a right angle.
        // At the upper edge 350 / 290 = 1.21 gives about 50 degrees, or 0.56.
        const float height = std::atan(std::abs(place - 0.5f) * kHeight / kFar) / (kPi / 2);
        // The zenith colour is complete at a height of 1 / 2.2 = 0.45, about 41 degrees. The
        // horizon's glow laid over it fades quickly: at 0.1 its share is still 0.41, at the upper
        // edge below 0.01.
        const Color sky = Lerp(kDusk, kZenith, std::min(height * 2.2f, 1.0f));
        return Lerp(sky, kHorizon, std::exp(-height * 9));
    });
    // One unit behind the stars, which stand at kFar, so that it cannot cover them.
    Put(parent, "Sky", PrimitiveFactory::GetPrimitive(eMeshType::ePrimitiveQuad),
        Painted(ShaderIds::SHADER_OPAQUE_TEXTURE, kWhite, colors), {0, 0, kFar + 1}, {2000, kHeight, 1});
}

/// The first ones of the evening, high up.
void PutStars(Node* parent) {
    std::minstd_rand random(7);  // the same in every run
    const auto between = [&random](float least, float most) {
        // The remainder is at most 9999, so `most` itself is not reached.
        return least + (most - least) * float(random() % 10000) / 10000;
    };
    std::vector<Vec3> corners;
    std::vector<uint32_t> triangles;
    for (int i = 0; i < 260; ++i) {
        const float height = between(0, 1);
        // The root crowds the stars towards the top: a height of 0.25 becomes 0.5, so about three
        // quarters of them lie in the upper half of the band from 62 to 132. Each star draws its
        // height, x and size in this order; one more draw would move all the stars after it.
        const Vec3 place{between(-260, 260), 62 + 70 * std::sqrt(height), 0};
        const float size = between(0.10f, 0.20f) * (i % 9 == 0 ? 1.8f : 1);
        const auto first = static_cast<uint32_t>(corners.size());
        // A diamond with its corners at the left, top, right and bottom. The two triangles share
        // the line from left to right.
        corners.insert(corners.end(), {place + Vec3{-size, 0, 0}, place + Vec3{0, size, 0}, place + Vec3{size, 0, 0},
                                       place + Vec3{0, -size, 0}});
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(std::move(corners));
    mesh->SetTriangles(std::move(triangles));
    Put(parent, "Stars", mesh, Painted(ShaderIds::SHADER_OPAQUE_TEXTURE, {0.80f, 0.80f, 0.88f, 1}), {0, 0, kFar});
}

/// The outline of a mountain range along x, down to y = 0. v of its uv is the height.
Mesh* MakeRidge(float width, float height, float steepness, float place) {
    constexpr uint32_t kSteps = 240;
    std::vector<Vec3> positions;
    std::vector<Vec2> uvs;
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i <= kSteps; ++i) {
        // Runs from minus half the width to plus half. For a width of 300 that is -150 at step 0,
        // 0 at step 120 and 150 at step 240.
        const float x = width * (float(i) / kSteps - 0.5f);
        const float at = x * steepness + place;
        // Hills upon hills, each half as high and twice as narrow.
        float top = 0, share = 0.5f, wave = 1;
        for (int layer = 0; layer < 7; ++layer, share *= 0.48f, wave *= 2.07f) {
            // One minus the absolute sine has sharp crests where the sine is zero and round
            // valleys between them. The shift by layer keeps the crests of the layers from all
            // meeting at one point.
            top += share * (1 - std::abs(std::sin(at * wave + 1.7f * float(layer))));
        }
        // Keeps the ridge from sinking to the ground. The seven shares add up to 0.96, so the
        // outline stays between 0.15 and 1.11 times the height.
        top += 0.15f;
        // Each step adds a foot and a top, so the foot of step i has the index 2i and its top 2i +
        // 1.
        positions.insert(positions.end(), {{x, 0, 0}, {x, height * top, 0}});
        uvs.insert(uvs.end(), {{0, 0}, {0, top}});
        if (i < kSteps) {
            // Joins this step to the next one, which is why the last step adds no triangles. Step
            // 1 gives 2, 3, 5 and 2, 5, 4.
            const uint32_t a = i * 2;
            triangles.insert(triangles.end(), {a, a + 1, a + 3, a, a + 3, a + 2});
        }
    }
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(std::move(positions));
    mesh->SetUvs(0, uvs);
    mesh->SetTriangles(std::move(triangles));
    return mesh;
}

/// Mist lies at their feet.
void PutMountains(Node* parent) {
    struct Range {
        float width, height, steepness, place, distance;
        Color foot, top;
    };
    // From far to near the ranges get lower, darker and more finely jagged. `place` shifts each
    // along the sines, so that they do not repeat one outline.
    const Range ranges[] = {
        {300, 36, 0.050f, 0.6f, 120, {0.63f, 0.49f, 0.52f, 1}, {0.44f, 0.38f, 0.50f, 1}},
        {220, 19, 0.080f, 2.9f, 85, {0.54f, 0.44f, 0.50f, 1}, {0.31f, 0.30f, 0.43f, 1}},
        {160, 9.0f, 0.12f, 5.1f, 58, {0.44f, 0.38f, 0.47f, 1}, {0.19f, 0.21f, 0.33f, 1}},
        {120, 3.4f, 0.20f, 1.3f, 38, {0.26f, 0.26f, 0.37f, 1}, {0.09f, 0.12f, 0.21f, 1}},
    };
    for (const Range& range : ranges) {
        Put(parent, "Range", MakeRidge(range.width, range.height, range.steepness, range.place),
            Painted(ShaderIds::SHADER_OPAQUE_TEXTURE, kWhite, Gradient(range.foot, range.top)), {0, 0, range.distance});
    }
}

void PutMoon(Node* parent) {
    // Stands at 130, behind the farthest range at 120, so that the ridges can cover it.
    Put(parent, "Moon", PrimitiveFactory::GetPrimitive(eMeshType::ePrimitiveQuad),
        Painted(ShaderIds::SHADER_TRANSPARENT_TEXTURE, {0.97f, 0.93f, 0.84f, 1}, ReadPicture("moon.png")),
        {-30, 37, 130}, {13, 13, 1});
}

/// The engine's six meshes, above the lake.
void PutMeshes(Node* parent) {
    constexpr Color kJade{0.33f, 0.66f, 0.54f, 1}, kLacquer{0.80f, 0.17f, 0.13f, 1}, kBrass{0.84f, 0.63f, 0.32f, 1},
        kPearl{0.86f, 0.83f, 0.80f, 1};
    using enum eMeshType;
    const struct {
        eMeshType mesh;
        Color color;
        const char* picture;
        Vec3 place, size, euler;
        float sway;
    } things[] = {
        {ePrimitiveCube, kLacquer, nullptr, {-1.0f, 2.75f, 0}, {0.95f, 0.95f, 0.95f}, {24, 38, 12}, 16},
        {ePrimitiveSphere, kPearl, nullptr, {0.95f, 2.75f, 0}, {1.15f, 1.15f, 1.15f}, {}, 0},
        {ePrimitiveCylinder, kBrass, nullptr, {2.6f, 2.35f, 0.4f}, {0.62f, 0.48f, 0.62f}, {-28, 0, 24}, 14},
        {ePrimitiveCapsule, kJade, nullptr, {-2.6f, 2.35f, 0.4f}, {0.55f, 0.55f, 0.55f}, {0, 0, 28}, 14},
        {ePrimitiveQuad, kWhite, "scroll.png", {-4.2f, 2.9f, 1.2f}, {1.15f, 1.72f, 1}, {0, -16, 0}, 8},
        {ePrimitivePlane, kWhite, "board.png", {4.2f, 2.9f, 1.2f}, {0.14f, 0.14f, 0.14f}, {-52, 20, 0}, 8},
    };
    for (const auto& thing : things) {
        Mesh* mesh = PrimitiveFactory::GetPrimitive(thing.mesh);
        Texture2D* picture = thing.picture != nullptr ? ReadPicture(thing.picture) : nullptr;
        Node* node = Put(parent, mesh->Name(), mesh, Painted(ShaderIds::SHADER_SL_DIFFUSE, thing.color, picture),
                         thing.place, thing.size);
        node->Transform().SetLocalEuler(thing.euler);
        Floating* floating = node->Add<Floating>();
        floating->sway = thing.sway;
        // The x positions all differ, so no two things bob in step.
        floating->phase = thing.place.x;
    }
}

/// Lamps that drift on the lake.
void PutLamps(Node* parent) {
    Mesh* cube = PrimitiveFactory::GetPrimitive(eMeshType::ePrimitiveCube);
    // All lamps share these two materials. A change to one of them shows on every lamp.
    Material* paper =
        Painted(ShaderIds::SHADER_OPAQUE_TEXTURE, kWhite, Gradient({1, 0.88f, 0.60f, 1}, {0.93f, 0.46f, 0.20f, 1}));
    Material* wood = Painted(ShaderIds::SHADER_SL_DIFFUSE, {0.30f, 0.20f, 0.16f, 1});
    const Vec3 places[] = {{-2.9f, 0, 0.4f}, {3.3f, 0, 0.9f}, {-5.3f, 0, 3.4f}, {5.9f, 0, 4.2f}, {0.9f, 0, 5.2f},
                           {-2.2f, 0, 9},    {3.2f, 0, 12},   {-8.5f, 0, 14},   {9.5f, 0, 19},   {-1.5f, 0, 22}};
    for (const Vec3 place : places) {
        Node* lamp = Node::Create("Lamp", parent);
        lamp->SetLayer(parent->Layer());
        lamp->Transform().SetLocalPosition(place);
        // Turns each lamp by its own angle, 40 degrees for each unit of x: -2.9 gives -116
        // degrees.
        lamp->Transform().SetLocalEuler({0, place.x * 40, 0});
        // On a cube of unit size the paper reaches from 0.07 to 0.33 and the float from 0.01 to
        // 0.07, so the one stands on the other, just above the water.
        Put(lamp, "Paper", cube, paper, {0, 0.2f, 0}, {0.2f, 0.26f, 0.2f});
        Put(lamp, "Float", cube, wood, {0, 0.04f, 0}, {0.36f, 0.06f, 0.36f});
    }
}

/// What the lake shows: the same upside down.
Node* Mirror(Node* shore) {
    // Copies what the group holds at this moment; things put there later get no reflection. The
    // flip is about the group's own origin, which must therefore lie at the water's level, y = 0.
    Node* mirrored = Clone(shore);
    mirrored->SetName("Reflection");
    mirrored->Transform().SetLocalScale({1, -1, 1});
    return mirrored;
}

void PutWater(Node* parent) {
    Material* water = Painted(ShaderIds::SHADER_TRANSPARENT_TEXTURE, {0.07f, 0.11f, 0.21f, 0.58f});
    water->SetQueue(water->Queue() + 1);  // after what shines through it
    // For a plane mesh 10 units long, the scale of 30 gives a depth of 300. Centred at 140 it
    // reaches from -10, behind the cameras at -9.5, to kFar.
    Put(parent, "Water", PrimitiveFactory::GetPrimitive(eMeshType::ePrimitivePlane), water, {0, 0, kFar - 150},
        {60, 1, 30});
}

/// The water is drawn with the far shore, before what is near. So it cannot darken the reflections of near things,
/// which get darker colours instead.
void Darken(Node* reflection) {
    for (MeshRenderer* renderer : reflection->GetAllBelow<MeshRenderer>()) {
        // The clones start with the materials of the real things, so the colour must be changed on
        // the renderer's own material and not on the shared one.
        Material* material = renderer->OwnMaterial();
        material->SetColor(material->Color() * Color{0.46f, 0.50f, 0.62f, 1});
    }
}

void PutLights() {
    LightSingleton& lights = *LightSingleton::Inst;
    const auto shine = [](Light& light, Vec3 euler, Color color, float intensity) {
        light.kind = Light::Kind::Directional;
        light.color = color;
        light.intensity = intensity;
        light.Transform().SetLocalEuler(euler);
        light.GetNode().SetActive(true);
    };
    shine(*lights.GetModelDLight(), {38, 32, 0}, {1.0f, 0.86f, 0.72f, 1}, 0.62f);
    shine(*lights.GetSceneDLight(), {12, -125, 0}, {0.45f, 0.58f, 0.95f, 1}, 0.45f);

    // The lamps' shine from below.
    lights.ActivePointLight(0, true);
    lights.SetPointLightInfo(0, {0.1f, 0.2f, -1.6f}, 8, 0.62f, {1.0f, 0.62f, 0.30f, 1});
    // Keeps the lamps' light off the far shore.
    lights.GetPointLight(0)->cullingMask = 1U << kNearLayer;
    RenderSettings::Current().ambientLight = {0.30f, 0.32f, 0.42f, 1};
}

Camera* PutCamera(std::string_view name, int32_t layer) {
    Node* eye = Node::Create(name);
    // Both cameras get the same pose and lens, or their two pictures would not fit together.
    eye->Transform().SetLocalPosition({0, 1.75f, -9.5f});
    eye->Transform().LookAt({0, 2.55f, 0});
    Camera* camera = eye->Add<Camera>();
    camera->cullingMask = 1U << layer;
    camera->clearFlags = ClearFlags::Color;
    camera->fieldOfView = 34;
    camera->nearClip = 0.5f;
    // The sky is 300.5 away from here, at 291 seen from -9.5, and must stay within this distance.
    camera->farClip = 400;
    return camera;
}

void Build() {
    Node* game = Node::Create("Game");
    game->SetTag("Game");
    // Adding the component starts the services and makes the primitive meshes. Everything below
    // relies on both.
    game->Add<Engine>();
    ReadShaderTable();

    Node* shore = Node::Create("Far shore");
    // Has to be set before anything is put on the shore, because Put copies the layer of the
    // parent.
    shore->SetLayer(kFarLayer);
    PutMountains(shore);
    PutMoon(shore);
    // Mirrors only the mountains and the moon. The sky already holds its own reflection, and a
    // cloned water would lie in the same plane as the first.
    Mirror(shore);
    PutWater(shore);
    PutSky(shore);
    PutStars(shore);

    Node* lake = Node::Create("Lake");
    PutMeshes(lake);
    PutLamps(lake);
    // Only the clone is darkened; the real things keep their colours.
    Darken(Mirror(lake));
    PutLights();

    Page* page = Node::Create("Page")->Add<Page>();
    // The fields are filled after the page has been added, so it cannot use them while it is being
    // added.
    page->backdrop = PutCamera("Backdrop camera", kFarLayer);
    page->backdrop->SetEnabled(false);
    page->world = PutCamera("World camera", kNearLayer);
    page->world->GetNode().SetTag("MainCamera");
    // Without the file the line is empty.
    page->line = text::Trim(ReadText("line.txt"));
}

}  // namespace

void LoadFirstScene() {
    Scene::Register("First", &Build);
    Scene::Load("First");
}
