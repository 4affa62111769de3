/*
 * Bakes the sample by running a Lua script that does its file, image, compression and signing work
 * through C++ functions. Bake clears the old results, loads or creates the signing key, and puts a
 * Tools object behind the global table `tools` of a fresh Lua state. It then loads the module
 * "bake" through ReadModule and calls the script's global function Bake. Each call from Lua passes
 * through the closure made by AddTool to Invoke, which converts the arguments and the result. The
 * Tools object must outlive the Lua state, which holds only a pointer to it.
 */
#include "sample/program/Baker.h"

#include <openssl/evp.h>
#include <openssl/pem.h>

#include <algorithm>
#include <filesystem>
#include <memory>
#include <sstream>
#include <tuple>

#include "app/startup/luapack/LuaPackage.h"
#include "data/stream/UtilCompress.h"
#include "host/util/CryptoUtils.h"
#include "host/util/Md5.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Image.h"
#include "runtime/lua/State.h"
#include "runtime/platform/Files.h"
#include "script/state/LuaClassPreload.h"

namespace sample {
namespace {

namespace lua = runtime::lua;
using runtime::Files;
using Bytes = std::vector<uint8_t>;
using Strings = std::vector<std::string>;

constexpr std::string_view kSourceFolder = SAMPLE_SOURCE_FOLDER;

/// Converts between the client's order of rows, from the bottom, and the baker's, from the top.
void FlipRows(runtime::Image& image) {
    // Stops at half the height, since going on would swap the rows back. With 5 rows, 0 and 1
    // change places with 4 and 3, and row 2 stays.
    for (int32_t y = 0; y < image.height / 2; ++y) {
        std::swap_ranges(image.At(0, y), image.At(0, y + 1), image.At(0, image.height - 1 - y));
    }
}

/// Returns the key that signs the code modules. Installed clients only accept modules of the key with which they were
/// baked, so the first bake stores it, readable by its owner only.
std::shared_ptr<EVP_PKEY> LoadCodeKey(const std::string& path) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(BIO_new(BIO_s_mem()), &BIO_free);
    if (Files::Exists(path)) {
        const Bytes stored = Files::Read(path);
        BIO_write(file.get(), stored.data(), static_cast<int>(stored.size()));
        std::shared_ptr<EVP_PKEY> key(PEM_read_bio_PrivateKey(file.get(), nullptr, nullptr, nullptr), &EVP_PKEY_free);
        if (key == nullptr) {
            // An unreadable key stops the bake instead of being replaced, because installed
            // clients would reject modules signed with a new one.
            throw runtime::ApplicationError("The key for the code modules cannot be read: " + path);
        }
        return key;
    }
    std::shared_ptr<EVP_PKEY> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), &EVP_PKEY_free);
    if (key == nullptr || PEM_write_bio_PrivateKey(file.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) != 1) {
        throw runtime::ApplicationError("Cannot create the key for the code modules.");
    }
    // The pointer leads into the memory of the BIO and is not a copy, so the text is written while
    // `file` still exists.
    const char* text = nullptr;
    const long size = BIO_get_mem_data(file.get(), &text);
    Files::WriteText(path, {text, static_cast<std::size_t>(size)});
    std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    return key;
}

/// What the baker's scripts cannot do themselves. They find these functions in the global table `tools`.
struct Tools {
    // Bake fills these two members by position, so their order matters.
    std::string output;
    std::shared_ptr<EVP_PKEY> codeKey;

    // Reading starts from the source folder, whereas Write starts from the output folder.
    Bytes Read(std::string path) const { return Files::Read(Files::Inside(kSourceFolder, path)); }
    void Write(std::string path, Bytes bytes) const { Files::WriteWithoutSync(Files::Inside(output, path), bytes); }

