#include "ui/language/CustomFontManager.h"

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
        if (const auto resource = fonts.FontResource(); resource != nullptr && resource->name() == resName) {
            return fonts.GetFont(size);
        }
    }
    return nullptr;
}

int32_t CustomFontManager::GetResourceIDByFontName(const std::string& fontName) const {
    const std::string key = runtime::text::ToLower(fontName);
    for (int32_t id = DataConfig::s_FontStart; id < DataConfig::s_FontEnd; ++id) {
        if (const auto row = ResourceSingleton::Inst->CheckResInfo(id); row != nullptr && row->m_ExtString == key) {
            return id;
        }
    }
    return 0;
}

bool CustomFontManager::LoadFontByFontName(const std::string& fontName, OnResourceLoaded onLoaded) {
    const int32_t id = GetResourceIDByFontName(fontName);
    return id != 0 && LoadFontByID(id, std::move(onLoaded));
}

bool CustomFontManager::LoadFontByID(int32_t id, OnResourceLoaded onLoaded) {
    return ResourceSingleton::Inst->LoadResourceByID(id, std::move(onLoaded), ResInfo::kMostUrgentWeight) != nullptr;
}

void CustomFontManager::UnloadFontByFontName(const std::string& fontName) {
    if (const CustomFontWithSizes* fonts = m_dFonts.Find(fontName)) {
        const std::shared_ptr<Resource> resource = fonts->FontResource();
        m_dFonts.Remove(fontName);
        ResourceSingleton::Inst->UnLoadResource(resource);
    }
}

}  // namespace LightQz
