#include "host/platform/NativeLoader.h"

#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

using runtime::Files;

std::string ChosenFolderFile() {
    return Files::PersistentFolder() + "/nlib_folder.txt";
}

}  // namespace

std::string NativeLoader::PatchFolder() {
    return Files::PersistentFolder() + "/nlib_raw/";
}

std::string NativeLoader::UsePatchFolder(std::string_view folder) {
    try {
        Files::WriteText(ChosenFolderFile(), folder);
        return "";
    } catch (const runtime::IoError& error) {
        return error.what();
    }
}

std::string NativeLoader::ChosenFolder() {
    return Files::Exists(ChosenFolderFile()) ? Files::ReadText(ChosenFolderFile()) : "";
}

}  // namespace ZUroz
