/*
 * Keeps a group of overlay elements over one world point. SetTarget records the anchor, and each
 * Update projects that point once and gives every element the same screen position. CollectAllData
 * then gathers the sprites of effects, sprites and bars, so it should follow Update within a
 * frame.
 */
#include "objects/overlays/floating/Image3DPanel.h"

#include "objects/overlays/floating/OverlayAnchor.h"
#include "runtime/core/Required.h"

namespace LightQz {
namespace {

template <class Element>
void AppendElement(std::vector<std::shared_ptr<Element>>& list, std::shared_ptr<Element> element) {
    // Null is refused before it enters a list, because the loops below dereference the elements
    // unchecked.
    runtime::Required(element.get());
    list.push_back(std::move(element));
}

}  // namespace

void Image3DPanel::AddSprite(std::shared_ptr<Image3DSprite> sprite) {
    AppendElement(mlistSprite, std::move(sprite));
}

void Image3DPanel::AddText(std::shared_ptr<Image3DText> text) {
    AppendElement(mlistText, std::move(text));
}

void Image3DPanel::AddProgress(std::shared_ptr<Image3DProgress> progress) {
    AppendElement(mlistProgress, std::move(progress));
}

void Image3DPanel::AddEffect(std::shared_ptr<Image3DFrameEffect> effect) {
    AppendElement(mlistEffect, std::move(effect));
}

void Image3DPanel::SetTarget(DisplayObjectQz* target, eBoneName posName, runtime::Vec3 offset) {
    const OverlayAnchor anchor = OverlayAnchor::Of(target, posName);
    if (anchor.node != nullptr) {
        mTarget = target;
        mTargetTF = &anchor.node->Transform();
    }
    mTargetPos = anchor.position;
    m_vPosOffset = offset;
}

// The header only declares this template, so its callers have to be in this source file, after the
// definition.
template <class Visit>
void Image3DPanel::ForEachElement(Visit visit) {
    const auto visitAll = [&visit](const auto& list) {
        for (const auto& element : list) {
            visit(*element);
        }
    };
    visitAll(mlistEffect);
    visitAll(mlistSprite);
    visitAll(mlistText);
    visitAll(mlistProgress);
}

void Image3DPanel::Update(float dTime, const OverlayView& view) {
    // The live position needs both the display and the transform; if either is gone, the position
    // stored by SetTarget is used.
    const runtime::Vec3 target = mTargetTF && mTarget ? mTargetTF->Position() : mTargetPos;
    const runtime::Vec2 screen = view.ScreenPoint(target + m_vPosOffset);
    ForEachElement([=](Image3DElement& element) {
        element.SetScreenPosition(screen.x, screen.y);
        element.Update(dTime);
    });
}

void Image3DPanel::CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const {
    const auto collect = [&](const auto& list) {
        for (const auto& element : list) {
            element->CollectAllData(trans, unTrans);
        }
    };
    collect(mlistEffect);
    collect(mlistSprite);
    collect(mlistProgress);
}

void Image3DPanel::Destroy() {
    // Callers may still share the elements, so clearing the lists alone would not destroy them.
    ForEachElement([](Image3DElement& element) { element.Destroy(); });
    mlistEffect.clear();
    mlistSprite.clear();
    mlistText.clear();
    mlistProgress.clear();
}

}  // namespace LightQz
