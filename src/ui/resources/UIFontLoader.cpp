/*
 * Builds a node with a `UIFont` from a token stream: the constructor makes the node, and `_Parse`
 * fills the font and then resolves its references among the resources that were added before
 * parsing.
 */
#include "ui/resources/UIFontLoader.h"

#include "resources/core/ResourceSingleton.h"
#include "runtime/scene/Node.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

UIFontLoader::UIFontLoader(std::string resourceName, RuvoStream* stream)
    : ResourceLoaderBase(std::move(resourceName), stream) {
    const runtime::Transform* root = ResourceSingleton::Inst->s_gUIFontRootTransform.Get();
    // Without a font root, the node gets no parent.
    m_gUIFontObject = runtime::Node::Create(m_sResourceName, root != nullptr ? &root->GetNode() : nullptr);
}

runtime::Node* UIFontLoader::GetResult() const {
    return m_gUIFontObject.Get();
}

void UIFontLoader::_Parse(int32_t token) {
    if (token != FLAG_SINGLE_UI_DATA_TOKEN) {
        FailOnUnknownToken(token);
        return;
    }
    UIFont& font = *m_gUIFontObject->Add<UIFont>();
    font.UnSerializable(*m_stream);
    font.ConstructRefResource(font, m_dResourcesNeeded);
}

}  // namespace LightQz
