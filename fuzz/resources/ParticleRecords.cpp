// A particle-system record. Both of its readers must give the same verdict. A system that they accept is simulated for
// a few frames on a moving node, and every mesh that is built for it must hold only finite numbers.

#include <algorithm>
#include <cmath>

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/particles/ParticleLoader.h"
#include "resources/loaders/particles/ParticleSystemData.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Camera.h"

namespace {

// Runs both readers over the same stream, one after the other, and compares their verdicts. If
// they accept the record, the data of the first one fills a master node, and a clone of that is
// simulated and checked after each frame. Clock, random numbers and frame loop are global, so
// ReadParticleRecord puts them into a known state before anything is read, which makes a run
// repeatable.
bool IsFiniteChannel(const runtime::Mesh& mesh, runtime::MeshChannel channel) {
    const std::span<const std::byte> bytes = mesh.Bytes(channel);
    return std::ranges::all_of(std::span(reinterpret_cast<const float*>(bytes.data()), bytes.size() / sizeof(float)),
                               [](float value) { return std::isfinite(value); });
}

void SimulateParticles(runtime::ParticleSystem& system) {
    using enum runtime::MeshChannel;
    // Thousands of particles would only slow the search down.
    int32_t& maxParticles = system.EditSettings().main.maxParticles;
    // Only lowers the limit: 5000 becomes 40, while 10 stays 10.
    maxParticles = std::min(maxParticles, 40);
    runtime::Node* camera = runtime::Node::Create("camera");
    camera->SetTag("MainCamera");
    camera->Add<runtime::Camera>();
    camera->Transform().SetPosition({0, 0, -10});

    system.GetNode().SetActive(true);
    system.Play();
    // The node moves in the frame of zero seconds too, so a speed taken as distance over time
    // would divide by zero there.
    for (const double seconds : {0.02, 0.0, 0.3, 0.3}) {
        system.Transform().Translate({0.5f, 0, 0});
        runtime::Time::Advance(seconds);
        runtime::FrameLoop::Frame();
        if (const runtime::Mesh* mesh = system.GetRenderer()->MeshToDraw()) {
            for (const runtime::MeshChannel channel : {Positions, Normals, Colors, Uv0}) {
                FuzzedSection::Require(IsFiniteChannel(*mesh, channel));
            }
            FuzzedSection::Require(mesh->TrianglesToDraw().size() == mesh->Triangles().size());
        }
    }
}

template <class Read>
bool IsAcceptedRecord(LightQz::RuvoStream& stream, Read read) {
    // Each reader must start at the beginning, wherever the one before it stopped.
    stream.Seek(0);
    const uint32_t shortReads = stream.ShortReads();
    try {
        // Running past the end counts as a rejection even if the reader returns true. Comparing
        // with the count from the start blames a reader only for its own short reads: if it stood
        // at 2, it must still be 2.
        return read() && stream.ShortReads() == shortReads;
    } catch (const runtime::Error&) {
        return false;
    }
}

void ReadParticleRecord(std::span<const uint8_t> bytes) {
    using runtime::Node;
    using runtime::ParticleSystem;
    FuzzedSection input(bytes);
    runtime::Time::Freeze();
    runtime::Random::Seed(1);
    runtime::FrameLoop::Reset();

    Node* direct = Node::CreateTemplate();
    LightQz::ParticleSystemData data;
    const bool accepted = IsAcceptedRecord(input.stream, [&] { return data.Load(input.stream); });
    FuzzedSection::Require(accepted == IsAcceptedRecord(input.stream, [&] {
                               return LightQz::ParticleLoader::Load(ParticleSystem::AddTo(*direct), input.stream,
                                                                    nullptr);
                           }));
    if (accepted) {
        Node* master = Node::Create("master");
        // The master stays inactive, and so does its clone until SimulateParticles activates it,
        // when its settings and meshes are in place.
        master->SetActive(false);
        data.Instantiate(ParticleSystem::AddTo(*master));
        ParticleSystem& system = *runtime::Clone(master)->Get<ParticleSystem>();
        // Any mesh number gives a quad, so no other resource has to be loaded.
        data.SetRelativeResource(system, {},
                                 [](int32_t) { return runtime::Mesh::Primitive(runtime::Mesh::Kind::Quad); });
        SimulateParticles(system);
    }
    data.Destroy();
    runtime::Destroy(direct);
    runtime::FrameLoop::Reset();
    runtime::Time::Thaw();
}

const FuzzTarget kParticleRecordsTarget("ParticleRecords", &ReadParticleRecord);

}  // namespace
