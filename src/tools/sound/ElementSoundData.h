#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

namespace LightQz {

/// Gives every event of the sound service a small number, by which the element editor lists it.
class ElementSoundData {
public:
    using EventNames = std::map<int32_t, std::string>;

    /// Numbers the events once the service has any collection, and then replaces `names` with this object's own map if
    /// it is null or empty.
    void Load(std::shared_ptr<EventNames>& names);

    /// The last number that any instance has given out.
    static inline int32_t _handle = 0;

private:
    void LoadSoundData();

    const std::shared_ptr<EventNames> dic_IDEvent = std::make_shared<EventNames>();
    bool m_loaded = false;
};

}  // namespace LightQz
