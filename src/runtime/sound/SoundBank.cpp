/*
 * Builds the events, snapshots and VCA names of a bank from a bundle. The constructor first
 * collects all clips and the JSON index, and then links each event to its clip by name, so the
 * order of the assets in the bundle does not matter. Events share the Sound of a clip they have in
 * common, and the sample data methods reach the clips through the events.
 */
#include "runtime/sound/SoundBank.h"

#include <nlohmann/json.hpp>
#include <optional>

#include "runtime/core/BundleFile.h"
#include "runtime/core/Errors.h"
#include "runtime/core/JsonReader.h"
#include "runtime/core/Log.h"

namespace runtime {
namespace {

/// A damaged clip silences only its own events.
std::shared_ptr<Sound> ReadClip(const std::string& name, std::vector<uint8_t> file) {
    try {
        return Sound::FromFile(std::move(file));
    } catch (const ParseError& error) {
        Log::Error("The clip " + name + " of a sound bank is left out: " + error.what());
        return nullptr;
    }
}

/// Reads a volume or a duration.
float ReadBankAmount(const nlohmann::json& value) {
    const double amount = value.get<double>();
    // The negated form also rejects NaN, for which both comparisons are false.
    if (!(amount >= 0 && amount <= 1e6)) {
        throw ParseError("A number of the bank is out of range");
    }
    return static_cast<float>(amount);
}

}  // namespace

SoundBank::SoundBank(std::vector<uint8_t> file) {
    using Json = nlohmann::json;
    const BundleFile bundle(std::move(file));
    std::map<std::string, std::shared_ptr<Sound>> clips;
    std::optional<Json> index;
    for (const BundleFile::Entry& entry : bundle.Entries()) {
        std::vector<uint8_t> content = bundle.Content(entry);
        if (entry.kind == AssetKind::Audio) {
            // A damaged clip is stored as null, so that the events can tell it from an absent one,
            // which makes the whole bank fail.
            clips[entry.name] = ReadClip(entry.name, std::move(content));
        } else if (entry.kind == AssetKind::Bytes && !index) {
            // Only the first asset of this kind is accepted. A second one falls through to the
            // error below.
            index = ParseJson({reinterpret_cast<const char*>(content.data()), content.size()});
        } else {
            throw ParseError("The asset " + entry.name + " does not belong in a bank");
        }
    }
    if (!index) {
        throw ParseError("The bank has no list of events");
    }

    // Wrong types and absent keys surface as JSON exceptions and are converted below, so callers
    // have just ParseError to handle. One that is thrown in here passes through unchanged.
    try {
        for (const std::string& name : index->value("vcas", std::vector<std::string>())) {
            vcas_.insert(name);
        }
        for (const auto& [path, source] : index->value("events", Json::object_t())) {
            const auto clip = clips.find(source.at("clip").get<std::string>());
            if (clip == clips.end()) {
                throw ParseError("The clip of " + path + " is not in the bank");
            }
            const auto description = std::make_shared<EventDescription>();
            EventDescription& event = *description;
            event.sound = clip->second;
            event.loop = source.value("loop", false);
            event.is3D = source.value("3d", false);
            event.volume = ReadBankAmount(source.value("volume", Json(1)));
            event.fadeOut = ReadBankAmount(source.value("fadeOut", Json(0)));
            event.vca = source.value("vca", "");
            if (!event.vca.empty()) {
                // Being named by an event is enough for a VCA to exist, even if the event is then
                // left out for its damaged clip.
                vcas_.insert(event.vca);
            }
            if (event.sound != nullptr) {
                events_[path] = description;
            }
        }
        for (const auto& [path, gains] : index->value("snapshots", Json::object_t())) {
            // A snapshot replaces an event of the same path. Its sound stays null, which is why
            // the methods below check for that.
            EventDescription& snapshot = *(events_[path] = std::make_shared<EventDescription>());
            for (const auto& [vca, gain] : gains.get<Json::object_t>()) {
                snapshot.snapshotGains[vca] = ReadBankAmount(gain);
                vcas_.insert(vca);
            }
        }
    } catch (const Json::exception& error) {
        throw ParseError(std::string("The bank's list of events is damaged: ") + error.what());
    }
}

bool SoundBank::LoadSampleData() {
    bool allLoaded = true;
    for (const auto& [path, event] : events_) {
        if (event->sound != nullptr) {
            // Loading continues after a failure, so the other clips become playable. A clip shared
            // by two events is decoded once, as the second call finds it loaded.
            event->sound->Load();
            allLoaded = allLoaded && event->sound->LoadState() != Sound::State::Failed;
        }
    }
    return allLoaded;
}

void SoundBank::UnloadSampleData() {
    for (const auto& [path, event] : events_) {
        if (event->sound != nullptr) {
            event->sound->Unload();
        }
    }
}

}  // namespace runtime
