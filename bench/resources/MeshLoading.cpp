// A mesh of 60,000 vertices, from the token stream to the runtime mesh, against one copy of its bytes.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cstdlib>

#include "bench/Ratio.h"
#include "resources/loaders/MeshLoader.h"
#include "tests/support/TokenWriter.h"

namespace {

/// A grid with normals and texture coordinates, and two triangles for each cell.
MeshSection Grid() {
    constexpr int kColumns = 300, kRows = 200;
    MeshSection mesh;
    for (int i = 0; i < kColumns * kRows; ++i) {
        const auto x = static_cast<float>(i % kColumns), z = static_cast<float>(i / kColumns);
        mesh.positions.push_back({x, 0, z});
        mesh.normals.push_back({0, 1, 0});
        mesh.uvs[0].push_back({x / kColumns, z / kRows});
        if (x < kColumns - 1 && z < kRows - 1) {
            mesh.indexes.insert(mesh.indexes.end(), {i, i + kColumns, i + 1, i + 1, i + kColumns, i + kColumns + 1});
        }
    }
    return mesh;
}

bool Measure(const char* what, double limit, const MeshSection& mesh) {
    const Bytes file = mesh.Write();
    LightQz::RuvoStream stream = file.Stream();
    const auto load = [&] {
        stream.Seek(0);
        LightQz::MeshLoader loader("grid", &stream, true);
        loader.ProceedParsing(0, 0);
        loader.FinishProcess();
        if (loader.GetResult()->VertexCount() != std::ssize(mesh.positions)) {
            std::abort();
        }
        loader.Destroy();
        runtime::ObjectTable::Collect();
    };
    const auto copy = [&] {
        std::vector<uint8_t> bytes = file.all;
        benchmark::DoNotOptimize(bytes.data());
        benchmark::ClobberMemory();
    };
    return WithinRatio(what, limit, load, copy);
}

}  // namespace

int main() {
    // As in the client with its GL device, freed blocks are reused. Otherwise both sides would measure page faults.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);

    MeshSection mesh = Grid();
    const bool rigid = Measure("A mesh of 60,000 vertices", 3, mesh);
    mesh.weights.assign(mesh.positions.size(), {2, 0, 0.5f, 1, 0.5f});
    mesh.bindPoses.resize(50);
    // Bone weights grow from 13 bytes in the file to 32 in the mesh, so this limit is higher.
    const bool skinned = Measure("The same with two bones for each vertex", 4, mesh);
    return rigid && skinned ? 0 : 1;
}
