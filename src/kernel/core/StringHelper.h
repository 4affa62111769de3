#pragma once

namespace LightQz {

/// String constants that the engine uses in many places.
struct StringHelper {
    static constexpr const char *s_Empty = "", *s_THIS_CHAR = "this";
    static constexpr const char *s_0 = "0", *s_1 = "1", *s_2 = "2", *s_3 = "3", *s_4 = "4";
    static constexpr const char *s_5 = "5", *s_6 = "6", *s_7 = "7", *s_8 = "8", *s_9 = "9";

    // Format strings for one to nine decimal places.
    static constexpr const char *s_DOT1 = "0.0", *s_DOT2 = "0.00", *s_DOT3 = "0.000";
    static constexpr const char *s_DOT4 = "0.0000", *s_DOT5 = "0.00000", *s_DOT6 = "0.000000";
    static constexpr const char *s_DOT7 = "0.0000000", *s_DOT8 = "0.00000000", *s_DOT9 = "0.000000000";

    // Name prefixes of shader programs and textures, and folder names.
    static constexpr const char *s_VERTEX_SIGN = "v&", *s_FRAGMENT_SIGN = "f&", *s_TEX_SIGN = "t&";
    static constexpr const char *s_GAME_FOLDER = "game/", *s_DATA_FOLDER = "data/";
};

}  // namespace LightQz
