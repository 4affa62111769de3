#pragma once

#include <array>
#include <cstdint>

#include "runtime/graphics/Shader.h"

namespace LightQz {

/// The ids of the properties of the UI shaders, which draw calls and their material caches write.
struct UIShaderProperties {
    /// A shader clips to at most this many panels.
    static constexpr int kMaxClips = 4;
    /// The clip arguments for a hard edge without rotation: the sharpness in x and y, the sine and the cosine.
    static constexpr runtime::Vec4 kHardEdge{1000, 1000, 0, 1};

    static const UIShaderProperties& Get() {
        static const UIShaderProperties ids;
        return ids;
    }

    int32_t mainTex = Id("_MainTex");
    int32_t mainTexAlpha = Id("_MainTex_Alpha");
    int32_t texture2 = Id("_Texture2");
    int32_t threshold = Id("_Threshold");
    int32_t clipTex = Id("_ClipTex");
    int32_t panelAlphaMix = Id("_PanelAlphaMix");
    int32_t grayWidgets = Id("_GrayWidgets");
    int32_t uvTime = Id("_UVTime");
    /// The name of the fourth range ends in 4, as in the shaders that content brings.
    std::array<int32_t, kMaxClips> ClipRange{Id("_ClipRange0"), Id("_ClipRange1"), Id("_ClipRange2"),
                                             Id("_ClipRange4")};
    std::array<int32_t, kMaxClips> ClipArgs{Id("_ClipArgs0"), Id("_ClipArgs1"), Id("_ClipArgs2"), Id("_ClipArgs3")};

private:
    static int32_t Id(std::string_view name) { return runtime::Shader::Id(name); }
};

}  // namespace LightQz
