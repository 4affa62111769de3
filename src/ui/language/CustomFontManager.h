#pragma once

#include <memory>
#include <string>
#include <vector>

#include "kernel/core/Singleton.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/OrderedMap.h"

namespace runtime {
class Font;
}

namespace LightQz {

class Resource;

using FontLoadedHandler = runtime::Delegate<void(runtime::Font*)>;

/// The fonts of one name by their size. A dynamic font has the size 0.
class CustomFontWithSizes {
public:
    CustomFontWithSizes() = default;
    CustomFontWithSizes(std::string name, std::weak_ptr<Resource> resource)
        : fontName(std::move(name)), m_fontRes(std::move(resource)) {}

    const std::string& name() const { return fontName; }
    /// The resource from which the name was first registered, or null if that is gone.
    std::shared_ptr<Resource> FontResource() const { return m_fontRes.lock(); }
    void AddFont(int size, runtime::Font* font);
    runtime::Font* GetFont(int size) const;
    /// Returns the font of the size that was added first, or null.
    runtime::Font* GetDefault() const;

private:
    std::string fontName;
    runtime::OrderedMap<int, runtime::Ref<runtime::Font>> m_dFontSizes;
    std::weak_ptr<Resource> m_fontRes;
};

/// The registry of the fonts that font resources have made, by lower-case name and size. The language service, label
/// styles and floating 3D text ask it for fonts. An unknown name, size or id gives null, 0 or false.
class CustomFontManager : public Singleton {
public:
    static inline CustomFontManager* Inst = nullptr;

    CustomFontManager();
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    // Font resources call these.
    void AddFont(const std::string& fontName, int size, runtime::Font* font, Resource& resource);
    void OnFontResUnLoad(const Resource& resource);

    runtime::Font* GetFontByFontName(const std::string& fontName, int size) const;
    runtime::Font* GetFontByResName(const std::string& resName, int size) const;

    /// Finds the font resource whose catalogue row has the font name as its extra string.
    int32_t GetResourceIDByFontName(const std::string& fontName) const;
    bool CheckFontConfig(const std::string& fontName) const { return GetResourceIDByFontName(fontName) != 0; }
    // Each of these requests keeps the font loaded until one UnloadFontByFontName. They return false if there is no
    // such font resource.
    bool LoadFontByFontName(const std::string& fontName, ResourceUse::OnEnded onEnded);
    bool LoadFontByID(int32_t id, ResourceUse::OnEnded onEnded);
    /// Forgets the name, which must be given in lower case, and gives one request for its resource back.
    void UnloadFontByFontName(const std::string& fontName);

private:
    runtime::OrderedMap<std::string, CustomFontWithSizes> m_dFonts;
    std::vector<ResourceUse> m_requested;
};

}  // namespace LightQz
