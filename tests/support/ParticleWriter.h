#pragma once

#include <vector>

#include "tests/support/TemplateWriter.h"

/// A stored particle system, written from the file layout like the sections of TokenWriter.h. An optional part is
/// disabled if it is empty. The default emits 10 white billboards a second along z, each living for 5 seconds.
struct ParticleSection {
    // Numbers.
    static Bytes Constant(float value) { return Bytes().Short(0).Float(value); }
    static Bytes Between(float min, float max) { return Bytes().Short(3).Float(max, min); }
    /// The keys and wrap modes of a straight line from the time 0 to 1.
    static Bytes LineKeys(float from, float to) {
        const float slope = to - from;
        Bytes out;
        out.Short(2).Float(slope, slope, 0, 0).Short(0).Float(0, from).Float(slope, slope, 0, 0).Short(0).Float(1, to);
        return out.Short(8).Short(8);
    }
    static Bytes Line(float from, float to) { return Bytes().Short(1).Float(1).Add(LineKeys(from, to)); }
    /// Sizes and rotations have one number for all axes, or three.
    static Bytes AllAxes(const Bytes& number) { return Bytes().Byte(0).Add(number); }
    static Bytes PerAxis(const Bytes& x, const Bytes& y, const Bytes& z) {
        return Bytes().Byte(1).Add(x).Add(y).Add(z);
    }

    // Colours.
    static Bytes Solid(runtime::Color c) { return Bytes().Short(0).Float(c.r, c.g, c.b, c.a); }
    /// The keys of a gradient that passes through the colours at even distances.
    static Bytes GradientKeys(const std::vector<runtime::Color>& colors) {
        const int count = static_cast<int>(colors.size());
        Bytes alphas, rgb;
        for (int i = 0; i < count; ++i) {
            const float time = count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) : 0;
            alphas.Float(time, colors[i].a);
            rgb.Float(time, colors[i].r, colors[i].g, colors[i].b);
        }
        return Bytes().Byte(0).Short(count).Add(alphas).Short(count).Add(rgb);
    }
    static Bytes Fade(const std::vector<runtime::Color>& colors) { return Bytes().Short(1).Add(GradientKeys(colors)); }

    // Emitter shapes and bursts.
    /// Ends a shape: no alignment, and no random or spherical direction.
    static Bytes PlainDirection() { return Bytes().Byte(0).Float(0, 0); }
    static Bytes Sphere(float radius) { return Bytes().Short(0).Float(radius, 1).Add(PlainDirection()); }
    static Bytes Box(runtime::Vec3 size) {
        return Bytes().Short(5).Float(size.x, size.y, size.z).Add(PlainDirection());
    }
    static Bytes Cone(float angle, float radius) {
        return Bytes().Short(4).Float(angle, radius, 360, 5).Short(0).Float(0, 1).Add(PlainDirection());
    }
    static Bytes Burst(float time, int count) { return Bytes().Float(time).Short(count).Short(count).Int(1).Float(1); }

    // Renderers.
    /// Ends a renderer: no sorting, and the pivot in the centre.
    static Bytes Unsorted() { return Bytes().Short(0).Float(0, 0, 0, 0); }
    static Bytes Billboards() { return Bytes().Short(0).Float(1, 0, 0.5).Short(0).Add(Unsorted()); }
    static Bytes Meshes(std::string_view name, int id) {
        return Bytes().Short(4).Text(name).Int(id).Short(0).Add(Unsorted());
    }

    float duration = 5;
    bool loop = true, prewarm = false;
    Bytes delay = Constant(0), lifetime = Constant(5), speed = Constant(5);
    Bytes size = AllAxes(Constant(1)), rotation = AllAxes(Constant(0));
    Bytes color = Solid(runtime::kWhite), gravity = Constant(0);
    int space = 0;
    float simulationSpeed = 1;
    bool unscaledTime = false;
    int scalingMode = 0;
    bool playOnAwake = true;
    int emitterVelocityMode = 0, maxParticles = 1000;
    bool autoRandomSeed = false;
    Bytes rate = Constant(10), rateOverDistance = Constant(0);
    std::vector<Bytes> bursts{};
    Bytes shape{}, velocity{}, limitVelocity{}, colorOverLife{}, sizeOverLife{}, rotationOverLife{}, textureSheet{};
    Bytes renderer = Billboards();
    int shaderId = 0;
    int textureId = 0;  // A resource id, or 0 for no texture.
    runtime::Vec2 textureOffset{}, textureScale{1, 1};
    runtime::Color tint{0.5f, 0.5f, 0.5f, 0.5f};
    float multiplier = 1;

    Bytes Write() const {
        Bytes out;
        out.Float(duration).Byte(loop).Byte(prewarm).Add(delay).Add(lifetime).Add(speed).Add(size).Add(rotation);
        out.Add(color).Add(gravity).Short(space).Float(simulationSpeed).Byte(unscaledTime).Short(scalingMode);
        out.Byte(playOnAwake).Short(emitterVelocityMode).Short(maxParticles).Byte(autoRandomSeed);
        out.Add(rate).Add(rateOverDistance).Short(static_cast<int>(bursts.size()));
        for (const Bytes& burst : bursts) {
            out.Add(burst);
        }
        for (const Bytes* part : {&shape, &velocity, &limitVelocity, &colorOverLife, &sizeOverLife, &rotationOverLife,
                                  &textureSheet, &renderer}) {
            out.Byte(!part->all.empty()).Add(*part);
        }
        out.Text("material").Text("shader").Int(shaderId).Byte(textureId != 0);
        if (textureId != 0) {
            out.Text("texture").Int(textureId).Float(textureOffset.x, textureOffset.y, textureScale.x, textureScale.y);
        }
        return out.Float(tint.r, tint.g, tint.b, tint.a, multiplier);
    }
    /// The record for the component block of a template's node.
    Bytes Component(int objectId) const { return Bytes().Int(542, objectId).Add(Blob(Write())); }
};
