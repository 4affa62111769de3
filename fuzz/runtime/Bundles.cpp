// Bundles: every asset is loaded, every template cloned and every scene built. An input that starts with "{" is taken
// as the JSON of a tree, so that mutations of it need not keep the lengths of a file right. The same text is also read
// as a clip and as a controller, which then play. An input that starts with "M" is a mesh.

#include "fuzz/Driver.h"
#include "runtime/animation/Animator.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Scene.h"
#include "tests/support/BundleWriter.h"

static const FuzzTarget bundlesTarget("Bundles", [](std::span<const uint8_t> bytes) {
    using namespace runtime;
    struct Cleanup {
        ~Cleanup() { FrameLoop::Reset(); }
    } const cleanup;

    std::vector<uint8_t> file(bytes.begin(), bytes.end());
    if (!bytes.empty() && bytes[0] == '{') {
        file = BundleWriter()
                   .Add("data", AssetKind::Bytes, "bytes")
                   .Add("tree", AssetKind::Tree, bytes)
                   .Add("scene", AssetKind::Scene, bytes)
                   .Add("clip", AssetKind::Clip, bytes)
                   .Add("controller", AssetKind::Controller, bytes)
                   .Bytes();
    } else if (!bytes.empty() && bytes[0] == 'M') {
        file = BundleWriter().Add("mesh", AssetKind::Mesh, bytes.subspan(1)).Bytes();
    }
    if (Bundle* bundle = Bundle::FromBytes(std::move(file))) {
        for (Object* asset : bundle->LoadAll()) {
            if (auto* tree = dynamic_cast<Node*>(asset)) {
                Clone(tree);
            } else if (const auto* clip = dynamic_cast<AnimationClip*>(asset)) {
                clip->Sample(*Node::Create("arm", Node::Create())->Parent(), 0.5f);
            } else if (auto* controller = dynamic_cast<AnimatorController*>(asset)) {
                auto* animator = Node::Create()->Add<Animator>();
                animator->SetController(controller);
                animator->Step(2);
                animator->Step(0.5f);
            } else if (auto* mesh = dynamic_cast<Mesh*>(asset)) {
                auto* renderer = Node::Create()->Add<SkinnedRenderer>();
                renderer->SetSharedMesh(mesh);
                renderer->bones = {&renderer->Transform()};
                renderer->Bake(*Make<Mesh>());
                mesh->TrianglesToDraw();
            }
        }
        Scene::LoadAdditive("scene");
    }
});
