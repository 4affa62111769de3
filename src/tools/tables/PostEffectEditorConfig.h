#pragma once

#include <array>
#include <map>

#include "render/post/PostEffectType.h"
#include "runtime/core/Types.h"

namespace LightQz {

/// The kinds of post effect that the post-effect editor can edit, and the component that edits each.
struct PostEffectEditorConfig {
    static constexpr std::array<ePostEffectType, 2> s_type = {ePostEffectType::eBloom, ePostEffectType::eDepthOfField};
    static const std::map<ePostEffectType, const runtime::Type*>& s_typeMap();
};

}  // namespace LightQz