    /// The paths of all files below the folder, relative to it.
    Strings List(std::string folder) const {
        const std::string root = Files::Inside(kSourceFolder, folder);
        Strings paths = Files::List(root, true);
        for (std::string& path : paths) {
            // Removes the root and the slash after it: below "/s/art", "/s/art/a.png" loses 7
            // characters and becomes "a.png". A root that ended in a slash would cost each path
            // one letter more.
            path.erase(0, root.size() + 1);
        }
        return paths;
    }

    std::string Md5(Bytes bytes) const { return ZUroz::Md5::OfBytes(bytes); }
    Bytes Zlib(Bytes bytes) const { return LightQz::UtilCompress::CompressInZlib(bytes); }

    // Works in place on its own copy of the bytes, which it then returns.
    Bytes Scramble(Bytes bytes, std::string key) const {
        ZUroz::CryptoUtils::Scramble(bytes, key);
        return bytes;
    }

    Bytes PublicKey() const {
        // A raw Ed25519 public key has 32 bytes. OpenSSL takes the size of the buffer in `size`
        // and stores the written length there.
        Bytes key(32);
        std::size_t size = key.size();
        if (EVP_PKEY_get_raw_public_key(codeKey.get(), key.data(), &size) != 1) {
            throw runtime::ApplicationError("Cannot create the key for the code modules.");
        }
        return key;
    }

    Bytes Signature(Bytes bytes) const {
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
        Bytes signature(64);
        std::size_t size = signature.size();
        // Ed25519 does its own hashing, so no digest is named and the whole message is signed in
        // one call. The signature has 64 bytes.
        if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, codeKey.get()) != 1 ||
            EVP_DigestSign(context.get(), signature.data(), &size, bytes.data(), bytes.size()) != 1) {
            throw runtime::ApplicationError("Cannot sign the code module.");
        }
        return signature;
    }

    Strings RequiredModules() const {
        return {std::begin(LightQz::LuaClassPreload::kModules), std::end(LightQz::LuaClassPreload::kModules)};
    }

    // The file at each index belongs to the path at the same index. Too few files make `at` throw,
    // and surplus ones are ignored.
    std::string LuaPackage(Strings paths, std::vector<Bytes> files) const {
        std::ostringstream stream;
        ZUroz::LuaPackageWriter writer(stream, static_cast<uint32_t>(paths.size()));
        for (std::size_t i = 0; i < paths.size(); ++i) {
            // The added slash ensures that rfind finds one: "a/b.lua" splits into "/a" and
            // "b.lua", and a bare "b.lua" into an empty folder and "b.lua".
            const std::string path = "/" + paths[i];
            const std::size_t slash = path.rfind('/');
            writer.Add(path.substr(0, slash), path.substr(slash + 1), files.at(i));
        }
        return stream.str();
    }

    std::vector<int32_t> ImageSize(Bytes file) const {
        const runtime::Image image = runtime::DecodeImage(file);
        return {image.width, image.height};
    }

    Bytes ImagePixels(Bytes file) const {
        runtime::Image image = runtime::DecodeImage(file);
        // Decoded rows start at the bottom, but the scripts expect them from the top. Png turns
        // them back before encoding.
        FlipRows(image);
        return std::move(image.pixels);
    }

    Bytes Png(int32_t width, int32_t height, Bytes pixels) const {
        runtime::Image image(width, height);
        // Checked before the buffer is replaced, because FlipRows goes by the width and height and
        // would leave a buffer that is too short.
        if (pixels.size() != image.pixels.size()) {
            throw runtime::ArgumentError("The pixels do not match the size of the image.");
        }
        image.pixels = std::move(pixels);
        FlipRows(image);
        return runtime::EncodePng(image);
    }
};

