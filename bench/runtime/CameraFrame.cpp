/*
 * Times Camera::Render on a prepared scene next to a bare loop that fills one DrawCall for each
 * renderer. Each benchmark builds its own FullScene, whose constructor installs a device that
 * discards its input before any object is made, and whose destructor takes that device away again.
 * The difference between the two figures is therefore what Render spends beyond handing over plain
 * calls.
 */
#include <benchmark/benchmark.h>

#include "runtime/graphics/Graphics.h"

// One camera over a full scene: 2000 renderers, a quarter of them transparent, one light. The device only counts. The
// floor hands the same draw calls to the device in the order in which the renderers were made.

namespace runtime {
namespace {

constexpr int kRenderers = 2000;

class Counter final : public GraphicsDevice {
public:
    std::string Name() const override { return "counter"; }
    Vec2 ScreenSize() const override { return {1280, 720}; }
    void Begin(const View&) override {}
    void Clear(bool, bool, Color) override {}
    // The call is passed to DoNotOptimize so that the compiler cannot drop the work of filling it
    // in.
    void Draw(const DrawCall& call) override { benchmark::DoNotOptimize(call); }
    Image Read(RenderTexture*, int32_t, int32_t, int32_t width, int32_t height) override { return {width, height}; }
};

struct FullScene {
    std::vector<Node*> nodes;
    std::vector<MeshRenderer*> renderers;
    Camera* camera;

    FullScene() {
        GraphicsDevice::Install(std::make_unique<Counter>());
        camera = Add()->Add<Camera>();
        Add()->Add<Light>()->kind = Light::Kind::Directional;
        Material* solid = Make<Material>(Shader::Find("runtime/diffuse"));
        Material* glass = Make<Material>(Shader::Find("lightqz/surface/transparent"));
        // Every fourth renderer gets the glass material, 500 of the 2000. The depth i * 7 % 101
        // jumps from 98 at i = 14 to 4 at i = 15, so the order of creation is not the order of
        // depth.
        for (int i = 0; i < kRenderers; ++i) {
            Node* node = Add();
            node->Transform().SetPosition({float(i % 37), float(i % 11), float(i * 7 % 101)});
            node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Cube));
            renderers.push_back(node->Add<MeshRenderer>());
            renderers.back()->SetSharedMaterial(i % 4 == 0 ? glass : solid);
        }
    }
    ~FullScene() {
        for (Node* node : nodes) {
            Destroy(node);
        }
        // The device goes last, so it is still installed while the nodes are being destroyed.
        GraphicsDevice::Install(nullptr);
    }
    // Nodes have to be made through here, because the destructor destroys only what is in this
    // list.
    Node* Add() { return nodes.emplace_back(Node::Create()); }
};

void DrawCallsAlone(benchmark::State& state) {
    FullScene scene;
    // This must follow the scene, whose constructor installs the device that is fetched here.
    GraphicsDevice& device = GraphicsDevice::Current();
    for (auto _ : state) {
        for (MeshRenderer* renderer : scene.renderers) {
            DrawCall call;
            call.renderer = renderer;
            call.mesh = renderer->MeshToDraw();
            call.material = renderer->SharedMaterial();
            call.world = renderer->DrawMatrix();
            // Only the first pass is drawn, and front() requires that the shader has at least one.
            call.pass = &call.material->Shader()->Passes().front();
            device.Draw(call);
        }
    }
}
BENCHMARK(DrawCallsAlone);

void CameraFrame(benchmark::State& state) {
    FullScene scene;
    for (auto _ : state) {
        scene.camera->Render();
    }
}
BENCHMARK(CameraFrame);

}  // namespace
}  // namespace runtime

BENCHMARK_MAIN();
