#include "ui/resources/UIResource.h"

#include "kernel/data/WorldType.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UISprite.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/text/UILabel.h"

namespace LightQz {

runtime::Ref<runtime::Transform>& UIResource::uiroot() {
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
        uiroot() = &instance->Transform();
        instance->SetActive(true);
        return;
    }
    Localize(*instance);
    instance->SetParent(&uiroot()->GetNode(), runtime::Keep::Local);
    instance->SetActive(false);
}

void UIResource::Localize(const runtime::Node& instance) {
    const LanguageSingleton* languages = LanguageSingleton::Inst;
    if (languages == nullptr || languages->GetCurLanguage().empty() || !LanguageSingleton::_isSuppurtMultiLan) {
        return;
    }
    for (UILabel* label : instance.GetAllBelow<UILabel>(true)) {
        UIFontGlobalUtil::UpdateGlobalUIFont(*label);
    }
    if (LanguageSingleton::s_RepleceUIAtlasEnable) {
        for (UISprite* sprite : instance.GetAllBelow<UISprite>(true)) {
            UIFontGlobalUtil::UpdateGlobalUISprite(*sprite);
        }
    }
}

}  // namespace LightQz
