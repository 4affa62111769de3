/*
 * Runs a list of timed flashes whose level falls with each update and is written into the
 * materials. Starting a flash only marks the ones it supersedes as ended. The next update still
 * applies them, in the order of the list, so the newest flash writes last, and then removes them.
 * Flashes of merged parts share one array of levels, which exists only if merging was switched on
 * at InitSelf.
 */
#include "objects/display/features/EquipFlashFeature.h"

#include <algorithm>

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Shader.h"
#include "runtime/scene/Node.h"

namespace LightQz {

namespace {

// The id is looked up on the first call and kept, so a later change of the configured name has no
// effect.
int32_t FlashProperty() {
    static const int32_t id = runtime::Shader::Id(GlobalConfig::s_FlashLevel);
    return id;
}

// The shared material is tested first, so that OwnMaterial is asked only of a renderer that has
// one.
runtime::Material* FlashMaterial(const runtime::Node& node) {
    auto* renderer = node.Get<runtime::Renderer>();
    return renderer != nullptr && renderer->SharedMaterial() != nullptr ? renderer->OwnMaterial() : nullptr;
}

// Walks the whole subtree. A node without a fitting material is passed over, but its children are
// still visited.
void SetFlashBelow(const runtime::Node& node, float level) {
    if (runtime::Material* material = FlashMaterial(node); material != nullptr && material->Has(FlashProperty())) {
        material->Values().SetFloat(FlashProperty(), level);
    }
    for (const runtime::Node* child : node.Children()) {
        SetFlashBelow(*child, level);
    }
}

}  // namespace

bool EquipFlashFeature::InitSelf() {
    if (GlobalConfig::s_UseCombineEquipment) {
        m_arrFlashColor.emplace();
    }
    return true;
}

void EquipFlashFeature::Update(double /*fTime*/, float fDTime) {
    for (Flash& flash : m_flashes) {
        if (!flash.node) {
            flash.ended = true;
            continue;
        }
        // The level is applied before it falls, so the first update shows the full starting level.
        // With a spend time of 1, a start at 1 and steps of 0.25 seconds, five updates write 1,
        // 0.75, 0.5, 0.25 and 0; the fifth then falls to -0.25 and ends the flash.
        Apply(flash, flash.level);
        flash.level -= fDTime / s_fSpendTime;
        if (flash.level < 0) {
            flash.ended = true;
            Apply(flash, 0);
        }
    }
    // Runs backwards because RemoveFeatureByID erases from the vector, which shifts only entries
    // that were already visited.
    for (std::size_t i = m_flashes.size(); i-- > 0;) {
        if (m_flashes[i].ended) {
            RemoveFeatureByID(m_flashes[i].id);
        }
    }
}

void EquipFlashFeature::Destroy() {
    for (const Flash& flash : m_flashes) {
        if (flash.node) {
            Apply(flash, 0);  // A rider who has dismounted outlives his mount.
        }
    }
    m_flashes.clear();
    m_arrFlashColor.reset();
    Feature::Destroy();
}

void EquipFlashFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    // The test against this matters because a vector must not insert a range of its own elements.
    if (auto* copy = dynamic_cast<EquipFlashFeature*>(other); copy != nullptr && copy != this) {
        if (m_arrFlashColor && copy->m_arrFlashColor) {
            copy->m_arrFlashColor = m_arrFlashColor;
        }
        copy->m_flashes.insert(copy->m_flashes.end(), m_flashes.begin(), m_flashes.end());
        // The copied flashes keep their ids, so the counter is taken over with them and the next
        // id is a new one.
        copy->m_nEquipCurrentID = m_nEquipCurrentID;
    }
}

void EquipFlashFeature::SetKeepEyeOnEquip(runtime::Node* node, float level, int32_t position) {
    if (!GlobalConfig::s_UseCombineEquipment) {
        position = kOwnNode;
    }
    for (Flash& flash : m_flashes) {
        // For example, a request for part 2 ends the running flash of part 2, moves the flashes of
        // the other parts to the new node and leaves those with kOwnNode alone.
        if (position == kOwnNode) {
            flash.ended = flash.ended || flash.node == node;
        } else if (flash.position != kOwnNode) {
            flash.node = node;  // The merged mesh may have been rebuilt on a new node.
            flash.ended = flash.ended || flash.position == position;
        }
    }
    m_flashes.push_back({++m_nEquipCurrentID, node, level, position});
}

void EquipFlashFeature::RemoveFeatureByID(int32_t id) {
    const auto found = std::find_if(m_flashes.begin(), m_flashes.end(), [id](const Flash& f) { return f.id == id; });
    if (found == m_flashes.end()) {
        return;
    }
    // Clears only the entry in the array. The material keeps its values until the next flash of a
    // part writes the whole array.
    if (float* partLevel = PartLevel(found->position)) {
        *partLevel = 0;
    }
    m_flashes.erase(found);
}

void EquipFlashFeature::RemoveFeature(const runtime::Node* node) {
    const auto found =
        std::find_if(m_flashes.begin(), m_flashes.end(), [node](const Flash& f) { return f.node == node; });
    if (found != m_flashes.end()) {
        RemoveFeatureByID(found->id);
    }
}

// The node must exist, which both callers test first.
void EquipFlashFeature::Apply(const Flash& flash, float level) {
    if (flash.position == kOwnNode) {
        if (auto* option = flash.node->Get<SceneNodeOption>()) {
            option->SetFlashLevel(level);
        } else {
            SetFlashBelow(*flash.node, level);
        }
    } else if (runtime::Material* material = FlashMaterial(*flash.node)) {
        if (float* partLevel = PartLevel(flash.position)) {
            *partLevel = level;
            material->Values().SetFloats(FlashProperty(), *m_arrFlashColor);
        } else if (GlobalConfig::UseDevelop()) {
            LDebug::Error("合并材质闪白赋值错误");
        }
    }
}

float* EquipFlashFeature::PartLevel(int32_t position) {
    // The cast turns -1 into a huge unsigned number, so kOwnNode fails the range test just as a
    // position of 5 does.
    const bool exists = m_arrFlashColor && static_cast<uint32_t>(position) < m_arrFlashColor->size();
    return exists ? &(*m_arrFlashColor)[position] : nullptr;
}

}  // namespace LightQz
