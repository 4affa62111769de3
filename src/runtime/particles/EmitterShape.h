#pragma once

#include "runtime/particles/Emission.h"

namespace runtime::particles {

/// Chooses the start position and direction of each new particle for the simulation, in the emitter's space.
class EmitterShape {
public:
    struct Start {
        Vec3 position;
        Vec3 direction{0, 0, 1};  // It has unit length.
    };

    explicit EmitterShape(const ShapeModule& shape) : shape_(shape) {}

    void Restart() { sweepPasses_ = 0; }
    /// Moves a looping or ping-pong sweep to the end of the step. Call it before placing the births of that step.
    void Advance(float seconds, float cycleTime, RandomStream& random);
    Start Place(const Birth& birth, RandomStream& random) const;

private:
    const ShapeModule::Sweep& Sweep() const;
    /// The position along the arc or edge, from 0 to 1. On a closed arc, 0 and 1 are the same point.
    float SweepFraction(const Birth& birth, bool closed, RandomStream& random) const;
    /// A unit vector in x and y within the arc.
    Vec3 AlongArc(const Birth& birth, RandomStream& random) const;
    Start PlaceOnShape(const Birth& birth, RandomStream& random) const;

    const ShapeModule& shape_;
    double sweepPasses_ = 0;
    float sweepSpeed_ = 0;
};

}  // namespace runtime::particles
