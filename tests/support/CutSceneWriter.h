/*
 * Encodes cut-scene files field by field, so that tests can feed the reader exact layouts, old
 * versions included. Key functions return bytes that go into a `Track`, `Keyed` puts tracks behind
 * a time window, the item functions add a kind number and their own fields, and `File::Write`
 * wraps the items in a header and trailer. Nothing is checked or converted on the way: pieces are
 * joined as they are, so the version given to the keys and items has to match the one in `File`.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "tests/support/Bytes.h"

/// Writes cut-scene files for tests, from the file layout. Keys and items are written for the version 10 unless
/// another one is given.
namespace cut {

using runtime::Vec3;

// The values go into the file as track types, 1 to 9, so the order of the names is part of the
// format.
enum KeyType { kPosition = 1, kScale, kRotation, kColor, kAnim, kEquip, kCamClip, kText1, kText2 };
enum Mode { kSmooth, kImmediately, kLazy };
// The first field of a rotation key, which decides what follows: angles for `kEuler`, nothing for
// the two tangents, a role and an offset for `kTarget`. The mode comes last.
enum Direction { kEuler, kTangent, kLevelTangent, kTarget };
enum Action { kAttachRes = 1, kDetachRes, kAttachDisplay, kDetachDisplay, kChangePart };

inline Bytes Vector(Vec3 v) {
    return Bytes().Float(v.x, v.y, v.z);
}

/// `span` is the number of seconds to whatever the key leads into.
inline Bytes KeyStart(float time, float span) {
    // The file holds the reciprocal: a span of 0.5 is written as 2. A span of 0, for a key that
    // leads nowhere, is written as 0 instead of dividing by zero.
    return Bytes().Float(time, span != 0 ? 1 / span : 0);
}

/// Each stop is a begin time and a duration.
inline Bytes Position(float time, float span, std::vector<Vec3> points, Mode mode = kSmooth,
                      std::vector<runtime::Vec2> stops = {}, int version = 10) {
    Bytes key = KeyStart(time, span).Short(static_cast<int>(points.size()));
    for (const Vec3 point : points) {
        key.Add(Vector(point));
    }
    // Versions before 6 have no mode, so the number of stops directly follows the points there.
    if (version >= 6) {
        key.Short(mode);
    }
    key.Short(static_cast<int>(stops.size()));
    // From version 5 on, the sum of the durations follows the stops: stops {0.5, 0.25} and {1,
    // 0.5} give 0.75.
    float total = 0;
    for (const runtime::Vec2 stop : stops) {
        key.Float(stop.x, stop.y);
        total += stop.y;
    }
    return version >= 5 ? key.Float(total) : key;
}

inline Bytes Euler(float time, float span, Vec3 angles, Mode mode = kSmooth, int version = 10) {
    Bytes key = KeyStart(time, span).Short(kEuler).Add(Vector(angles));
    return version >= 6 ? key.Short(mode) : key;
}
// This and `LookAt` take no version and always write the mode, so their keys fit files from
// version 6 on.
inline Bytes Tangent(float time, Direction direction) {
    return KeyStart(time, 0).Short(direction).Short(kSmooth);
}
inline Bytes LookAt(float time, int role, Vec3 offset = {}) {
    return KeyStart(time, 0).Short(kTarget).Int(role).Add(Vector(offset)).Short(kSmooth);
}

inline Bytes Scale(float time, float span, float scale, Mode mode = kSmooth, int version = 10) {
    // One factor fills all three axes, as the file stores them separately.
    Bytes key = KeyStart(time, span).Float(scale, scale, scale);
    return version >= 6 ? key.Short(mode) : key;
}

struct Anim {
    float time = 0;
    int id = 0;
    std::string name{};
    int mount = 0, mountAnim = 0;
    std::string mountAnimName{};
    float playLength = 0;

    Bytes Write(int version = 10) const {
        Bytes key = KeyStart(time, 0).Int(id).Text(name).Float(0).Int(mount, mountAnim).Text("").Text(mountAnimName);
        // The play length exists only from version 10 on; for older versions the field is dropped,
        // whatever its value.
        return version >= 10 ? key.Float(playLength) : key;
    }
};

inline Bytes Equip(float time, Action action, int bone, int id, std::string name = "") {
    // In the file the name comes before the id, the reverse of the parameters.
    return KeyStart(time, 0).Short(1).Short(action).Short(bone).Text(name).Int(id);
}

struct Clip {
    float time = 0, length = 1;
    int id = 0;
    float outSpan = 1;
    Vec3 beginPos{}, endPos{}, beginAngle{}, endAngle{};
    std::optional<Vec3> offset{};
    float yAngle = 0;
    Mode out = kSmooth;

    Bytes Write(int version = 10) const {
        // `outSpan` is written twice as a reciprocal, so 0.25 becomes 4 and 4. Unlike in
        // `KeyStart`, zero has no special case, so keep it above 0.
        Bytes key = KeyStart(time, 0).Text("path").Text("clip").Int(id).Float(length, 1 / outSpan, 1 / outSpan);
        key.Add(Vector(beginPos)).Add(Vector(endPos)).Add(Vector(beginAngle)).Add(Vector(endAngle));
        // The offset takes up its space even when absent: the flag is 0 and three zeros follow.
        key.Byte(offset.has_value()).Add(Vector(offset.value_or(Vec3{}))).Float(yAngle);
        // The mode is written twice. Up to version 5 an extra short precedes each one, which makes
        // four shorts instead of two.
        for (int i = 0; i < 2; ++i) {
            (version <= 5 ? key.Short(99) : key).Short(out);
        }
        return key;
    }
};

// The keys are already encoded, so they have to come from the function that belongs to `type`.
struct Track {
    KeyType type;
    std::vector<Bytes> keys;
};
using Tracks = std::vector<Track>;

/// The time window and the key section of an item.
inline Bytes Keyed(float begin, float end, const Tracks& tracks) {
    // Both counts come from the vectors, so an item without tracks ends its key section with a 0.
    Bytes item = Bytes().Float(begin, end).Short(static_cast<int>(tracks.size()));
    for (const Track& track : tracks) {
        item.Short(track.type).Short(static_cast<int>(track.keys.size()));
        for (const Bytes& key : track.keys) {
            item.Add(key);
        }
    }
    return item;
}

/// `properties` is the bit set, followed by the values.
inline Bytes Camera(float begin, float end, const Tracks& tracks, const Bytes& properties = Bytes().Short(0),
                    int version = 10) {
    // Items start with their kind, here 0. Before version 2 a text and a number stand between the
    // kind and the time window.
    Bytes item = Bytes().Short(0);
    return (version < 2 ? item.Text("old").Int(7) : item).Add(Keyed(begin, end, tracks)).Add(properties);
}

inline Bytes Object(float begin, float end, int role, int display, const Tracks& tracks, bool clone = false,
                    int version = 10) {
    Bytes item = Bytes().Short(1).Add(Keyed(begin, end, tracks)).Int(role, display).Text("role" + std::to_string(role));
    return version >= 9 ? item.Byte(clone) : item;
}

/// A role id of 0 stands for the position.
inline Bytes Element(float begin, float end, int combine, int source, int target, Vec3 from = {}, Vec3 to = {}) {
    // Positions follow both ids, the source's first. With source 0 and target 7 only `from` is
    // written, and `to` is ignored.
    Bytes item = Bytes().Short(2).Float(begin, end).Int(combine).Text("skill").Int(source, target);
    return item.Add(source == 0 ? Vector(from) : Bytes()).Add(target == 0 ? Vector(to) : Bytes());
}

inline Bytes Panel(float begin, float end, int resID, int userID, const Tracks& tracks = {}, int version = 10) {
    Bytes item = Bytes().Short(3).Add(Keyed(begin, end, tracks)).Int(resID).Text("panel");
    // Before version 4 the item ends with the text, and `userID` is dropped.
    return version >= 4 ? item.Int(userID) : item;
}

inline Bytes Weather(float begin, float end, int weather = 0) {
    return Bytes().Short(4).Float(begin, end).Int(weather);
}

enum class Sound { Once, Loop, Spatial };
/// Its volume is 0.5. It fades in for 0.125 seconds and out for 0.25 seconds, as far as the kind stores that.
inline Bytes PlaySound(float begin, float end, std::string name, Sound kind) {
    // The byte after the volume is 1 unless the sound is spatial. `Once` then stores a loop flag
    // of 0 and the fade-in, `Loop` a flag of 1 and both fades, and `Spatial` the fade-out alone.
    Bytes item = Bytes().Short(5).Float(begin, end).Text(name).Float(0.5f).Byte(kind != Sound::Spatial);
    if (kind != Sound::Spatial) {
        item.Byte(kind == Sound::Loop).Float(0.125f);
    }
    return kind != Sound::Once ? item.Float(0.25f) : item;
}

inline Bytes Shake(float begin, float end) {
    return Bytes().Short(6).Float(begin, end, 1, 2, 3, 0.1f, 0.2f, 0.3f);
}

// `version` selects only the fields of the header and trailer; the items were encoded before and
// stay as they are.
struct File {
    float length = 1;
    std::vector<Bytes> items{};
    bool trueWorld = false, soundOnly = false, gameUI = false, fog = true, onlyCut = false, hasUI = false;
    int mvpRole = 0;
    std::optional<Bytes> placement{};  // pivot, offset and angle
    int version = 10;

    Bytes Write() const {
        Bytes file = Bytes().Short(version).Byte(trueWorld).Byte(soundOnly).Byte(gameUI);
        // Version 6 has neither this byte nor the next, so the length directly follows `gameUI`
        // there.
        if (version >= 7) {
            file.Byte(fog);
        }
        if (version >= 8) {
            file.Byte(onlyCut);
        }
        file.Float(length).Byte(hasUI);
        if (version >= 1) {
            file.Int(42);
        }
        // The flag is written twice, and unlike a clip's offset an absent placement takes up no
        // further bytes.
        file.Byte(placement.has_value()).Byte(placement.has_value()).Add(placement.value_or(Bytes()));
        file.Short(static_cast<int>(items.size()));
        for (const Bytes& item : items) {
            file.Add(item);
        }
        // The role id stands behind the items, at the very end, and only from version 3 on.
        return version >= 3 ? file.Int(mvpRole) : file;
    }
};

}  // namespace cut
