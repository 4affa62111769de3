/*
 * Hands the resource service a newly made manager for each kind of UI asset, keyed by resource
 * type. The font and shared node managers pass the same type to their base class, so key and
 * manager have to change together.
 */
#include "ui/resources/UIAssetManagers.h"

#include "resources/core/ResourceSingleton.h"
#include "ui/resources/FontResource.h"
#include "ui/resources/SharedNodeResource.h"
#include "ui/resources/UIDataResource.h"
#include "ui/resources/UIResource.h"

namespace LightQz {

void RegisterUIAssetManagers(ResourceSingleton& resources) {
    resources.RegManager(eResType::eWgtResource, std::make_unique<UIResourceManager>());
    resources.RegManager(eResType::eUIData, std::make_unique<UIDataResourceManager>());
    resources.RegManager(eResType::eUIAtlas, std::make_unique<AtlasResourceManager>());
    resources.RegManager(eResType::eUIFont, std::make_unique<UIFontResourceManager>());
    resources.RegManager(eResType::eFont, std::make_unique<FontResourceManager>());
}

}  // namespace LightQz
