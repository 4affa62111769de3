/*
 * Splits the pool's slot list into runs of one mesh each, adding and pruning meshes to fit. A mesh
 * has no fixed quads: when a slot is removed, the later ones move up by one at the next `Update`.
 */
#include "objects/overlays/quads/UICombineObjectList.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"

namespace LightQz {

UICombineObjectList::UICombineObjectList(eCombineType type)
    : CombinePlaneObjectListBase(
          type, std::make_unique<CombinePlaneInfoFreePool>(
                    type == eCombineType::eCT_ImageTrans ? S_MAX_COUNT_PER_OBJECT : S_MAX_COUNT_PER_UNTRANS_OBJECT)) {}

void UICombineObjectList::SetTexture(runtime::Material* source) {
    m_texture = source;
    for (const auto& mesh : vList) {
        mesh->SetTexture(*m_texture);
    }
}

void UICombineObjectList::SetVisible(bool show) {
    for (const auto& mesh : vList) {
        mesh->SetVisible(show);
    }
}

void UICombineObjectList::Update() {
    const std::span<CombinePlaneInfo* const> slots = m_data->GetList();
    const auto perMesh = static_cast<std::size_t>(m_data->MAXCount());
    // Rounds up: 81 slots at 80 per mesh need (81 + 79) / 80 = 2 meshes, and the second draws 1
    // slot. No slots need no mesh.
    const std::size_t needed = (slots.size() + perMesh - 1) / perMesh;
    while (vList.size() < needed) {
        vList.push_back(std::make_unique<UICombineObject>(eType(), m_data->MAXCount()));
        if (m_texture) {
            vList.back()->SetTexture(*m_texture);
        }
    }
    for (std::size_t i = 0; i < vList.size(); ++i) {
        vList[i]->SetVisible(i < needed);
        if (i < needed) {
            vList[i]->Update(slots.subspan(i * perMesh, std::min(perMesh, slots.size() - i * perMesh)));
        }
    }

    mMaxObject = std::max(mMaxObject, needed);
    if (GlobalConfig::FrameCount() - mPreFrame >= S_MAX_COUNT_DESTROY_OBJECT) {
        mPreFrame = GlobalConfig::FrameCount();
        // This only shrinks the vector, since it has held every mesh needed since the last
        // pruning. The maximum includes this frame, so no mesh in use is destroyed.
        vList.resize(mMaxObject);
        mMaxObject = 0;
    }
}

}  // namespace LightQz
