/*
 * Turns a loaded UI template into instances. `SetSceneNode` keeps the loaded tree as a
 * switched-off master, `InstantiateSceneNode` clones it, and `ComBinScenenode1` puts the clone
 * into the scene. The root in `uiroot()` is shared by all templates, so which one supplies it
 * depends on the order in which instances are combined.
 */
#include "ui/resources/UIResource.h"

#include "kernel/data/WorldType.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/language/localize/ImageLocalization.h"
#include "ui/language/localize/LabelLocalization.h"
#include "ui/language/style/UILabelMark.h"
#include "ui/language/style/UILabelStyleManager.h"
#include "ui/text/UILabel.h"

namespace LightQz {

runtime::Ref<runtime::Transform>& UIResource::uiroot() {
    // The reference is allocated and never freed, so no destructor runs at exit and late users
    // still find it.
    static auto& root = *new runtime::Ref<runtime::Transform>;
    return root;
}

void UIResource::SetSceneNode(runtime::Object* obj) {
    auto* master = dynamic_cast<runtime::Node*>(obj);
    m_go = master;
    if (master != nullptr) {
        master->SetActive(false);
    }
}

runtime::Object* UIResource::InstantiateSceneNode(eCullLayerDefine layer) {
    if (!m_go) {
        return nullptr;
    }
    Resource::InstantiateSceneNode(layer);
    runtime::Node* instance = runtime::Clone(static_cast<runtime::Node*>(m_go.Get()));
    // For the UI layer, the nodes keep the layers that the template gave them.
    if (layer != eCullLayerDefine::eCL_UI) {
        SetSceneNodeToLayer(*instance, layer);
    }
    return instance;
}

void UIResource::ComBinScenenode1(runtime::Object* obj, eCullLayerDefine /*layer*/) {
    auto* instance = dynamic_cast<runtime::Node*>(obj);
    if (instance == nullptr) {
        return;
    }
    if (!uiroot()) {
        // The root is neither localised nor given a parent. It has to be switched on, since the
        // master is off.
        uiroot() = &instance->Transform();
        instance->SetActive(true);
        return;
    }
    Localize(*instance);
    // Keeps the template's local placement relative to the root instead of its place in the world.
    instance->SetParent(&uiroot()->GetNode(), runtime::Keep::Local);
    instance->SetActive(false);
}

void UIResource::Localize(const runtime::Node& instance) const {
    const LanguageSingleton* languages = LanguageSingleton::Inst;
    if (languages == nullptr || languages->GetCurLanguage().empty()) {
        return;
    }
    for (UILabel* label : instance.GetAllBelow<UILabel>(true)) {
        if (LanguageSingleton::_isSuppurtMultiLan) {
            UIFontGlobalUtil::UpdateGlobalUIFont(*label);
        }
        // A localisation component that the template brings along is left as it is.
        if (label->GetNode().Get<LabelLocalization>() == nullptr) {
            label->GetNode().Add<LabelLocalization>()->TemplateText();
        }
    }
    if (bUseUILabelMarkEnable) {
        for (UITextWidget* label : instance.GetAllBelow<UITextWidget>(true)) {
            auto* mark = label->GetNode().GetOrAdd<UILabelMark>();
            mark->m_hashID = UILabelStyleManager::GetNewLabelHashCode(*label, &instance);
            mark->Apply();  // Scripts can change a label on a hidden page before it wakes.
        }
    }
    if (LanguageSingleton::s_RepleceUIAtlasEnable) {
        // Sprites and textures share this, so a node with both gets one component. An existing
        // component keeps its root.
        const auto addImageTexts = [&](runtime::Node& node) {
            if (node.Get<ImageLocalizationEx>() == nullptr) {
                node.Add<ImageLocalizationEx>()->root = &instance.Transform();
            }
        };
        for (UISprite* sprite : instance.GetAllBelow<UISprite>(true)) {
            if (LanguageSingleton::_isSuppurtMultiLan) {
                UIFontGlobalUtil::UpdateGlobalUISprite(*sprite);
            }
            addImageTexts(sprite->GetNode());
        }
        for (UITexture* texture : instance.GetAllBelow<UITexture>(true)) {
            addImageTexts(texture->GetNode());
        }
    }
}

}  // namespace LightQz
