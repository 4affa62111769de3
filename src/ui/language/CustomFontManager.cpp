/*
 * Fonts are kept under their lower-case name and then by size, while the requests that hold font
 * resources in memory are kept in a separate list. A request only starts the loading. The font
 * itself comes in through AddFont, so a lookup may still give null after a load call has returned
 * true. An entry refers to its resource weakly, so the registry alone does not keep a resource
 * alive; the entries in m_requested do that.
 */
#include "ui/language/CustomFontManager.h"

#include <algorithm>

#include "kernel/config/DataConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Text.h"
#include "runtime/text/Font.h"

namespace LightQz {

void CustomFontWithSizes::AddFont(int size, runtime::Font* font) {
    m_dFontSizes.Set(size, font);
}

runtime::Font* CustomFontWithSizes::GetFont(int size) const {
    const runtime::Ref<runtime::Font>* font = m_dFontSizes.Find(size);
    return font != nullptr ? font->Get() : nullptr;
}

runtime::Font* CustomFontWithSizes::GetDefault() const {
    return m_dFontSizes.Empty() ? nullptr : m_dFontSizes.begin()->second.Get();
}

CustomFontManager::CustomFontManager()
    : Singleton(true, eSingletonInitDeclare::eCustomFontManager, eSingletonDeclare::eCustomFontManager) {}

void CustomFontManager::AddFont(const std::string& fontName, int size, runtime::Font* font, Resource& resource) {
    const std::string key = runtime::text::ToLower(fontName);
    // An existing entry keeps the resource of its first registration. If a second resource adds
    // another size to the same name, OnFontResUnLoad does not remove the entry on behalf of that
    // second resource.
    if (!m_dFonts.Contains(key)) {
        m_dFonts.Set(key, {key, resource.weak_from_this()});
    }
    m_dFonts.At(key).AddFont(size, font);
}

void CustomFontManager::OnFontResUnLoad(const Resource& resource) {
    // A resource with pre-rendered fonts may have registered several names.
    std::vector<std::string> names;
    for (const auto& [name, fonts] : m_dFonts) {
        if (fonts.FontResource().get() == &resource) {
            names.push_back(name);
        }
    }
    // The removal waits until the loop above has ended, because it would change the map that is
    // being iterated.
    for (const std::string& name : names) {
        m_dFonts.Remove(name);
    }
}

runtime::Font* CustomFontManager::GetFontByFontName(const std::string& fontName, int size) const {
    const CustomFontWithSizes* fonts = m_dFonts.Find(runtime::text::ToLower(fontName));
    return fonts != nullptr ? fonts->GetFont(size) : nullptr;
}

runtime::Font* CustomFontManager::GetFontByResName(const std::string& resName, int size) const {
    for (const auto& [name, fonts] : m_dFonts) {
        // An entry whose resource is already gone gives null here and is passed over.
        if (const auto resource = fonts.FontResource(); resource != nullptr && resource->name() == resName) {
            return fonts.GetFont(size);
        }
    }
    return nullptr;
}

int32_t CustomFontManager::GetResourceIDByFontName(const std::string& fontName) const {
    // Only the requested name is lowered, so a row matches only if its extra string is itself in
    // lower case.
    const std::string key = runtime::text::ToLower(fontName);
    for (int32_t id = DataConfig::s_FontStart; id < DataConfig::s_FontEnd; ++id) {
        if (const auto row = ResourceSingleton::Inst->CheckResInfo(id); row != nullptr && row->m_ExtString == key) {
            return id;
        }
    }
    return 0;
}

bool CustomFontManager::LoadFontByFontName(const std::string& fontName, ResourceUse::OnEnded onEnded) {
    const int32_t id = GetResourceIDByFontName(fontName);
    // For an unknown name the id is 0, and the handler is never called.
    return id != 0 && LoadFontByID(id, std::move(onEnded));
}

bool CustomFontManager::LoadFontByID(int32_t id, ResourceUse::OnEnded onEnded) {
    // A failed resource is fetched again only when nobody holds it.
    std::erase_if(m_requested, [](const ResourceUse& use) { return use.HasEnded() && !use.IsLoaded(); });
    ResourceUse use;
    use.Request(id, std::move(onEnded), ResInfo::kMostUrgentWeight);
    if (!use) {
        return false;
    }
    m_requested.push_back(std::move(use));
    return true;
}

void CustomFontManager::UnloadFontByFontName(const std::string& fontName) {
    const CustomFontWithSizes* fonts = m_dFonts.Find(fontName);
    if (fonts == nullptr) {
        return;
    }
    // This is read before the removal, because the pointer to the entry must not be used after it.
    const std::shared_ptr<Resource> resource = fonts->FontResource();
    m_dFonts.Remove(fontName);
    if (const auto use = std::ranges::find(m_requested, resource, &ResourceUse::Get); use != m_requested.end()) {
        m_requested.erase(use);
    }
}

}  // namespace LightQz
