#pragma once

#include <cstdint>
#include <string>

namespace luaBridge {

/// How `UIShowFacade::OpenView` places, masks and animates a view. Every opening replaces the settings of the last.
struct ViewOptions {
    int32_t layerType = 0;
    // The arguments of `UIUtilsFacade::UIPanelLayout`.
    int32_t positionType = 0;
    float posX = 0;
    float posY = 0;
    bool isLocalPos = true;
    /// Whether the mask dims everything below the view.
    bool isShowMask = false;
    /// "Default", or the band of the layer that the view slides with, such as "Left".
    std::string aniDir = "Default";
    /// With `isDefaultUITween`: whether the view itself slides and fades in and out.
    bool isSelfTween = false;
    /// With a mask on the main layer: whether the view covers the game world.
    bool isCloseCamera = false;
    /// Whether the view's node is active when it is shown.
    bool isInitActive = true;
    /// Whether closing deactivates the view at once. Otherwise it is moved out of sight, and deactivated later.
    bool isSetActiveClose = true;
    /// Whether the bands slide out while the view is open.
    bool isDefaultUITween = false;
    float maskAlpha = 0.5f;
    /// The band that stays, or -1. From 0 on, it also puts the view's mask below all layers.
    int32_t noTweenDirIndex = -1;
};

}  // namespace luaBridge