template <class Result, class... Arguments>
void Invoke(lua_State* state, const Tools& tools, Result (Tools::*tool)(Arguments...) const) {
    // Counts the Lua arguments from 1. A tool without parameters never calls it, hence the
    // attribute.
    [[maybe_unused]] auto nextIndex = [index = 0]() mutable { return ++index; };
    // The braces matter: they guarantee evaluation from left to right, so the first parameter
    // reads index 1 and the next index 2. In a plain function call the order would be unspecified.
    // The tools come first because std::apply passes them as the object of the member function.
    std::tuple<const Tools&, Arguments...> arguments{tools, lua::Convert<Arguments>::Read(state, nextIndex())...};
    if constexpr (std::is_void_v<Result>) {
        std::apply(tool, std::move(arguments));
        // A tool without a result still pushes nil, as the caller reports one value to Lua in
        // every case.
        lua_pushnil(state);
    } else {
        lua::Push(state, std::apply(tool, std::move(arguments)));
    }
}

/// Adds a function to the table on top of the stack. A `lua::Module` would also appear in the client's Lua state when a
/// test runs the baker and the client in one process.
template <auto kTool>
void AddTool(lua_State* state, Tools& tools, const char* name) {
    const lua_CFunction call = [](lua_State* caller) {
        try {
            Invoke(caller, *static_cast<Tools*>(lua_touserdata(caller, lua_upvalueindex(1))), kTool);
            return 1;
        } catch (const std::exception& error) {
            // Lua copies the message, so it survives the end of the exception.
            lua_pushstring(caller, error.what());
        }
        // lua_error does not return and may jump past destructors, so it is called after the catch
        // block has released the exception.
        return lua_error(caller);
    };
    // Becomes upvalue 1 of the closure, where the call finds its Tools again.
    lua_pushlightuserdata(state, &tools);
    lua_pushcclosure(state, call, 1);
    // The new closure lies on top and the table below it, at -2. Setting the field pops the
    // closure, which leaves the table on top for the next tool.
    lua_setfield(state, -2, name);
}

void AddTools(lua_State* state, Tools& tools) {
    lua_newtable(state);
    AddTool<&Tools::Read>(state, tools, "read");
    AddTool<&Tools::Write>(state, tools, "write");
    AddTool<&Tools::List>(state, tools, "list");
    AddTool<&Tools::Md5>(state, tools, "md5");
    AddTool<&Tools::Zlib>(state, tools, "zlib");
    AddTool<&Tools::Scramble>(state, tools, "scramble");
    AddTool<&Tools::PublicKey>(state, tools, "publicKey");
    AddTool<&Tools::Signature>(state, tools, "signature");
    AddTool<&Tools::RequiredModules>(state, tools, "requiredModules");
    AddTool<&Tools::LuaPackage>(state, tools, "luaPackage");
    AddTool<&Tools::ImageSize>(state, tools, "imageSize");
    AddTool<&Tools::ImagePixels>(state, tools, "imagePixels");
    AddTool<&Tools::Png>(state, tools, "png");
    // Also pops the table, so the stack is as it was before.
    lua_setglobal(state, "tools");
}

std::optional<std::string> ReadModule(std::string_view module) {
    // The module "a.b" is looked up as a/b.lua in the source folder. If there is no such file, the
    // result is empty.
    const std::string path = std::string(kSourceFolder) + "/" + runtime::text::Replace(module, ".", "/") + ".lua";
    return Files::Exists(path) ? std::optional(Files::ReadText(path)) : std::nullopt;
}

}  // namespace

void Bake(const std::string& folder, const std::string& codeKey, std::string_view changes) {
    Files::DeleteFolder(folder + "/package");
    Files::DeleteFolder(folder + "/origin");
    Files::MakeFolder(folder);

    // The key is loaded after the folder is made, since a new key may have to be stored there. The
    // tools are declared before the state and so are destroyed after it.
    Tools tools{folder, LoadCodeKey(codeKey)};
    lua::State state;
    AddTools(state.Raw(), tools);
    // The loader must be set before Require, which needs it to find bake.lua.
    state.SetLoader(&ReadModule);
    state.Require("bake");
    state.Global("Bake").Call(changes);
}

}  // namespace sample
