#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Delegate.h"

namespace runtime {
class Steps;
}

namespace ZUroz {

/// Receives true on success.
using UnPackCallBack = runtime::Delegate<void(bool)>;

/// Turns a Lua package in the writable folder into scripts that the Lua loader finds: one flat file, or separate files
/// if `Global::isLoadLuaByDiscreteFile` is set. The start-up steps unpack with it, and Lua calls the repair.
class LuaDiffHelper {
public:
    /// Unpacks the package `name` of the writable folder and, on success, stores `version` as the installed one.
    static bool UnPackDiff(std::string_view name, int version);
    /// Unpacks the working package into separate files during the following frames, then marks them as unpacked.
    static void FirstUnPackLua(UnPackCallBack complete);
    /// Deletes the separate files, if they are in use, and shows a dialog that restarts the application.
    static void ClearLuaCache();
    /// A routine that restarts the application after one second.
    static runtime::Steps ReAcvity();
    /// Abandons a first unpack that is still running, without calling back. Call it when the application quits.
    static void Reset();

    /// "64" or "32", as in the names of the packages: compiled Lua depends on the pointer size.
    static std::string AbiTag();
    // The names of files on the resource origin, for an update to the version of the start configuration.
    static std::string VersionListName();
    static std::string DiffName(int startVersion, std::string_view extension);
    /// The path that the built-in package has if it is in `folder`. Split-pack builds scramble its name.
    static std::string BuiltInPackagePath(const std::string& folder);
    /// The folder of the separate files, with a final "/".
    static std::string SeparateFilesFolder();

private:
    static void FirstUnPackComplete(bool result, double beginTime);
};

}  // namespace ZUroz
