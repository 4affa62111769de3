#pragma once

#include <cstdint>

#include "script/callbacks/CallbackId.h"

namespace ZUroz {

/// Downloads the optional extra pack in the background when Lua asks for it. Progress and success go to the Lua table
/// `LuaExtraPackageLoaderController`. `CheckExtraPackageStep` fills the fields at start-up.
class ExtraPackageLoaderController {
public:
    /// True unless a split build still lacks the pack.
    static bool isDone();
    static void SetDone() { IsExtraPackage = false; }
    /// The text of an error is queued to Lua under `errorCallbackID`. The success id is not used.
    static void StartExtraUpdate(int32_t successCallbackID, luaBridge::CallbackId errorCallbackID);

    /// The pack is still to be downloaded.
    static inline bool IsExtraPackage = false;
    static inline int32_t res_version = 0;
    static inline int32_t packet_size = 0, curr_down_size = 0;  // In kilobytes.

private:
    static void OnResUpdateProgressHandler(int32_t type, float progress, int32_t size, float speed);
    static void OnResUpdateSuccessHandler();
};

}  // namespace ZUroz
