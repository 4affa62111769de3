// Bundles: every asset is loaded, every template cloned and every scene built. An input that starts with "{" is taken
// as the JSON of a tree, so that mutations of it need not keep the lengths of a file right.

#include "fuzz/Driver.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/frame/FrameLoop.h"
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
                   .Bytes();
    }
    if (Bundle* bundle = Bundle::FromBytes(std::move(file))) {
        for (Object* asset : bundle->LoadAll()) {
            if (auto* tree = dynamic_cast<Node*>(asset)) {
                Clone(tree);
            }
        }
        Scene::LoadAdditive("scene");
    }
});
