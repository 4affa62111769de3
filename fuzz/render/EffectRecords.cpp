// The record of a trail, smoke trail, bolt, beam, chain or billboard, which is instantiated and run for a few frames.
// If all its settings are numbers of a size whose products do not overflow, its meshes and transforms must stay finite.

#include <algorithm>
#include <cstdlib>

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "kernel/config/GlobalConfig.h"
#include "render/camera/RenderSingleton.h"
#include "render/effects/trails/ChainBehaviour.h"
#include "render/effects/trails/LinkLinesBehaviour.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/OutterScriptHelper.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Random.h"
#include "runtime/frame/FrameLoop.h"

using namespace LightQz;

namespace {

struct EffectKind {
    int32_t token;
    const char* type;
};
constexpr EffectKind kEffectKinds[] = {
    {544, "LightQz.RenderSystem.SpeEffect.EffectMaterilBehaviour"},
    {545, "LightQz.RenderSystem.BillBoardBehaviour"},
    {546, "LightQz.RenderSystem.SpeEffect.TrailBehaviour"},
    {547, "LightQz.RenderSystem.SpeEffect.LightingBoltBehaviour"},
    {548, "LightQz.RenderSystem.SpeEffect.LinkTargetBehaviour"},
    {550, "LightQz.CommonSystem.Proxy.Component.ChainBehaviour"},
    {551, "LightQz.RenderSystem.SpeEffect.SmokeTrailBehaviour"},
};

/// Whether all floats in a value of this type, or in the fields of an object, are between -1e9 and 1e9.
bool IsModerate(const runtime::Type& type, void* address) {
    if (&type == &runtime::TypeOf<float>()) {
        return std::abs(*static_cast<float*>(address)) < 1e9f;
    }
    for (std::size_t i = 0; type.GetKind() == runtime::Type::Kind::List && i < type.Count(address); ++i) {
        if (!IsModerate(type.Element(), type.At(address, i))) {
            return false;
        }
    }
    return std::ranges::all_of(type.Fields(), [address](const runtime::Field& field) {
        if (void* member = field.Address(address)) {
            return IsModerate(field.ValueType(), member);
        }
        const std::shared_ptr<void> value = field.ValueType().MakeValue();
        field.Load(address, value.get());
        return IsModerate(field.ValueType(), value.get());
    });
}

void RequireFinite(std::span<const std::byte> bytes) {
    const std::span floats(reinterpret_cast<const float*>(bytes.data()), bytes.size() / sizeof(float));
    if (!std::ranges::all_of(floats, [](float value) { return std::isfinite(value); })) {
        std::abort();
    }
}

void RequireFinite(const runtime::Node& node) {
    RequireFinite(std::as_bytes(std::span(node.Transform().World().m)));
    const auto* filter = node.Get<runtime::MeshFilter>();
    if (const runtime::Mesh* mesh = filter != nullptr ? filter->SharedMesh() : nullptr) {
        for (uint32_t channel = 0; channel < static_cast<uint32_t>(runtime::MeshChannel::Triangles); ++channel) {
            RequireFinite(mesh->Bytes(static_cast<runtime::MeshChannel>(channel)));
        }
        if (mesh->TrianglesToDraw() != mesh->Triangles()) {
            std::abort();
        }
    }
}

/// Reads values for some of the script's number and flag fields. They are chosen by index, because random bytes would
/// hardly ever spell a field's name.
void ReadScriptFields(RuvoStream& stream, ReflectionConstructor& script) {
    const std::vector<runtime::Field>& fields = script.tScriptType->Fields();
    for (int left = stream.ReadOneByte() % 8; left > 0; --left) {
        const runtime::Field& field = fields[stream.ReadOneByte() % fields.size()];
        switch (field.ValueType().GetKind()) {
            case runtime::Type::Kind::Bool: script.vScriptFields.push_back({&field, stream.ReadBool()}); break;
            case runtime::Type::Kind::Integer: script.vScriptFields.push_back({&field, stream.ReadInt()}); break;
            case runtime::Type::Kind::Float: script.vScriptFields.push_back({&field, stream.ReadFloat()}); break;
            default: break;
        }
    }
}

/// Each byte of `moves` is one frame: two bits for the step along each axis, and two for the frame's duration.
void RunEffect(runtime::Node& node, std::span<const uint8_t> moves) {
    auto* effect = node.Get<RuvoBehaviour>();
    const bool moderate = effect != nullptr && IsModerate(effect->ExactType(), dynamic_cast<void*>(effect));
    node.SetActive(true);
    runtime::Vec3 position;
    for (const uint8_t move : moves) {
        constexpr float kSteps[] = {0, 0.5f, -0.5f, 3}, kSeconds[] = {0.03f, 0, 0.001f, 0.6f};
        position += {kSteps[move & 3], kSteps[move >> 2 & 3], kSteps[move >> 4 & 3]};
        node.Transform().SetPosition(position);
        if (auto* lines = node.Get<LinkLinesBehaviour>()) {
            lines->destPos = position;
        } else if (auto* chain = node.Get<ChainBehaviour>()) {
            chain->destPos = position;
        }
        runtime::Time::Advance(kSeconds[move >> 6]);
        GlobalConfig::_UpdateTime();
        runtime::FrameLoop::Frame();
        if (moderate) {
            RequireFinite(node);
        }
    }
}

/// An empty scene with a stopped clock and the main world's camera, for the time of one input.
struct EffectScene {
    EffectScene() {
        runtime::Random::Seed(1);
        runtime::Time::Freeze(1);
        RenderSingleton::Inst = &render;
        const auto world = std::make_shared<CameraWorld>(eWorldType::eTrueWorld);
        world->Init();
        render.AddCameraWorld(world);
    }
    ~EffectScene() {
        runtime::FrameLoop::Reset();
        RenderSingleton::Inst = nullptr;
        GlobalConfig::ResetClock();
        runtime::Time::Thaw();
    }
    RenderSingleton render;
};

void ReadEffectRecord(std::span<const uint8_t> bytes) {
    constexpr std::size_t kFrames = 6;
    if (bytes.size() <= kFrames) {
        return;
    }
    // Half of the inputs pair the constructor with the script of another one.
    const uint8_t choice = bytes[kFrames];
    const auto kindOf = [](int index) { return kEffectKinds[index % std::size(kEffectKinds)]; };
    const auto constructor = OutterScriptHelper::GetSpecialConstructor(kindOf(choice).token);
    constructor->reflectData.tScriptType = runtime::Types::Find(kindOf(choice < 128 ? choice : choice / 8).type);
    RuvoStream stream(std::vector(bytes.begin() + kFrames + 1, bytes.end()), true);
    ReadScriptFields(stream, constructor->reflectData);
    if (!constructor->LoadData(stream) || stream.ShortReads() > 0) {
        return;  // The template loader rejects such a record.
    }

    const EffectScene scene;
    InstantiatedObjects master;
    master.templateRoot = runtime::Node::Create("effect");
    master.templateRoot->SetActive(false);
    master.dInstantiatedObjects[constructor->nParentId] = &master.templateRoot->Transform();
    constructor->Instantiate(*master.templateRoot, {}, master);
    const InstantiatedObjects instance = master.Clone();
    constructor->SetDataToInstantiate(instance);
    RunEffect(*instance.templateRoot, bytes.first(kFrames));
}

const FuzzTarget kEffectRecordsTarget("EffectRecords", &ReadEffectRecord);

}  // namespace
