/*
 * Decodes the parts of a particle-system record and applies the renderer and material parts. The
 * fields carry no tags: flags and modes read earlier decide which fields follow, so reads must
 * keep the stored order, and one missing or extra read shifts all that comes after it. The module
 * readers share small readers for curves, gradients and axes and write straight into the settings.
 * The renderer and material records instead hold their values until `Apply`, so a caller can read
 * first and touch runtime objects later.
 */
#include "resources/loaders/particles/ParticleRecord.h"

#include "data/primitive/PrimitiveFactory.h"
#include "data/shader/ShaderManager.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/Resource.h"
#include "resources/loaders/RelatedResources.h"

namespace LightQz {
namespace {

using runtime::MinMaxCurve;
using runtime::MinMaxGradient;
using runtime::ShapeModule;

// Enums take a short in the stream whatever their size in memory.
template <class Enum>
void ReadShortEnum(RuvoStream& stream, Enum& value) {
    value = static_cast<Enum>(stream.ReadShort());
}

// Curves and gradients.

runtime::AnimationCurve ReadKeyedCurve(RuvoStream& stream) {
    // Bytes of one key: six floats of 4 bytes and one short of 2, 26 in total. It must match what
    // the loop reads.
    constexpr uint32_t kKeySize = 6 * 4 + 2;
    std::vector<runtime::CurveKey> keys(ReadShortCountOrZero(stream, kKeySize));
    for (runtime::CurveKey& key : keys) {
        key.inTangent = stream.ReadFloat();
        key.outTangent = stream.ReadFloat();
        key.inWeight = stream.ReadFloat();
        key.outWeight = stream.ReadFloat();
        key.weighted = stream.ReadShort();
        key.time = stream.ReadFloat();
        key.value = stream.ReadFloat();
    }
    runtime::AnimationCurve curve(std::move(keys));
    // Both modes follow the keys even if there are none, `after` first and then `before`.
    ReadShortEnum(stream, curve.after);
    ReadShortEnum(stream, curve.before);
    return curve;
}

MinMaxCurve ReadMinMaxCurve(RuvoStream& stream) {
    MinMaxCurve curve;
    ReadShortEnum(stream, curve.mode);
    switch (curve.mode) {
        case MinMaxCurve::Mode::Constant: curve.constantMax = stream.ReadFloat(); break;
        case MinMaxCurve::Mode::Curve:
        case MinMaxCurve::Mode::TwoCurves:
            // One multiplier serves both curves. The maximum comes first, so `Curve` reads one
            // keyed curve into `curveMax` and `TwoCurves` reads a second one into `curveMin`.
            curve.multiplier = stream.ReadFloat();
            curve.curveMax = ReadKeyedCurve(stream);
            if (curve.mode == MinMaxCurve::Mode::TwoCurves) {
                curve.curveMin = ReadKeyedCurve(stream);
            }
            break;
        case MinMaxCurve::Mode::TwoConstants:
            curve.constantMax = stream.ReadFloat();
            curve.constantMin = stream.ReadFloat();
            break;
    }
    return curve;
}

runtime::Gradient ReadKeyedGradient(RuvoStream& stream) {
    using runtime::Gradient;
    Gradient gradient;
    gradient.mode = stream.ReadBool() ? Gradient::Mode::Fixed : Gradient::Mode::Blend;
    std::vector<Gradient::AlphaKey> alphas(ReadShortCountOrZero(stream, 2 * 4));
    for (Gradient::AlphaKey& key : alphas) {
        // Braces evaluate their parts from left to right, so the first float read goes to the
        // first member. As arguments of an ordinary call, the reads would have no fixed order.
        key = {stream.ReadFloat(), stream.ReadFloat()};
    }
    gradient.SetAlphaKeys(std::move(alphas));
    std::vector<Gradient::ColorKey> colors(ReadShortCountOrZero(stream, 4 * 4));
    for (Gradient::ColorKey& key : colors) {
        // A key stores four floats, 16 bytes. The last colour component is set to 0 and not read,
        // as alpha has its own keys.
        key = {stream.ReadFloat(), {stream.ReadFloat(), stream.ReadFloat(), stream.ReadFloat(), 0}};
    }
    gradient.SetColorKeys(std::move(colors));
    return gradient;
}

/// Unlike curves, colours store the minimum first.
MinMaxGradient ReadMinMaxGradient(RuvoStream& stream) {
    MinMaxGradient color;
    ReadShortEnum(stream, color.mode);
    switch (color.mode) {
        // `TwoColors` reads the minimum and falls through to the maximum, while `Color` reads only
        // the maximum. The gradient cases below work the same way, and `RandomColor` is stored as
        // a single gradient.
        case MinMaxGradient::Mode::TwoColors: color.colorMin = stream.ReadNativeColor(); [[fallthrough]];
        case MinMaxGradient::Mode::Color: color.colorMax = stream.ReadNativeColor(); break;
        case MinMaxGradient::Mode::TwoGradients: color.gradientMin = ReadKeyedGradient(stream); [[fallthrough]];
        case MinMaxGradient::Mode::Gradient:
        case MinMaxGradient::Mode::RandomColor: color.gradientMax = ReadKeyedGradient(stream); break;
    }
    return color;
}

// The flag picks the layout: three curves for x, y and z, or a single one in `all`. The fields of
// the other layout keep what they held.
void ReadAxisCurves(RuvoStream& stream, runtime::AxisCurves& curves) {
    curves.separateAxes = stream.ReadBool();
    if (curves.separateAxes) {
        curves.x = ReadMinMaxCurve(stream);
        curves.y = ReadMinMaxCurve(stream);
        curves.z = ReadMinMaxCurve(stream);
    } else {
        curves.all = ReadMinMaxCurve(stream);
    }
}

// Modules.

/// Reads a module's flag and returns whether its values follow.
template <class Module>
bool ReadEnabled(RuvoStream& stream, Module& module) {
    module.enabled = stream.ReadBool();
    return module.enabled;
}

// This module has no enabled flag. Its length still varies, because the curves, the axis values
// and the colour each depend on their own mode or flag.
void ReadMainModule(RuvoStream& stream, runtime::MainModule& main) {
    main.duration = stream.ReadFloat();
    main.loop = stream.ReadBool();
    main.prewarm = stream.ReadBool();
    main.startDelay = ReadMinMaxCurve(stream);
    main.startLifetime = ReadMinMaxCurve(stream);
    main.startSpeed = ReadMinMaxCurve(stream);
    ReadAxisCurves(stream, main.startSize);
    ReadAxisCurves(stream, main.startRotation);
    main.startColor = ReadMinMaxGradient(stream);
    main.gravityModifier = ReadMinMaxCurve(stream);
    ReadShortEnum(stream, main.simulationSpace);
    main.simulationSpeed = stream.ReadFloat();
    main.useUnscaledTime = stream.ReadBool();
    ReadShortEnum(stream, main.scalingMode);
    main.playOnAwake = stream.ReadBool();
    main.emitterVelocityMode = stream.ReadShort();
    main.maxParticles = stream.ReadShort();
    main.useAutoRandomSeed = stream.ReadBool();
}

void ReadEmissionModule(RuvoStream& stream, runtime::EmissionModule& emission) {
    // One burst is a float, two shorts, an int and a float: 4 + 2 + 2 + 4 + 4 = 16 bytes.
    constexpr uint32_t kBurstSize = 16;
    emission.rateOverTime = ReadMinMaxCurve(stream);
    emission.rateOverDistance = ReadMinMaxCurve(stream);
    emission.bursts.resize(ReadShortCountOrZero(stream, kBurstSize));
    for (runtime::EmissionModule::Burst& burst : emission.bursts) {
        burst.time = stream.ReadFloat();
        burst.minCount = stream.ReadShort();
        burst.maxCount = stream.ReadShort();
        burst.cycleCount = stream.ReadInt();
        burst.repeatInterval = stream.ReadFloat();
    }
}

void ReadSweep(RuvoStream& stream, ShapeModule::Sweep& sweep) {
    using Mode = ShapeModule::Sweep::Mode;
    ReadShortEnum(stream, sweep.mode);
    // Only these two modes store a speed curve; for the others, `spread` follows the mode
    // directly.
    if (sweep.mode == Mode::Loop || sweep.mode == Mode::PingPong) {
        sweep.speed = ReadMinMaxCurve(stream);
    }
    sweep.spread = stream.ReadFloat();
}

/// Reads the fields that follow the kind. Returns false for a kind that the runtime does not have.
bool ReadShapeModule(RuvoStream& stream, ShapeModule::Kind kind, ShapeModule& shape) {
    using enum ShapeModule::Kind;
    switch (kind) {
        case Sphere:
        case Hemisphere:
            shape.radius = stream.ReadFloat();
            shape.radiusThickness = stream.ReadFloat();
            break;
        // A cone stores its length between the arc and the sweep, which a circle lacks, so the two
        // cases can't share their reads.
        case Cone:
        case ConeVolume:
            shape.angle = stream.ReadFloat();
            shape.radius = stream.ReadFloat();
            shape.arc = stream.ReadFloat();
            shape.length = stream.ReadFloat();
            ReadSweep(stream, shape.arcSweep);
            shape.radiusThickness = stream.ReadFloat();
            break;
        case Circle:
            shape.radius = stream.ReadFloat();
            shape.arc = stream.ReadFloat();
            ReadSweep(stream, shape.arcSweep);
            shape.radiusThickness = stream.ReadFloat();
            break;
        case Box:
        case BoxShell:
        case BoxEdge: shape.scale = stream.ReadVector3(); break;
        case SingleSidedEdge:
            shape.radius = stream.ReadFloat();
            ReadSweep(stream, shape.radiusSweep);
            break;
        // Leaves before `kind` is set and without reading further. The length of an unknown layout
        // can't be told, so the stream is not at the start of the next module and the caller must
        // give up the record.
        default: return false;
    }
    shape.kind = kind;
    shape.alignToDirection = stream.ReadBool();
    shape.randomDirectionAmount = stream.ReadFloat();
    shape.sphericalDirectionAmount = stream.ReadFloat();
    return true;
}

// Each of the five modules is a flag, followed by its values only when the flag is on. A disabled
// module keeps its other settings as they were.
void ReadLifetimeModules(RuvoStream& stream, runtime::ParticleSettings& settings) {
    if (runtime::VelocityModule& velocity = settings.velocityOverLifetime; ReadEnabled(stream, velocity)) {
        ReadShortEnum(stream, velocity.space);
        velocity.x = ReadMinMaxCurve(stream);
        velocity.y = ReadMinMaxCurve(stream);
        velocity.z = ReadMinMaxCurve(stream);
    }
    if (runtime::LimitVelocityModule& limit = settings.limitVelocity; ReadEnabled(stream, limit)) {
        limit.separateAxes = stream.ReadBool();
        limit.limit = ReadMinMaxCurve(stream);
        limit.dampen = stream.ReadFloat();
    }
    if (ReadEnabled(stream, settings.colorOverLifetime)) {
        settings.colorOverLifetime.color = ReadMinMaxGradient(stream);
    }
    // The order of this list is the order in the stream: size, then rotation.
    for (runtime::AxisModule* module : {&settings.sizeOverLifetime, &settings.rotationOverLifetime}) {
        if (ReadEnabled(stream, *module)) {
            ReadAxisCurves(stream, module->values);
        }
    }
}

void ReadTextureSheetModule(RuvoStream& stream, runtime::TextureSheetModule& sheet) {
    sheet.tilesX = stream.ReadInt();
    sheet.tilesY = stream.ReadInt();
    // A byte of 1 means a single row. Any other value turns `singleRow` off, and then neither the
    // random flag nor the row number is stored.
    sheet.singleRow = stream.ReadOneByte() == 1;
    if (sheet.singleRow) {
        sheet.useRandomRow = stream.ReadBool();
        if (!sheet.useRandomRow) {
            sheet.rowIndex = stream.ReadOneByte();
        }
    }
    sheet.frameOverTime = ReadMinMaxCurve(stream);
    sheet.startFrame = ReadMinMaxCurve(stream);
    sheet.cycleCount = stream.ReadInt();
    sheet.flipU = stream.ReadFloat();
    sheet.flipV = stream.ReadFloat();
}

}  // namespace

// Gives the text for the log: type 7 becomes "ConeShell", and a number not listed here is shown as
// digits.
std::string UnsupportedEmitShape::Name() const {
    switch (type) {
        case 1: return "SphereShell";
        case 3: return "HemisphereShell";
        case 7: return "ConeShell";
        case 9: return "ConeVolumeShell";
        case 11: return "CircleEdge";
        case kDonut: return "Donut";
        default: return std::to_string(type);
    }
}

// Main and emission have no flag and are read first, then shape, the lifetime modules and the
// texture sheet. An unsupported shape ends the read at once, when the first two modules are
// already written and the later ones are still unread.
std::optional<UnsupportedEmitShape> ReadParticleModules(RuvoStream& stream, runtime::ParticleSettings& settings) {
    ReadMainModule(stream, settings.main);
    ReadEmissionModule(stream, settings.emission);
    if (ReadEnabled(stream, settings.shape)) {
        // Kept as a number, since an unsupported type may have no enumerator and is passed on for
        // the log.
        const int32_t type = stream.ReadShort();
        if (!ReadShapeModule(stream, static_cast<ShapeModule::Kind>(type), settings.shape)) {
            return UnsupportedEmitShape{type};
        }
    }
    ReadLifetimeModules(stream, settings);
    if (ReadEnabled(stream, settings.textureSheet)) {
        ReadTextureSheetModule(stream, settings.textureSheet);
    }
    return std::nullopt;
}

// The renderer.

void ParticleRendererRecord::Read(RuvoStream& stream) {
    rendererEnable = stream.ReadBool();
    // A disabled renderer stores nothing more, so the material record begins right after this
    // flag.
    if (!rendererEnable) {
        return;
    }
    ReadShortEnum(stream, renderMode);
    // A mesh stores its name and id, the other modes three floats, and `None` neither.
    if (renderMode == Renderer::Mode::Mesh) {
        meshName = stream.ReadString();
        shootModelResID = stream.ReadInt();
    } else if (renderMode != Renderer::Mode::None) {
        normalDirection = stream.ReadFloat();
        minParticleSize = stream.ReadFloat();
        maxParticleSize = stream.ReadFloat();
    }
    // A second choice by mode. `Stretch` thus reads three floats above and three here, six before
    // the sort mode, while `Billboard` reads three floats and a short.
    if (renderMode == Renderer::Mode::Mesh || renderMode == Renderer::Mode::Billboard) {
        ReadShortEnum(stream, renderAlignment);
    } else if (renderMode == Renderer::Mode::Stretch) {
        cameraVelocityScale = stream.ReadFloat();
        lengthScale = stream.ReadFloat();
        velocityScale = stream.ReadFloat();
    }
    ReadShortEnum(stream, sortMode);
    sortingFudge = stream.ReadFloat();
    pivot = stream.ReadVector3();
}

void ParticleRendererRecord::Apply(Renderer& renderer) const {
    renderer.SetEnabled(rendererEnable);
    // `Read` filled no other field in this case, so copying them would overwrite the renderer's
    // values with ones that did not come from the stream.
    if (!rendererEnable) {
        return;
    }
    renderer.renderMode = renderMode;
    renderer.alignment = renderAlignment;
    renderer.normalDirection = normalDirection;
    renderer.minParticleSize = minParticleSize;
    renderer.maxParticleSize = maxParticleSize;
    renderer.cameraVelocityScale = cameraVelocityScale;
    renderer.lengthScale = lengthScale;
    renderer.velocityScale = velocityScale;
    renderer.sortMode = sortMode;
    renderer.sortingFudge = sortingFudge;
    renderer.pivot = pivot;
}

runtime::Mesh* ParticleRendererRecord::FindPrimitive(const runtime::ParticleSystem& system) const {
    const eMeshType type = MeshType::NameToType(meshName);
    // `eNormalMesh` counts as a name without a built-in mesh, so it is logged and gives null.
    if (type == eMeshType::eNormalMesh) {
        LDebug::Error(GetPSPath(system) + " ，ParticleLoader.Load Invalid，meshName = " + meshName);
        return nullptr;
    }
    return PrimitiveFactory::GetPrimitive(type);
}

void ParticleRendererRecord::LogMissingMesh(const runtime::ParticleSystem& system) const {
    LDebug::Error(GetPSPath(system) + " ，ParticleLoader.Load Invalid ShootModelResource，meshName = " + meshName +
                  "， id = " + std::to_string(shootModelResID));
}

// The material.

void ParticleMaterialRecord::Read(RuvoStream& stream) {
    // The shader is looked up by `shaderid`; `shaderName` only appears in the error message.
    matName = stream.ReadString();
    shaderName = stream.ReadString();
    shaderid = stream.ReadInt();
    bUseTexture = stream.ReadBool();
    if (bUseTexture) {
        texName = stream.ReadString();
        texResID = stream.ReadInt();
        mainTextureOffset = stream.ReadVector2();
        mainTextureScale = stream.ReadVector2();
    }
    // Stored with or without a texture, so these reads stay outside the block.
    matBaseColor = stream.ReadVector4();
    matMutiplier = stream.ReadFloat();
}

runtime::Shader* ParticleMaterialRecord::FindShader() const {
    runtime::Shader* shader = ShaderManager::Inst->GetShader(shaderid);
    if (shader == nullptr) {
        LDebug::Error("ParticleLoader.LoadMaterial Shader = null , " + matName + " , " + shaderName + " , " +
                      std::to_string(shaderid));
    }
    return shader;
}

// The material has only its shader and name until values are applied. The caller owns it;
// `ParticleLoader::Load` destroys it once the renderer has its own.
runtime::Material* ParticleMaterialRecord::NewMaterial() const {
    runtime::Material* material = runtime::Make<runtime::Material>(FindShader());
    material->SetName(matName);
    return material;
}

void ParticleMaterialRecord::Apply(runtime::Material& material, const RelatedResources* resources) const {
    // Static, so the names are turned into ids on the first call only and reused by later ones.
    static const int32_t textureId = runtime::Shader::Id("_MainTex"), tintId = runtime::Shader::Id("_TintColor"),
                         multiplierId = runtime::Shader::Id("_MMultiplier");
    runtime::PropertyBlock& values = material.Values();
    if (bUseTexture) {
        // A null list is treated like an id that isn't in it: an error is logged, the texture is
        // not set, and the offset and scale below are still written.
        if (const auto resource = resources != nullptr ? resources->Find(texResID) : nullptr) {
            runtime::Object* content = SharedContentOf(*resource);
            values.SetTexture(textureId, dynamic_cast<runtime::Texture*>(content));
        } else {
            LDebug::Error("ParticleLoader.LoadMaterial Invalid TextureResource " + texName +
                          ", id = " + std::to_string(texResID));
        }
        values.SetTextureOffset(textureId, mainTextureOffset);
        values.SetTextureScale(textureId, mainTextureScale);
    }
    values.SetVector(tintId, matBaseColor);
    values.SetFloat(multiplierId, matMutiplier);
}

std::string GetPSPath(const runtime::ParticleSystem& system) {
    return system.GetNode().Path();
}

}  // namespace LightQz
