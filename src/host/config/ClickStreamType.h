#pragma once

#include <cstdint>

namespace ZUroz {

/// The event codes of the click stream. A start-up step with the base code B sends B + 1 when it starts, B + 100,
/// B + 200 and B + 300 at points inside it, and B + 9999 when it finishes. Five of the re-check names differ from their
/// values.
struct ClickStreamType {
    // First start; the SDK was initialised or failed to; the data-centre step.
    static constexpr int32_t Step_1 = 1, Step_200 = 200, Step_403 = 403;
    static constexpr int32_t Step_100000 = 100000;
    // Game initialisation.
    static constexpr int32_t Step_110000 = 110000, Step_110001 = 110001, Step_110100 = 110100;
    static constexpr int32_t Step_110200 = 110200, Step_110300 = 110300, Step_119999 = 119999;
    // Build configuration.
    static constexpr int32_t Step_120000 = 120000, Step_120001 = 120001, Step_120100 = 120100;
    static constexpr int32_t Step_120200 = 120200, Step_120300 = 120300, Step_129999 = 129999;
    // Version configuration.
    static constexpr int32_t Step_130000 = 130000, Step_130001 = 130001, Step_139999 = 139999;
    // Start configuration.
    static constexpr int32_t Step_140000 = 140000, Step_140001 = 140001, Step_149999 = 149999;
    // Managed code and native library.
    static constexpr int32_t Step_150000 = 150000, Step_150001 = 150001, Step_150100 = 150100;
    static constexpr int32_t Step_150200 = 150200, Step_150300 = 150300, Step_159999 = 159999;
    // Lua package.
    static constexpr int32_t Step_160000 = 160000, Step_160001 = 160001, Step_160100 = 160100;
    static constexpr int32_t Step_160200 = 160200, Step_160300 = 160300, Step_169999 = 169999;
    // First Lua unpack.
    static constexpr int32_t Step_170000 = 170000, Step_170001 = 170001, Step_170100 = 170100;
    static constexpr int32_t Step_170200 = 170200, Step_179999 = 179999;
    // Engine start and Lua start.
    static constexpr int32_t Step_180000 = 180000, Step_180001 = 180001, Step_189999 = 189999;
    // Resource update.
    static constexpr int32_t Step_190000 = 190000, Step_190001 = 190001, Step_190100 = 190100;
    static constexpr int32_t Step_190200 = 190200, Step_190300 = 190300, Step_199999 = 199999;
    // Extra pack.
    static constexpr int32_t Step_200000 = 200000, Step_200001 = 200001, Step_200100 = 200100;
    static constexpr int32_t Step_200200 = 200200, Step_209999 = 209999;
    // Lazily loaded tables.
    static constexpr int32_t Step_210000 = 210000, Step_210001 = 210001, Step_219999 = 219999;
    // Re-check: version configuration.
    static constexpr int32_t Step_1120000 = 1120000, Step_1120001 = 1120001, Step_1129999 = 1129999;
    // Re-check: start configuration.
    static constexpr int32_t Step_1130000 = 1130000, Step_1130001 = 1130001, Step_1139999 = 1139999;
    // Re-check: managed code.
    static constexpr int32_t Step_1140000 = 1140000, Step_1140001 = 1140001, Step_1140100 = 1140100;
    static constexpr int32_t Step_1140200 = 1140200, Step_1140300 = 1140300, Step_1149999 = 1149999;
    // Re-check: tables and resources.
    static constexpr int32_t Step_1150000 = 1150000, Step_1150001 = 1150001, Step_1150100 = 1150100;
    static constexpr int32_t Step_1150200 = 1150200, Step_1150999 = 1159999;
    // Re-check: Lua.
    static constexpr int32_t Step_1151301 = 1160001, Step_1151100 = 1160100, Step_1151200 = 1160200;
    static constexpr int32_t Step_1151999 = 1169999;
    // Login; 260050 is the start of the phone plugin's login.
    static constexpr int32_t Step_260000 = 260000, Step_260050 = 260050, Step_261000 = 261000;
    static constexpr int32_t Step_262000 = 262000, Step_263000 = 263000, Step_264000 = 264000;
    static constexpr int32_t Step_267000 = 267000, Step_268000 = 268000, Step_269000 = 269000;
    static constexpr int32_t Step_270000 = 270000, Step_271000 = 271000, Step_272000 = 272000;
    static constexpr int32_t Step_273000 = 273000, Step_274000 = 274000, Step_275000 = 275000;
    static constexpr int32_t Step_276000 = 276000, Step_277000 = 277000, Step_278000 = 278000;
};

}  // namespace ZUroz
