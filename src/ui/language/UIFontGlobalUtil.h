#pragma once

#include "resources/core/ResourceUse.h"

namespace runtime {
class Node;
}

namespace LightQz {

class UIFontGlobalData;
class UILabel;
class UISprite;

using OnUIFontGlobalLoadedCom = runtime::Delegate<void()>;

/// The global font of the current language: a UI template with a replacement for each authored bitmap font, and an
/// atlas for the sprites that contain text. The UI facade instantiates and destroys it, and new UI instances pass their
/// labels and sprites to it. Nothing is replaced until it has been loaded and instantiated.
class UIFontGlobalUtil {
public:
    static constexpr std::string_view s_uifontGLobalResNamePrefix = "ui_uifontglobal_";

    /// Requests the template. The callback runs once the load has ended, which may be at once. A request that is
    /// refused is logged and gives false.
    static bool LoadGlobalFont(OnUIFontGlobalLoadedCom onLoaded);
    /// Instantiates the template, if it was requested. The UI root must exist.
    static void InitGlobalResGO();
    /// Takes the replacements from an instance of the template.
    static void SetGlobalGO(runtime::Node* node);
    static void DestroyGlobalFont();

    static void UpdateGlobalUIFont(UILabel& label);
    static void UpdateGlobalUISprite(UISprite& sprite);

private:
    struct State {
        ResourceUse _uifontRes;
        runtime::Ref<runtime::Node> _globalBitMapRootGo;
        runtime::Ref<UIFontGlobalData> _globalBitMapFont;
        OnUIFontGlobalLoadedCom _onLoadedComCall;
    };

    static State& GetState();
    static void OnLoadEnded(bool loaded);
};

}  // namespace LightQz
