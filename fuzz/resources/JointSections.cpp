// Joint sections: read, and built into nodes.

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/JointLoader.h"
#include "runtime/scene/Node.h"

// Builds the joints that were read under a new root node, requires as many bones as the loader
// counted, and destroys the root so that no input leaves nodes behind.
static const FuzzTarget kJointSectionsTarget("JointSections", [](std::span<const uint8_t> bytes) {
    FuzzedSection input(bytes);
    LightQz::JointLoader loader("joints", &input.stream, false);
    if (input.Read(loader) && loader.GetResult() != nullptr) {
        runtime::Node* root = runtime::Node::Create();
        input.Require(std::ssize(loader.GetResult()->Instantiate(*root).vBone) == loader.BoneNum());
        runtime::Destroy(root);
    }
});
