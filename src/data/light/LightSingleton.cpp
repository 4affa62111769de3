#include "data/light/LightSingleton.h"

#include <string>

#include "kernel/core/SingletonDeclare.h"
#include "kernel/math/MathEx.h"
#include "runtime/graphics/Light.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Keep;
using runtime::Light;
using runtime::Node;

LightSingleton::LightSingleton()
    : Singleton(true, eSingletonInitDeclare::eLightingSingleton, eSingletonDeclare::eLightingSingleton),
      m_LightRoot(Node::Create("lightroot")),
      m_LightDRoot(Node::Create("dlightroot")),
      m_LightPRoot(Node::Create("plightroot")) {}

void LightSingleton::InitSingleton() {
    m_LightPRoot->SetParent(m_LightRoot.Get(), Keep::Local);
    m_LightDRoot->SetParent(m_LightRoot.Get(), Keep::Local);

    for (int32_t i = 0; i < kPointLights; ++i) {
        Node* node = Node::Create("plight" + std::to_string(i), m_LightPRoot.Get());
        m_PLights[i] = node;
        node->SetActive(false);
        node->Transform().SetLocalPosition({-1000, 0, 0});
        Light* light = node->Add<Light>();
        light->cullingMask = 0;  // the light's user sets the layers that it affects
        light->kind = Light::Kind::Point;
    }

    constexpr struct {
        const char* name;
        eWorldType world;
    } kWorlds[] = {
        {"modellight", eWorldType::eTrueWorld},
        {"scenelight", eWorldType::eTrueWorld},
        {"smallworldlight", eWorldType::eSmallPhotoWorld},
        {"normalworldlight", eWorldType::eNormalPhotoWorld},
        {"bigworldlight", eWorldType::eBigPhotoWorld},
        {"tipsworldlight", eWorldType::eTipsPhotoWorld},
        {"customworldlight", eWorldType::eCustomWorld0},
        {"cutsceneworldlight", eWorldType::eCutSceneWorld},
    };
    for (std::size_t i = 0; i < m_DLights.size(); ++i) {
        Node* node = Node::Create(kWorlds[i].name, m_LightDRoot.Get());
        m_DLightsObject[i] = node;
        node->SetActive(false);
        m_DLights[i] = node->Add<Light>();
        m_DLights[i]->cullingMask = static_cast<uint32_t>(WorldMask::GetWorldCullMask(kWorlds[i].world));
    }
}

void LightSingleton::UnInitSingleton() {
    for (runtime::Ref<Node>& node : m_PLights) {
        runtime::Destroy(node.Get());
        node = nullptr;
    }
    for (runtime::Ref<Node>& node : m_DLightsObject) {
        runtime::Destroy(node.Get());
        node = nullptr;
    }
    m_DLights.fill(nullptr);
    for (runtime::Ref<Node>* root : {&m_LightPRoot, &m_LightDRoot, &m_LightRoot}) {
        runtime::Destroy(root->Get());
        *root = nullptr;
    }
}

void LightSingleton::SetUseCustomWorldDLight(int32_t nIndex, runtime::Vec3 /*vDir*/, runtime::Color /*col*/,
                                             float /*fInt*/, uint32_t /*uWorldCullMask*/) {
    if (static_cast<uint32_t>(nIndex) < m_DLightsObject.size() && m_DLightsObject[nIndex]) {
        m_DLightsObject[nIndex]->SetActive(true);
    }
}

void LightSingleton::CloseAllPoints() {
    if (Inst == nullptr) {
        return;
    }
    for (const runtime::Ref<Node>& node : Inst->m_PLights) {
        if (node) {
            node->SetActive(false);
        }
    }
}

bool LightSingleton::SetPointLightInfo(int32_t idx, runtime::Vec3 vPos, float fRange, float fInt, runtime::Color col) {
    if (idx < 0 || idx >= kPointLights || !m_PLights[idx]->Active()) {
        return false;
    }
    m_PLights[idx]->Transform().SetLocalPosition(vPos);
    Light* light = GetPointLight(idx);
    light->range = fRange;
    light->intensity = fInt;
    light->color = col;
    return true;
}

Light* LightSingleton::GetPointLight(int32_t idx) const {
    return m_PLights[MathEx::ClampInt(idx, 0, kPointLights - 1)]->Get<Light>();
}

bool LightSingleton::ActivePointLight(int32_t idx, bool bActive) {
    m_PLights[MathEx::ClampInt(idx, 0, kPointLights - 1)]->SetActive(bActive);
    return true;
}

}  // namespace LightQz
