#pragma once

#include "script/loader/LuaFileUtils.h"

namespace LightQz {

/// The loader that LuaSingleton installs at every boot. It reads a module from the flat package file, or from loose
/// files when `Global::isLoadLuaByDiscreteFile` is set, and unscrambles it. Every read gives none for a module that
/// cannot be found or read.
class LuaResLoader : public LuaFileUtils {
public:
    std::optional<Bytes> ReadFile(std::string_view name) override;
    std::string FindFileError(std::string_view name) const override;

    /// From the flat package file, at the recorded location. Failures are logged.
    static std::optional<Bytes> ReadByZipFile(std::string_view name);
    /// From the downloaded files, else the built-in resources, else memory or the search paths.
    std::optional<Bytes> ReadByDeviceDiscreteFile(std::string_view name);
    /// From the same places in the opposite order. Files are not scrambled in the editor.
    std::optional<Bytes> ReadByEditorDiscreteFile(std::string_view name);
    /// From memory, else like `ReadByDeviceDiscreteFile`. The unscrambled bytes are kept in memory.
    std::optional<Bytes> ReadByZipCache(std::string_view name);

    // These return the bytes as they are stored.
    static std::optional<Bytes> ReadDownLoadFile(std::string_view name);
    static std::optional<Bytes> ReadResourceFile(std::string_view name);

private:
    /// Throws if the range is not a whole part of the file.
    static Bytes ReadPackageRange(std::string_view offsetText, std::string_view lengthText);
};

}  // namespace LightQz
