#include "objects/sprites/SpriteResource.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "runtime/animation/AnimatorController.h"
#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

template <class Record>
void AppendDirectionRecords(std::string_view text, std::vector<Record>& list) {
    for (std::size_t end = text.find('|'); end != std::string_view::npos; end = text.find('|')) {
        list.emplace_back().FromString(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
}

float PixelTextToUnits(std::string_view text) {
    return StringProxy::String2Float(text) / RenderConfig::WidthPixel;
}

}  // namespace

void SPRITEEXDATA::FromString(std::string_view text) {
    if (const std::vector<std::string> parts = StringProxy::Split(text, '_'); parts.size() >= 3) {
        *this = {PixelTextToUnits(parts[0]), PixelTextToUnits(parts[1]), StringProxy::String2Float(parts[2])};
    }
}

void SPRITEEXDATA::StringToDataList(std::string_view text, std::vector<SPRITEEXDATA>& list) {
    AppendDirectionRecords(text, list);
}

void SPRITEFOOTINFO::FromString(std::string_view text) {
    if (const std::vector<std::string> parts = StringProxy::Split(text, '_'); parts.size() >= 2) {
        *this = {PixelTextToUnits(parts[0]), PixelTextToUnits(parts[1])};
    }
}

std::string SPRITEFOOTINFO::ToString() const {
    return runtime::ToText(x * RenderConfig::WidthPixel) + "_" + runtime::ToText(y * RenderConfig::WidthPixel);
}

void SPRITEFOOTINFO::StringToDataList(std::string_view text, std::vector<SPRITEFOOTINFO>& list) {
    AppendDirectionRecords(text, list);
}

std::string SPRITEFOOTINFO::DataListToString(const std::vector<SPRITEFOOTINFO>& list) {
    std::string text;
    for (const SPRITEFOOTINFO& record : list) {
        text += record.ToString() + "|";
    }
    return text;
}

void SpriteResource::Init() {
    Resource::Init();
    m_nIndex = Row().m_ResExr >> 24;
    try {
        SPRITEEXDATA::StringToDataList(Row().m_ExtString, m_vData);
    } catch (const runtime::ParseError&) {
        LDebug::Error("The anchors of the sprite animation " + GetOrgName() + " are damaged: " + Row().m_ExtString);
        m_vData.clear();
    }
}

bool SpriteResource::IsLoaded() const {
    return static_cast<bool>(m_rac);
}

void SpriteResource::SetSceneNode(runtime::Object* obj) {
    m_rac = dynamic_cast<runtime::AnimatorOverrideController*>(obj);
}

bool SpriteResource::_LoadByCustom() {
    return IsLoaded();
}

runtime::Object* SpriteResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_rac.Get();
}

SpriteResourceManager::SpriteResourceManager()
    : ResourceManagerOf(eResType::eSprite, "overridecontroller", AutoUnload::Yes,
                        GlobalConfig::s_CacheAnimation ? kDefaultCacheTime : 0) {}

}  // namespace LightQz
