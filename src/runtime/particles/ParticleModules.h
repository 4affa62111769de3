#pragma once

#include <vector>

#include "runtime/particles/ParticleValues.h"

// The settings of a particle system, one record for each module. The enumerations have the numbers that templates
// store. Times are in seconds. Rotations of particles are in radians, and the angles of shapes in degrees.

namespace runtime {

/// `Custom` acts like `Local`, because no data names a transform for it.
enum class ParticleSpace : int32_t { Local, World, Custom };

/// One value for all axes, or one for each.
struct AxisCurves {
    bool separateAxes = false;
    MinMaxCurve all, x, y, z;
};

/// The timing of the system and the start values of particles. Its curves run over the duration.
struct MainModule {
    /// What scales the effect: the node's world scale, its local scale, or the world scale for the start positions
    /// only.
    enum class Scaling : int32_t { Hierarchy, Local, Shape };

    float duration = 5;
    bool loop = true;
    bool prewarm = false;  // A looping system starts as if it had already run once.
    MinMaxCurve startDelay, startLifetime = 5, startSpeed = 5;
    AxisCurves startSize{.all = 1, .x = 1, .y = 1, .z = 1};
    AxisCurves startRotation;  // The value for all axes turns about z.
    MinMaxGradient startColor;
    MinMaxCurve gravityModifier;
    ParticleSpace simulationSpace = ParticleSpace::Local;
    float simulationSpeed = 1;
    bool useUnscaledTime = false;
    Scaling scalingMode = Scaling::Local;
    bool playOnAwake = true;
    int32_t emitterVelocityMode = 0;  // Only stored: bodies are not simulated, so the transform gives the velocity.
    int32_t maxParticles = 1000;
    bool useAutoRandomSeed = true;
};

/// When particles are born: per second, per unit that the node moves in world space, and in bursts.
struct EmissionModule {
    struct Burst {
        float time = 0;
        int32_t minCount = 30, maxCount = 30;
        int32_t cycleCount = 1;  // 0 repeats until the end of the duration.
        float repeatInterval = 0.01f;
    };

    MinMaxCurve rateOverTime = 10, rateOverDistance;
    std::vector<Burst> bursts;
};

/// Where particles start and in which direction. Cones, boxes and hemispheres emit along z. A circle lies in x and y
/// and emits outwards, and an edge lies along x and emits along y.
struct ShapeModule {
    enum class Kind : int32_t {
        Sphere = 0,
        Hemisphere = 2,
        Cone = 4,
        Box = 5,
        ConeVolume = 8,
        Circle = 10,
        SingleSidedEdge = 12,
        BoxShell = 15,
        BoxEdge = 16,
    };
    /// How successive particles are placed along an arc or an edge.
    struct Sweep {
        enum class Mode : int32_t { Random, Loop, PingPong, BurstSpread };
        Mode mode = Mode::Random;
        MinMaxCurve speed = 1;  // Passes per second.
        float spread = 0;       // Above 0, positions snap to multiples of this fraction.
    };

    bool enabled = true;
    Kind kind = Kind::Cone;
    Vec3 scale{1, 1, 1};
    float radius = 1, radiusThickness = 1, angle = 25, arc = 360, length = 5;
    Sweep arcSweep, radiusSweep;
    bool alignToDirection = false;
    float randomDirectionAmount = 0, sphericalDirectionAmount = 0;
};

/// A velocity over a particle's life, which is added to the particle's own.
struct VelocityModule {
    bool enabled = false;
    ParticleSpace space = ParticleSpace::Local;
    MinMaxCurve x, y, z;
};

/// Slows particles that are faster than the limit. `dampen` is the fraction of the excess lost in 1/30 of a second.
struct LimitVelocityModule {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxCurve limit = 1;
    float dampen = 0;
};

/// A colour over a particle's life, which multiplies its start colour.
struct ColorModule {
    bool enabled = false;
    MinMaxGradient color;
};

/// The size factor or the angular velocity over a particle's life.
struct AxisModule {
    bool enabled = false;
    AxisCurves values;
};

/// Plays the tiles of the texture as frames, row by row from the top left.
struct TextureSheetModule {
    bool enabled = false;
    int32_t tilesX = 1, tilesY = 1;
    bool singleRow = false, useRandomRow = true;
    int32_t rowIndex = 0;
    MinMaxCurve frameOverTime, startFrame;  // Fractions of the number of frames.
    int32_t cycleCount = 1;
    float flipU = 0, flipV = 0;  // The fraction of the particles that are mirrored.
};

/// All settings of a particle system.
struct ParticleSettings {
    MainModule main;
    EmissionModule emission;
    ShapeModule shape;
    VelocityModule velocityOverLifetime;
    LimitVelocityModule limitVelocity;
    ColorModule colorOverLifetime;
    AxisModule sizeOverLifetime, rotationOverLifetime;
    TextureSheetModule textureSheet;
};

void Describe(TypeInfo<ParticleSpace>& type);
void Describe(TypeInfo<AxisCurves>& type);
void Describe(TypeInfo<MainModule::Scaling>& type);
void Describe(TypeInfo<MainModule>& type);
void Describe(TypeInfo<EmissionModule::Burst>& type);
void Describe(TypeInfo<EmissionModule>& type);
void Describe(TypeInfo<ShapeModule::Kind>& type);
void Describe(TypeInfo<ShapeModule::Sweep::Mode>& type);
void Describe(TypeInfo<ShapeModule::Sweep>& type);
void Describe(TypeInfo<ShapeModule>& type);
void Describe(TypeInfo<VelocityModule>& type);
void Describe(TypeInfo<LimitVelocityModule>& type);
void Describe(TypeInfo<ColorModule>& type);
void Describe(TypeInfo<AxisModule>& type);
void Describe(TypeInfo<TextureSheetModule>& type);
void Describe(TypeInfo<ParticleSettings>& type);

}  // namespace runtime
