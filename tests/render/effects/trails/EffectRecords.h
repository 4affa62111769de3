#pragma once

#include <initializer_list>

#include "tests/support/TemplateWriter.h"

// The template records of trails, bolts, beams and chains, written from the file layout.

inline Bytes FloatField(std::string_view name, float value) {
    return Bytes().Text(name).Int(523).Float(value);
}
inline Bytes IntField(std::string_view name, int value) {
    return Bytes().Text(name).Int(522, value);
}
inline Bytes BoolField(std::string_view name, bool value) {
    return Bytes().Text(name).Int(531).Byte(value);
}

/// A special script of template version 6. `type` is the full name without "LightQz.".
inline Bytes SpecialScript(int kind, const std::string& type, const std::vector<Bytes>& fields, const Bytes& data) {
    return Bytes().Int(543, kind, 7).Text("LightQz." + type).Text("").Byte(1).Add(Counted(fields)).Add(Blob(data));
}

/// A stored array of `count` equal elements, each made of these floats.
inline Bytes Repeated(int count, std::initializer_list<float> element) {
    Bytes out;
    out.Short(count);
    for (int i = 0; i < count; ++i) {
        for (const float value : element) {
            out.Float(value);
        }
    }
    return out;
}

/// A trail that goes from red, opaque and 1 wide at its head to blue, half transparent and 0 wide at its tail.
inline Bytes TrailData(int material) {
    Bytes out;
    out.Int(material, 2).Float(1, 0, 0.5, 1).Int(2).Float(1, 0, 0, 0, 0, 0, 0, 1, 0, 1).Int(-77);
    out.Text("").Text("").Int(0).Text("").Int(0, 8, 8);
    return out.Int(2).Float(0, 1, -1, -1, 0, 0).Int(0).Float(1, 0, -1, -1, 0, 0).Int(0).Byte(0).Int(0);
}

/// Equal lines for a bolt or a beam.
struct LinesData {
    int lines = 1, segments = 20;
    float uvSpeed = 0, height = 0, center = 0.5f, width = 0.5f, minAngle = 0, maxAngle = 0, jitter = 0;

    Bytes Bolt(int material) const {
        const Bytes jitters = Repeated(lines, {jitter});
        return Write(material, Repeated(lines, {height})).Add(jitters).Add(jitters);
    }
    Bytes Beam(int material) const { return Write(material, Repeated(lines, {height, height})); }

private:
    Bytes Write(int material, const Bytes& heights) const {
        Bytes out;
        out.Int(material).Short(lines);
        for (int i = 0; i < lines; ++i) {
            out.Int(segments);
        }
        out.Add(Repeated(lines, {uvSpeed})).Add(heights).Add(Repeated(lines, {center, center}));
        return out.Add(Repeated(lines, {width, width})).Add(Repeated(lines, {minAngle, maxAngle}));
    }
};

inline Bytes TrailRecord(int material, const std::vector<Bytes>& fields = {}) {
    return SpecialScript(546, "RenderSystem.SpeEffect.TrailBehaviour", fields, TrailData(material));
}
inline Bytes SmokeRecord(int material, const std::vector<Bytes>& fields = {}) {
    return SpecialScript(551, "RenderSystem.SpeEffect.SmokeTrailBehaviour", fields, TrailData(material));
}
inline Bytes BoltRecord(int material, const LinesData& data, const std::vector<Bytes>& fields = {}) {
    return SpecialScript(547, "RenderSystem.SpeEffect.LightingBoltBehaviour", fields, data.Bolt(material));
}
inline Bytes BeamRecord(int material, const LinesData& data) {
    return SpecialScript(548, "RenderSystem.SpeEffect.LinkTargetBehaviour", {}, data.Beam(material));
}
inline Bytes ChainRecord(const std::vector<int>& materials, float width, float linkTime) {
    Bytes data;
    data.Int(materials.size()).Float(width, linkTime);
    for (const int material : materials) {
        data.Int(material);
    }
    return SpecialScript(550, "CommonSystem.Proxy.Component.ChainBehaviour", {}, data);
}
