#pragma once

#include <vector>

#include "runtime/particles/ParticleValues.h"

// The settings of a particle system, one record for each module. The enumerations have the numbers that templates
// store. Times are in seconds. Rotations of particles are in radians, and the angles of shapes in degrees.

namespace runtime {

enum class ParticleSpace : int32_t { Local, World, Custom };

/// One value for all axes, or one for each.
struct AxisCurves {
    bool separateAxes = false;
    MinMaxCurve all, x, y, z;
};

struct MainModule {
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
        MinMaxCurve speed = 1;
        float spread = 0;  // Above 0, positions snap to multiples of this fraction.
    };

    bool enabled = true;
    Kind kind = Kind::Cone;
    Vec3 scale{1, 1, 1};
    float radius = 1, radiusThickness = 1, angle = 25, arc = 360, length = 5;
    Sweep arcSweep, radiusSweep;
    bool alignToDirection = false;
    float randomDirectionAmount = 0, sphericalDirectionAmount = 0;
};

struct VelocityModule {
    bool enabled = false;
    ParticleSpace space = ParticleSpace::Local;
    MinMaxCurve x, y, z;
};

struct LimitVelocityModule {
    bool enabled = false;
    bool separateAxes = false;
    MinMaxCurve limit = 1;
    float dampen = 0;
};

struct ColorModule {
    bool enabled = false;
    MinMaxGradient color;
};

/// The size factor or the angular velocity over a particle's life.
struct AxisModule {
    bool enabled = false;
    AxisCurves values;
};

struct TextureSheetModule {
    bool enabled = false;
    int32_t tilesX = 1, tilesY = 1;
    bool singleRow = false, useRandomRow = true;
    int32_t rowIndex = 0;
    MinMaxCurve frameOverTime, startFrame;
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

}  // namespace runtime
