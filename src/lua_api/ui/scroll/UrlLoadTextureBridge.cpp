// The Lua module that loads images from web addresses, such as the portraits in a list of players. An image stays
// cached while a request for its address is outstanding, and can be kept as a file in the writable folder.

#include <unordered_map>

#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "host/util/Secrets.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Files.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/core/image/UITexture.h"

namespace luaBridge {
namespace {

using runtime::Texture2D;

/// The textures that scripts have asked for. All maps are keyed by the address.
class UrlTextureCache {
public:
    static UrlTextureCache& Get() {
        static auto& cache = *new UrlTextureCache;
        return cache;
    }

    /// Counts a request, and calls Lua when the texture is cached. That may be inside this call.
    void Load(const std::string& url, int32_t loadType) {
        ++askLoadCountDic[url];
        const std::string fileName = url.substr(url.rfind('/') + 1);
        if (loadType != kMemoryOnly && MayBeCopyName(fileName)) {
            if (loadType == kPreferLocalCopy && runtime::Files::Exists(CopyFolder() + fileName)) {
                Fetch(url, CopyFolder() + fileName);
                return;
            }
            needLoadTextureDic[url] = fileName;
        }
        if (loadType != kAlwaysDownload && Contains(url)) {
            ZUroz::CsCallLuaMgr::DoLoadTextureCompleteFunc(url);
        } else {
            Fetch(url, url);
        }
    }

    /// Withdraws one request. After the last one, the texture leaves the cache.
    void Withdraw(const std::string& url, bool destroyTexture) {
        const auto count = askLoadCountDic.find(url);
        if (count == askLoadCountDic.end() || --count->second > 0) {
            return;
        }
        askLoadCountDic.erase(count);
        if (destroyTexture) {
            runtime::Destroy(Find(url));
        }
        loadTextureDic.erase(url);
    }

    /// An address whose download failed is cached without a texture.
    bool Contains(const std::string& url) const { return loadTextureDic.contains(url); }
    Texture2D* Find(const std::string& url) const {
        const auto found = loadTextureDic.find(url);
        return found != loadTextureDic.end() ? found->second.Get() : nullptr;
    }

private:
    // The load types. Every type but the first also saves a local copy.
    static constexpr int32_t kMemoryOnly = 0, kPreferLocalCopy = 1, kAlwaysDownload = 2;

    static std::string CopyFolder() { return runtime::Files::PersistentFolder() + "/"; }

    /// The address names the copy, so it must not be able to take the place of a file or folder that the client needs,
    /// not even of one that a later release brings. None of these ends like an image.
    static bool MayBeCopyName(const std::string& name) {
        const std::string path = runtime::text::ToLower(name.substr(0, name.find('?')));
        return name.find_first_of(std::string_view("\\\0", 2)) == std::string::npos &&
               (path.ends_with(".png") || path.ends_with(".jpg") || path.ends_with(".jpeg"));
    }

    /// Reads `source`, which is the address itself or its local copy, and caches the result under the address. A
    /// damaged copy is downloaded again.
    void Fetch(const std::string& url, const std::string& source) {
        ZUroz::HttpUtils::Inst().GetTextureStr(source, [this, url, source](const std::string&, Texture2D* texture) {
            if (texture == nullptr && source != url) {
                needLoadTextureDic[url] = source.substr(CopyFolder().size());
                Fetch(url, url);
            } else {
                OnFetched(url, texture);
            }
        });
    }

    /// JPEG has no transparency, so an image that needs it is stored as PNG. The file's name does not tell.
    static std::vector<uint8_t> EncodeCopy(const runtime::Image& image) {
        for (std::size_t alpha = 3; alpha < image.pixels.size(); alpha += 4) {
            if (image.pixels[alpha] != 255) {
                return runtime::EncodePng(image);
            }
        }
        return runtime::EncodeJpeg(image);
    }

    void OnFetched(const std::string& url, Texture2D* texture) {
        if (!askLoadCountDic.contains(url)) {
            runtime::Destroy(texture);
            return;
        }
        if (texture == nullptr) {
            runtime::Log::Warning("No image could be loaded from " + ZUroz::HideSecrets(url));
        }
        if (Find(url) == nullptr) {
            loadTextureDic[url] = texture;
        } else {
            runtime::Destroy(texture);
        }
        const auto copy = needLoadTextureDic.find(url);
        if (const Texture2D* cached = Find(url); cached != nullptr && copy != needLoadTextureDic.end()) {
            ZUroz::FileUtils::CreateFile(CopyFolder(), copy->second, EncodeCopy(cached->ToImage()));
            needLoadTextureDic.erase(copy);
        }
        ZUroz::CsCallLuaMgr::DoLoadTextureCompleteFunc(url);
    }

    std::unordered_map<std::string, runtime::Ref<Texture2D>> loadTextureDic;
    /// The number of outstanding requests, which is at least 1.
    std::unordered_map<std::string, int64_t> askLoadCountDic;
    /// The file name of a local copy that has yet to be written.
    std::unordered_map<std::string, std::string> needLoadTextureDic;
};

int32_t GetTextureWidthByUrl(const std::string& url) {
    const Texture2D* texture = UrlTextureCache::Get().Find(url);
    return texture != nullptr ? texture->Width() : 0;
}

int32_t GetTextureHeightByUrl(const std::string& url) {
    const Texture2D* texture = UrlTextureCache::Get().Find(url);
    return texture != nullptr ? texture->Height() : 0;
}

void SetTextureByUITexturenId(const std::string& url, IdPair address) {
    const UrlTextureCache& cache = UrlTextureCache::Get();
    if (auto* widget = cache.Contains(url) ? address.Find<LightQz::UITexture>() : nullptr) {
        widget->SetMainTexture(cache.Find(url));
    }
}

const auto kUrlLoadTextureBridge =
    WidgetBridge<LightQz::UITexture>("UrlLoadTextureBridge")
        // `type` is 0 to keep the image in memory only, 1 to use a stored copy if there is one, or 2 to download it in
        // any case. A copy is named by what follows the last "/", so addresses that share this need the type 0. The Lua
        // function `LuaUrlLoadTexture.DoLoadTextureCompleteFunc` receives the address when the load has ended.
        .Static("LoadTextureByUrl",
                [](const std::string& url, int32_t type) { UrlTextureCache::Get().Load(url, type); })
        .Static("GetTextureWidthByUrl", &GetTextureWidthByUrl)
        .Static("GetTextureHeightByUrl", &GetTextureHeightByUrl)
        // Each request needs one of these two in the end. The last one removes the image from memory, and the second
        // function also destroys it.
        .Static("StopLoadCompleteByUrl", [](const std::string& url) { UrlTextureCache::Get().Withdraw(url, false); })
        .Static("StopLoadAndDestoryByUrl", [](const std::string& url) { UrlTextureCache::Get().Withdraw(url, true); })
        // (url, id, part): shows the image.
        .Static("SetTextureByUITexturenId", &SetTextureByUITexturenId);

}  // namespace
}  // namespace luaBridge
