/*
 * Checks a stored number against both ends of the enum, since it is signed; 0 to 2 pass, and -1 or
 * 3 fall back.
 */
#include "resources/loaders/RendererType.h"

#include <string>

#include "kernel/core/LDebug.h"

namespace LightQz {

eRendererType RendererType::Int2Type(int32_t value) {
    const auto type = static_cast<eRendererType>(value);
    if (type >= eRendererType::eMeshRenderer && type <= eRendererType::eSpriteRenderer) {
        return type;
    }
    LDebug::Error("错误的Renderer类型" + std::to_string(value));
    return eRendererType::eMeshRenderer;
}

}  // namespace LightQz
