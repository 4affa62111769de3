/*
 * Registers the particle settings with the type system, one `Describe` overload for each enum or
 * struct. An overload sets the registered name and then chains pairs of a string and an enum value
 * or member pointer. The strings are independent of the C++ identifiers, so renaming a member does
 * not rename its entry, and a new member stays unregistered until it is added here. No value is
 * checked or limited at this point, which is why the code that uses the settings applies `Within`
 * and `Bounded` itself.
 */
#include "runtime/particles/ParticleModules.h"

namespace runtime {

// `EmitterPose` tests only for `World`, so `Custom` takes the same path there as `Local`.
void Describe(TypeInfo<ParticleSpace>& type) {
    using enum ParticleSpace;
    type.Name("NativeEngine.ParticleSpace").Value("Local", Local).Value("World", World).Value("Custom", Custom);
}

// All four curves are registered whatever the value of `separateAxes`, so switching it does not
// change the set of fields.
void Describe(TypeInfo<AxisCurves>& type) {
    type.Name("NativeEngine.AxisCurves")
        .Field("separateAxes", &AxisCurves::separateAxes)
        .Field("all", &AxisCurves::all)
        .Field("x", &AxisCurves::x)
        .Field("y", &AxisCurves::y)
        .Field("z", &AxisCurves::z);
}

// `Hierarchy` and `Local` scale the whole effect, by `Scale()` and `LocalScale()` of the
// transform. `Shape` fills only `shapeScale`, so start positions spread out while sizes and speeds
// keep a scale of 1.
void Describe(TypeInfo<MainModule::Scaling>& type) {
    using enum MainModule::Scaling;
    type.Name("NativeEngine.ParticleScaling").Value("Hierarchy", Hierarchy).Value("Local", Local).Value("Shape", Shape);
}

// `simulationSpace` and `scalingMode` are the two fields from which `EmitterPose` derives its
// matrices.
void Describe(TypeInfo<MainModule>& type) {
    type.Name("NativeEngine.MainModule")
        .Field("duration", &MainModule::duration)
        .Field("loop", &MainModule::loop)
        .Field("prewarm", &MainModule::prewarm)
        .Field("startDelay", &MainModule::startDelay)
        .Field("startLifetime", &MainModule::startLifetime)
        .Field("startSpeed", &MainModule::startSpeed)
        .Field("startSize", &MainModule::startSize)
        .Field("startRotation", &MainModule::startRotation)
        .Field("startColor", &MainModule::startColor)
        .Field("gravityModifier", &MainModule::gravityModifier)
        .Field("simulationSpace", &MainModule::simulationSpace)
        .Field("simulationSpeed", &MainModule::simulationSpeed)
        .Field("useUnscaledTime", &MainModule::useUnscaledTime)
        .Field("scalingMode", &MainModule::scalingMode)
        .Field("playOnAwake", &MainModule::playOnAwake)
        .Field("emitterVelocityMode", &MainModule::emitterVelocityMode)
        .Field("maxParticles", &MainModule::maxParticles)
        .Field("useAutoRandomSeed", &MainModule::useAutoRandomSeed);
}

// Nested types are registered under flat names, here without a trace of `EmissionModule`.
void Describe(TypeInfo<EmissionModule::Burst>& type) {
    type.Name("NativeEngine.ParticleBurst")
        .Field("time", &EmissionModule::Burst::time)
        .Field("minCount", &EmissionModule::Burst::minCount)
        .Field("maxCount", &EmissionModule::Burst::maxCount)
        .Field("cycleCount", &EmissionModule::Burst::cycleCount)
        .Field("repeatInterval", &EmissionModule::Burst::repeatInterval);
}

void Describe(TypeInfo<EmissionModule>& type) {
    type.Name("NativeEngine.EmissionModule")
        .Field("rateOverTime", &EmissionModule::rateOverTime)
        .Field("rateOverDistance", &EmissionModule::rateOverDistance)
        .Field("bursts", &EmissionModule::bursts);
}

// A new kind needs an entry here and a case in `EmitterShape::PlaceOnShape`. Without the case, its
// particles start at the origin and head along +z.
void Describe(TypeInfo<ShapeModule::Kind>& type) {
    using enum ShapeModule::Kind;
    type.Name("NativeEngine.ParticleShapeKind")
        .Value("Sphere", Sphere)
        .Value("Hemisphere", Hemisphere)
        .Value("Cone", Cone)
        .Value("Box", Box)
        .Value("ConeVolume", ConeVolume)
        .Value("Circle", Circle)
        .Value("SingleSidedEdge", SingleSidedEdge)
        .Value("BoxShell", BoxShell)
        .Value("BoxEdge", BoxEdge);
}

// After 1.25 passes, `Loop` is at 0.25 and `PingPong` at 0.75 on its way back. `BurstSpread`
// places a burst of 4 at 0, 1/3, 2/3 and 1 on an open arc, but at 0, 0.25, 0.5 and 0.75 on a full
// circle, where 0 and 1 coincide. Births outside a burst fall back to a random place.
void Describe(TypeInfo<ShapeModule::Sweep::Mode>& type) {
    using enum ShapeModule::Sweep::Mode;
    type.Name("NativeEngine.ParticleSweepMode")
        .Value("Random", Random)
        .Value("Loop", Loop)
        .Value("PingPong", PingPong)
        .Value("BurstSpread", BurstSpread);
}

// `speed` counts passes per second. `spread` is the distance between snap points as a fraction of
// the arc or edge: with 0.25, a fraction of 0.6 snaps down to 0.5. Values up to 0.0001 turn
// snapping off.
void Describe(TypeInfo<ShapeModule::Sweep>& type) {
    type.Name("NativeEngine.ParticleSweep")
        .Field("mode", &ShapeModule::Sweep::mode)
        .Field("speed", &ShapeModule::Sweep::speed)
        .Field("spread", &ShapeModule::Sweep::spread);
}

// `EmitterShape` limits `angle` to 0 to 90 degrees, `arc` to 0 to 360 and `radiusThickness` to 0
// to 1, where 0 means the rim or surface and 1 the full area or volume. `SingleSidedEdge` reads
// `radiusSweep`, and the other kinds use `arcSweep`.
void Describe(TypeInfo<ShapeModule>& type) {
    type.Name("NativeEngine.ShapeModule")
        .Field("enabled", &ShapeModule::enabled)
        .Field("kind", &ShapeModule::kind)
        .Field("scale", &ShapeModule::scale)
        .Field("radius", &ShapeModule::radius)
        .Field("radiusThickness", &ShapeModule::radiusThickness)
        .Field("angle", &ShapeModule::angle)
        .Field("arc", &ShapeModule::arc)
        .Field("length", &ShapeModule::length)
        .Field("arcSweep", &ShapeModule::arcSweep)
        .Field("radiusSweep", &ShapeModule::radiusSweep)
        .Field("alignToDirection", &ShapeModule::alignToDirection)
        .Field("randomDirectionAmount", &ShapeModule::randomDirectionAmount)
        .Field("sphericalDirectionAmount", &ShapeModule::sphericalDirectionAmount);
}

void Describe(TypeInfo<VelocityModule>& type) {
    type.Name("NativeEngine.VelocityModule")
        .Field("enabled", &VelocityModule::enabled)
        .Field("space", &VelocityModule::space)
        .Field("x", &VelocityModule::x)
        .Field("y", &VelocityModule::y)
        .Field("z", &VelocityModule::z);
}

void Describe(TypeInfo<LimitVelocityModule>& type) {
    type.Name("NativeEngine.LimitVelocityModule")
        .Field("enabled", &LimitVelocityModule::enabled)
        .Field("separateAxes", &LimitVelocityModule::separateAxes)
        .Field("limit", &LimitVelocityModule::limit)
        .Field("dampen", &LimitVelocityModule::dampen);
}

void Describe(TypeInfo<ColorModule>& type) {
    type.Name("NativeEngine.ColorModule").Field("enabled", &ColorModule::enabled).Field("color", &ColorModule::color);
}

void Describe(TypeInfo<AxisModule>& type) {
    type.Name("NativeEngine.AxisModule").Field("enabled", &AxisModule::enabled).Field("values", &AxisModule::values);
}

// While `enabled` is set, `MeshBuilder` rewrites the uvs of all quads in every build, since each
// particle may show a different tile.
void Describe(TypeInfo<TextureSheetModule>& type) {
    type.Name("NativeEngine.TextureSheetModule")
        .Field("enabled", &TextureSheetModule::enabled)
        .Field("tilesX", &TextureSheetModule::tilesX)
        .Field("tilesY", &TextureSheetModule::tilesY)
        .Field("singleRow", &TextureSheetModule::singleRow)
        .Field("useRandomRow", &TextureSheetModule::useRandomRow)
        .Field("rowIndex", &TextureSheetModule::rowIndex)
        .Field("frameOverTime", &TextureSheetModule::frameOverTime)
        .Field("startFrame", &TextureSheetModule::startFrame)
        .Field("cycleCount", &TextureSheetModule::cycleCount)
        .Field("flipU", &TextureSheetModule::flipU)
        .Field("flipV", &TextureSheetModule::flipV);
}

// This is the root that ties the modules together. A new module needs its own overload above and a
// field here.
void Describe(TypeInfo<ParticleSettings>& type) {
    type.Name("NativeEngine.ParticleSettings")
        .Field("main", &ParticleSettings::main)
        .Field("emission", &ParticleSettings::emission)
        .Field("shape", &ParticleSettings::shape)
        .Field("velocityOverLifetime", &ParticleSettings::velocityOverLifetime)
        .Field("limitVelocity", &ParticleSettings::limitVelocity)
        .Field("colorOverLifetime", &ParticleSettings::colorOverLifetime)
        .Field("sizeOverLifetime", &ParticleSettings::sizeOverLifetime)
        .Field("rotationOverLifetime", &ParticleSettings::rotationOverLifetime)
        .Field("textureSheet", &ParticleSettings::textureSheet);
}

}  // namespace runtime
