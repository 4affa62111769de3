/*
 * Records an instance's renderer in its option component, together with the material that later
 * changes should go to.
 */
#include "resources/loaders/templates/IEngineObjectConstructor.h"

#include "components/option/SceneNodeOption.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

void OptionTarget::StoreRenderer(runtime::Renderer& renderer) const {
    if (isRoot) {
        option._rootName.reset();
    }
    option._bPureNode = false;

    runtime::Material* shared = renderer.SharedMaterial();
    record._render = &renderer;
    // All conditions must hold: "lightqz/particle/add" counts only in a combined template.
    // Otherwise the renderer gets its own material.
    record._bSharedMat = isNativeCombined && shared != nullptr && shared->Shader() != nullptr &&
                         shared->Shader()->Name().find("lightqz/particle/") != std::string::npos;
    record._mtrl = record._bSharedMat ? shared : renderer.OwnMaterial();
    record.RememberMaterial();
}

}  // namespace LightQz
