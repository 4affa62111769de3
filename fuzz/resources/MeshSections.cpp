// Mesh sections. Reading at once and in slices must give the same mesh, whose triangles all lie within its vertices.

#include <algorithm>

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/MeshLoader.h"

static const FuzzTarget kMeshSectionsTarget("MeshSections", [](std::span<const uint8_t> bytes) {
    FuzzedSection input(bytes);
    LightQz::MeshLoader atOnce("mesh", &input.stream, true), sliced("mesh", &input.stream, false);
    const bool complete = input.Read(atOnce);
    input.Require(input.Read(sliced) == complete);
    atOnce.FinishProcess();
    sliced.FinishProcess();
    if (complete) {
        const runtime::Mesh& mesh = *atOnce.GetResult();
        for (uint32_t i = 0; i < runtime::kMeshChannelCount; ++i) {
            const auto channel = static_cast<runtime::MeshChannel>(i);
            input.Require(std::ranges::equal(mesh.Bytes(channel), sliced.GetResult()->Bytes(channel)));
        }
        for (const uint32_t index : mesh.Triangles()) {
            input.Require(index < mesh.Positions().size());
        }
    }
    atOnce.Destroy();
    sliced.Destroy();
});
