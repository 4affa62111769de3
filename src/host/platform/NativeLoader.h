#pragma once

#include <string>
#include <string_view>

namespace ZUroz {

/// Stands in for the phone's loader of patched native libraries, for the native-library update and the build
/// configuration. It records which folder was chosen; no library is ever loaded from it.
class NativeLoader {
public:
    /// The processor ABI that the names of version lists and diff packages contain.
    static constexpr std::string_view AbiName = "x86_64";

    /// The folder into which patches are unpacked, with a final "/".
    static std::string PatchFolder();
    /// Chooses the folder for the next start; the empty string chooses the installed library. Returns an error text,
    /// which is empty on success.
    static std::string UsePatchFolder(std::string_view folder);
    /// The folder that was chosen last, in this run or an earlier one.
    static std::string ChosenFolder();
};

}  // namespace ZUroz
