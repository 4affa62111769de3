#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "script/callbacks/CallbackId.h"

namespace luaBridge {

/// Lets the scripts download a file into a cache and receive it as text or as decoded messages. They reach it as the
/// module `luaBridge.EngineBridge.HttpBridge`. Unless `needReplace` is set, an existing cache file is used without a
/// download. `needAlert` logs a failed download.
class HttpBridge {
public:
    /// Queues the text to the callback, or "ERROR".
    static void DownloadStringFile(std::string_view url, std::string_view cachePath, CallbackId callbackId,
                                   bool needReplace, bool needAlert);
    /// Decodes the file as a message blob, or queues "networkerror" or "unknow" to the callback.
    static void DownloadByteFile(std::optional<std::string_view> url, std::string_view cachePath, CallbackId callbackId,
                                 bool needReplace, bool needAlert, bool IsLittleEndian);
    /// Queues a message blob for the background decoder. Empty bytes are ignored, and so are failures.
    static void UnPackBytes(std::optional<std::vector<uint8_t>> bytes, bool IsLittleEndian, CallbackId callbackId);
    /// Passes a decoded blob to Lua. The socket manager does the same on every logic frame.
    static void SingletonUpdate(double fTime, float fDTime);

    /// Returns the empty string for a file that is missing or unreadable.
    static std::string ReadStringFile(std::string_view cachePath);
    /// Decodes the file as a message blob. If that fails, it deletes the file and queues "unknow" to the callback.
    /// Returns false if the file does not exist.
    static bool ReadByteFile(std::string_view cachePath, bool IsLittleEndian, CallbackId callbackId);
};

}  // namespace luaBridge
