/*
 * Plays a merged effect by handing the materials of its parts to a shared description once per
 * frame. InitCombineData sizes the part and material lists and should run before Start, which
 * collects the materials and replays at once. Replay records the start time from which Update
 * derives the elapsed time, and Update stays idle until a replay has succeeded.
 */
#include "components/effects/CustomAnimationController.h"

#include <algorithm>

#include "data/anim/EffectCombineDataBeta.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const runtime::Described<CustomAnimationController> describedCustomAnimationController;

void CustomAnimationController::Describe(runtime::TypeInfo<CustomAnimationController>& type) {
    type.Name("LightQz.CommonSystem.Proxy.CustomAnimationController")
        .Base<RuvoBehaviour>()
        .Field("m_fSpeed", &CustomAnimationController::m_fSpeed);
}

void CustomAnimationController::InitCombineData(const std::shared_ptr<EffectCombineDataBeta>& combineData) {
    if (combineData == nullptr) {
        return;
    }
    m_combineData = combineData;
    // A negative count gives empty lists. With a count of 3, the parts 0 to 2 have a slot, and
    // "merger3" is reported and skipped.
    m_arrCombinedObject.assign(std::max(combineData->combineObjectNum, 0), nullptr);
    m_arrMaterial.assign(m_arrCombinedObject.size(), nullptr);
    FindAllCombinedObject(GetNode());
}

void CustomAnimationController::FindAllCombinedObject(runtime::Node& node) {
    constexpr std::string_view kPartMark = "merger";
    // The search stops at a node with the mark, so a part nested inside another part is not found.
    if (node.Name().find(kPartMark) == std::string::npos) {
        for (runtime::Node* child : node.Children()) {
            FindAllCombinedObject(*child);
        }
        return;
    }
    // The name "merger2" leaves "2" and so fills slot 2. If two nodes carry the same number, the
    // one visited last keeps the slot.
    const int32_t number = StringProxy::String2Int(runtime::text::Replace(node.Name(), kPartMark, ""));
    if (number < 0 || number >= std::ssize(m_arrCombinedObject)) {
        LDebug::Error("The merged effect " + GetNode().Name() + " has no slot for the part " + node.Name());
        return;
    }
    m_arrCombinedObject[number] = &node;
}

// A part without a node or renderer leaves its material entry as it was, so an entry that is still
// null makes the next Replay collect again.
void CustomAnimationController::GetMatrial() {
    for (std::size_t i = 0; i < m_arrCombinedObject.size(); ++i) {
        const runtime::Node* part = m_arrCombinedObject[i].Get();
        if (auto* renderer = part != nullptr ? part->Get<runtime::Renderer>() : nullptr) {
            m_arrMaterial[i] = renderer->OwnMaterial();
        }
    }
}

void CustomAnimationController::Start() {
    GetMatrial();
    Replay();
}

void CustomAnimationController::Replay() {
    const std::shared_ptr<EffectCombineDataBeta> data = m_combineData.lock();
    if (data == nullptr) {
        LDebug::Error("合并资源为空，资源已被释放");
        return;
    }
    if (std::ranges::any_of(m_arrMaterial, [](const auto& material) { return !material; })) {
        GetMatrial();
    }
    // If the description refuses the materials, this also stops an effect that was already
    // playing.
    m_bIsStart = data->InitCombineMat(m_arrMaterial);
    if (m_bIsStart) {
        m_fStartTame = runtime::Time::Now();
    } else {
        LDebug::Error("材质为空,该特效节点为:" + GetNode().Name() + ",请检查");
    }
}

void CustomAnimationController::Update() {
    if (!m_bIsStart) {
        return;
    }
    if (const std::shared_ptr<EffectCombineDataBeta> data = m_combineData.lock()) {
        // With a speed of 2, the description receives 6 three seconds after the replay.
        data->UpdateCombinedObject((runtime::Time::Now() - m_fStartTame) * m_fSpeed, m_arrMaterial);
    }
}

void CustomAnimationController::OnNodeDestroyed() {
    for (const runtime::Ref<runtime::Material>& material : m_arrMaterial) {
        runtime::Destroy(material.Get());
    }
    m_arrMaterial.clear();
    m_arrCombinedObject.clear();
    m_combineData.reset();
}

}  // namespace LightQz
