/*
 * Plays floating texts with pooled effects. `InitManager` fills the pool, and `ProLoadResLoaded`
 * maps effect names to clips, without which `SetFlowEffect` starts nothing. A started effect moves
 * from `m_effectsPool` to `m_listEffect`, once finished to `m_finishList`, and after its `Destroy`
 * back to the pool. `CollectAllData` reads the second of these lists only.
 */
#include "objects/overlays/floating/FloatStringManager.h"

#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/overlays/floating/FloatStringResource.h"
#include "objects/overlays/floating/OverlayAnchor.h"
#include "objects/tables/FloatStringCsv.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

void FloatStringManager::InitManager() {
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<FloatStringCsv>(eAllCSV::eFloatString);
    }
    while (m_effectsPool.size() < S_INIT_EFFECT_COUNT) {
        m_effectsPool.push_back(std::make_unique<Image3DFloatStringEffect>());
    }
}

void FloatStringManager::ProLoadResLoaded() {
    if (m_floatStringCsv == nullptr) {
        m_floatStringCsv = CsvWrapperManager::Inst->GetCsv<FloatStringCsv>(eAllCSV::eFloatString);
    }
    RegistAnimation();
}

void FloatStringManager::RegistAnimation() {
    ResourceUse use;
    use.Request(DataConfig::s_FloatString);  // It has been loaded by now.
    const auto* resource = dynamic_cast<const FloatStringResource*>(use.Get().get());
    if (resource != nullptr && resource->IsLoaded() && m_floatStringCsv != nullptr) {
        for (const auto& clip : resource->GetAnimationData()->GetAnimationClipsData()) {
            // The table translates the clip's name in the resource into the effect name that
            // callers use. Clips without a row are skipped, and of two with the same effect name
            // the later wins.
            if (const FloatStringCsv::Row row = m_floatStringCsv->GetInfoByResName(clip->_name)) {
                m_typeAnimation[row->strEffectName] = clip;
            }
        }
    }
}

void FloatStringManager::UnInitManager() {
    CsvWrapperManager::Inst->RemoveCSV(eAllCSV::eFloatString);
}

void FloatStringManager::SetFlowEffect(std::span<const int32_t> flow, std::string_view effectName,
                                       const DisplayObjectQz* target, eBoneName posName, runtime::Vec3 posOffset) {
    const auto clip = m_typeAnimation.find(effectName);
    // The request is dropped without a message if the name has no clip or the count is above the
    // limit.
    if (GetFloatStringCount() > GlobalConfig::s_FloatStringMaxRenderCount || clip == m_typeAnimation.end()) {
        return;
    }
    if (m_effectsPool.empty()) {
        m_effectsPool.push_back(std::make_unique<Image3DFloatStringEffect>());
    }
    Image3DFloatStringEffect& effect = *m_effectsPool.back();
    effect.SetFlowEffect(flow, target, posName, posOffset, clip->second, eImage3DAlign::eAlign_Center);
    effect.Play();
    // The move leaves a null at the end of the pool, which `pop_back` then removes.
    m_listEffect.push_back(std::move(m_effectsPool.back()));
    m_effectsPool.pop_back();
}

void FloatStringManager::Update(double time) {
    const OverlayView view = OverlayView::Current();
    for (auto& effect : m_listEffect) {
        if (effect->IsFinished()) {
            // The entry becomes null here and is erased after the loop, so the list does not
            // change while it is walked.
            m_finishList.push_back(std::move(effect));
        } else {
            effect->Update(time, view);
        }
    }
    std::erase(m_listEffect, nullptr);
    // Spreads the `Destroy` calls over several updates: with 7 finished effects and a limit of 3,
    // successive updates take 3, 3 and 1.
    for (std::size_t i = 0; i < S_LIMIT_DISTORY_COUNT && !m_finishList.empty(); ++i) {
        m_finishList.back()->Destroy();
        m_effectsPool.push_back(std::move(m_finishList.back()));
        m_finishList.pop_back();
    }
}

void FloatStringManager::CollectAllData(UICombineSpriteDataCollection& trans,
                                        UICombineSpriteDataCollection& unTrans) const {
    for (const auto& effect : m_listEffect) {
        // A finished effect stays in the list until the next `Update` sorts it out, so it must be
        // skipped here.
        if (!effect->IsFinished()) {
            effect->CollectAllData(trans, unTrans);
        }
    }
}

}  // namespace LightQz
