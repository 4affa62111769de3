/*
 * Pairs each editable effect kind with its component type by index, so reordering `s_type`
 * requires the same change in the map, which is built once.
 */
#include "tools/tables/PostEffectEditorConfig.h"

#include "render/post/image/Bloom.h"
#include "render/post/image/DepthOfField.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

const std::map<ePostEffectType, const runtime::Type*>& PostEffectEditorConfig::s_typeMap() {
    static const std::map<ePostEffectType, const runtime::Type*> types = {
        {s_type[0], &runtime::TypeOf<Bloom>()}, {s_type[1], &runtime::TypeOf<DepthOfField>()}};
    return types;
}

}  // namespace LightQz
