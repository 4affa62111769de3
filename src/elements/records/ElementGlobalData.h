#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

/// The constants of the element data and its tracks, and the version of the file that is being read.
struct ELEMENT_GLOBAL_DATA {
    static constexpr std::string_view s_GameFileName = "element.bytes", s_EditorFileName = "element.ini";

    // Data versions. Writers always write the newest layout.
    static constexpr int32_t VERSION_TWENTYSIXTH = 26, VERSION_TWENTYSEVENTH = 27, VERSION_TWENTYEIGHTH = 28;
    static constexpr int32_t VERSION_TWENTYNINGHT = 29, VERSION_THIRTIETH = 30, VERSION_THIRTIETYONE = 31;
    static constexpr int32_t VERSION_THIRTIETYTWO = 32, VERSION_THIRTIETYTHREE = 33, VERSION_THIRTIETYFOUR = 34;
    static constexpr int32_t VERSION_THIRTIETYFIVE = 35, VERSION_THIRTIETYSIX = 36, VERSION_THIRTIETYSEVENTH = 37;
    static constexpr int32_t VERSION_THIRTIETYEIGHTH = 38;
    static constexpr int32_t s_curVersion = VERSION_THIRTIETYEIGHTH, s_curCanLoadMinVer = VERSION_TWENTYSIXTH;
    /// The version of the file that is being read or was read last. Every record reader consults it.
    static inline int32_t s_dataVersion = 1;
    /// The string that follows the version in that file.
    static inline std::string s_extDataFlag;

    // The markers at the head of the records. Readers skip them.
    static constexpr std::string_view FLAG_COMBINE = "FLAG_COMBINE", FLAG_LOCUS = "FLAG_LOCUS";
    static constexpr std::string_view FLAG_KEYS = "FLAG_KEYS", FLAG_KEY_TYPE = "FLAG_KEY_TYPE";

    /// The handle of a request whose resources are missing.
    static constexpr uint32_t RES_UNEXITS_FLAGID = 256;
    static constexpr int32_t MAX_TRACK_NUM = 12;
    /// The end time, in seconds, of a track that lasts until its combine ends.
    static constexpr float MAX_TIME_VALUE = 99999;
    /// The default life time of a request, in seconds.
    static constexpr float s_EngineElementLimitTime = 5.1f;

    /// Whether the effect tracks of a limited combine do nothing and end after `s_limitDefalutTime` seconds.
    static inline bool s_limitUseDefaultTime = true;
    static constexpr float s_limitDefalutTime = 0.3f;

    /// The shortest and the longest step that a flight, a charge or a knock-back takes in one frame.
    static constexpr float s_vMinOffset = 0.001f, s_vMaxOffset = 1;
    /// The squared distance at which it has arrived.
    static constexpr float s_colliderMinDis = 0.1f;
};

}  // namespace LightQz
