#pragma once

namespace LightQz {

class ResourceSingleton;

/// Registers the managers of UI templates, UI data, UI atlases, UI fonts and fonts. The engine facade calls it once.
/// Fonts also need `CustomFontManager`, which must outlive the resources.
void RegisterUIAssetManagers(ResourceSingleton& resources);

}  // namespace LightQz
