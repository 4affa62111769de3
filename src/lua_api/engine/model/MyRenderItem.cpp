/*
 * Fades by overwriting the alpha of the material's colours, so repeated calls do not add up.
 */
#include "lua_api/engine/model/MyRenderItem.h"

#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"

namespace luaBridge {

static const runtime::Described<MyRenderItem> describedMyRenderItem;

void MyRenderItem::Describe(runtime::TypeInfo<MyRenderItem>& type) {
    type.Name("luaBridge.RenderItem.MyRenderItem").Base<Behaviour>().Field("render", &MyRenderItem::render);
}

void MyRenderItem::SetAlpha(float alpha) {
    // The ids are looked up only on the first call and then kept for all instances.
    static const int32_t properties[] = {runtime::Shader::Id("_Color"), runtime::Shader::Id(COLOR)};
    runtime::Material* material = render->OwnMaterial();
    for (const int32_t property : properties) {
        if (material != nullptr && material->Has(property)) {
            // Starts from the current colour so that red, green and blue stay as they are.
            runtime::Color color = material->GetColor(property);
            color.a = alpha;
            material->Values().SetColor(property, color);
        }
    }
}

}  // namespace luaBridge
