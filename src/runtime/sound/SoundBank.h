#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/sound/Sound.h"

// A bank is a bundle (BundleFile.h) of clips, which are assets of the kind `Audio`, and one asset of the kind `Bytes`
// with this JSON. Every member is optional except "clip"; the defaults are those shown for "event:/click".
//
//     {"vcas": ["Music", "Effects"],
//      "events": {
//          "event:/click": {"clip": "click.wav", "loop": false, "3d": false, "volume": 1, "fadeOut": 0, "vca": ""},
//          "event:/theme": {"clip": "theme.ogg", "loop": true, "fadeOut": 1.5, "vca": "Music"}},
//      "snapshots": {"snapshot:/Dialogue": {"Music": 0.3}}}
//
// A VCA is a volume control that scales the events which name it. It exists while any loaded bank mentions it, so the
// master bank lists the VCAs of banks that are loaded later. A snapshot multiplies the gains of VCAs while it plays.
// No clip plays louder than it was recorded, so a volume above 1 only makes a 3D event carry further.

namespace runtime {

/// An event or a snapshot of a bank.
struct EventDescription {
    std::shared_ptr<Sound> sound;  // null for a snapshot
    std::map<std::string, float> snapshotGains;
    std::string vca;
    std::string bus = "bus:/";
    float volume = 1;
    float fadeOut = 0;  // in seconds
    bool loop = false;
    bool is3D = false;
    bool valid = true;  // false once its bank is unloaded
};

/// The content of a bank file. `EventSystem` loads it; any thread may construct one and decode its clips.
class SoundBank {
public:
    using Events = std::map<std::string, std::shared_ptr<EventDescription>, std::less<>>;

    /// Throws ParseError for a damaged bank or one of another format. A damaged clip is logged, and the bank then lacks
    /// its events.
    explicit SoundBank(std::vector<uint8_t> file);

    /// The events and snapshots by path.
    const Events& GetEvents() const { return events_; }
    bool HasVca(std::string_view name) const { return vcas_.contains(name); }

    /// Decodes all clips. Otherwise a clip is decoded when it is first played. Returns false if any is damaged; the
    /// others can be played.
    bool LoadSampleData();
    void UnloadSampleData();

private:
    Events events_;
    std::set<std::string, std::less<>> vcas_;
};

}  // namespace runtime
