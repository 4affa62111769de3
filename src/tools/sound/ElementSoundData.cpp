/*
 * Numbers the sound events once per instance, in the order of their names, and shares the
 * resulting map with callers that have none.
 */
#include "tools/sound/ElementSoundData.h"

#include <set>

#include "objects/sound/SoundCollection.h"
#include "objects/sound/SoundEvent.h"
#include "objects/sound/SoundSingleton.h"

namespace LightQz {

void ElementSoundData::Load(std::shared_ptr<EventNames>& names) {
    if (!m_loaded && SoundSingleton::Inst != nullptr) {
        LoadSoundData();
    }
    if (m_loaded && (names == nullptr || names->empty())) {
        names = dic_IDEvent;
    }
}

void ElementSoundData::LoadSoundData() {
    const SoundEventMap* events = SoundSingleton::Inst->GetEventMap();
    // `m_loaded` stays false here, so the next `Load` tries again.
    if (events == nullptr) {
        return;
    }
    std::multiset<std::string> sorted;  // The service's map has no order of its own.
    for (const auto& [key, event] : *events) {
        sorted.insert(event->name());
    }
    // Numbers run on across instances: after one with 3 events, the next starts at 4.
    for (const std::string& name : sorted) {
        dic_IDEvent->emplace(++_handle, name);
    }
    m_loaded = true;
}

}  // namespace LightQz
