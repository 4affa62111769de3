/*
 * Builds the bytes of an environment file for tests from two growing buffers, one for effects and
 * one for environments, each with its own count. The two kinds may be added in any mixture,
 * because the buffers are joined only in `Write`, which puts each count in front of its records.
 * Within a buffer the records stand in the order of the calls.
 */
#pragma once

#include <string>
#include <vector>

#include "runtime/math/Shapes.h"
#include "tests/support/Bytes.h"

/// The environment data, written from the file layout.
class EnvironmentFile {
public:
    using Names = std::vector<std::string>;
    struct Area {
        runtime::Rect rect;
        Names effects;
    };

    /// An id of 0 stores no template. An `objectSize` below 5 scatters the copies.
    void World(std::string_view name, int id, float strength, float height = 0, float objectSize = 5) {
        Resource(Effect(name, 2), id).Float(strength, height).Byte(objectSize < 5).Float(90, 0, 0, objectSize).Text("");
    }
    void Scroll(std::string_view name, int id, runtime::Vec2 speed, int type = 2) {
        Resource(Effect(name, 3), id).Int(type).Byte(1).Float(speed.x, speed.y, 0, 0, 0, 0, 0).Text("");
        effects_.Float(0, 0, 1.5, 1);  // This covers the screen.
    }
    void Sheet(std::string_view name, int id, float columns, float rows, float step) {
        // With 4 columns and 2 rows the last two numbers are 0.25 and 0.5, the share of one cell,
        // so neither argument may be 0.
        Resource(Effect(name, 3), id).Int(3).Byte(0).Float(0, 0, step, columns, rows, 1 / columns, 1 / rows).Text("");
        effects_.Float(0, 0, 0, 0);
    }
    void Camera(std::string_view name, float look, float rotate, float height) {
        Effect(name, 5).Float(look, rotate, height).Text("");
    }
    /// Begins an effect; its body is added to the result.
    Bytes& Effect(std::string_view name, int kind) {
        // The effect is counted before it has a body, so a direct caller must append the whole
        // body before beginning another effect.
        ++effectCount_;
        return effects_.Text(name).Int(kind);
    }

    void Environment(std::string_view name, const Names& defaults, const std::vector<Area>& areas = {}) {
        ++environmentCount_;
        environments_.Text(name).Add(List(defaults)).Int(areas.size());
        for (const Area& area : areas) {
            environments_.Float(area.rect.x, area.rect.y, area.rect.width, area.rect.height).Add(List(area.effects));
        }
    }

    Bytes Write() const { return Bytes().Int(1, effectCount_).Add(effects_).Int(environmentCount_).Add(environments_); }

private:
    // For an id of 0 no number follows the empty text, so the record is also one `Int` shorter.
    static Bytes& Resource(Bytes& out, int id) { return id != 0 ? out.Text("resource").Int(id) : out.Text(""); }
    static Bytes List(const Names& names) {
        Bytes out;
        out.Int(names.size());
        for (const std::string& name : names) {
            out.Text(name);
        }
        return out;
    }

    Bytes effects_, environments_;
    int effectCount_ = 0, environmentCount_ = 0;
};
