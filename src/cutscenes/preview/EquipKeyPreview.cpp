/*
 * Turns the equipment keys of a role into a list of complete equipment states and brings the
 * displayed role from one state to another. `AnalyseKeyData` builds the states and must run first;
 * without them `MainpulateKey` does nothing. `MainpulateKey` finds the state for a time and calls
 * `Show` only if it is not the current one. `Show` compares the wanted state with `mShown`, which
 * therefore has to match what the display really carries.
 */
#include "cutscenes/preview/EquipKeyPreview.h"

#include <algorithm>

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {
namespace {

// Suit parts use the slots from the first constant up to, but not including, the second.
// Attachments may use any slot below the second.
constexpr std::size_t kFirstPartSlot = BoneName::GetEquipmentStartIndex();
constexpr std::size_t kPreviewedSlots = BoneName::GetEquipmentEndIndex();

bool HoldsID(const std::vector<int32_t>& ids, int32_t id) {
    return std::ranges::find(ids, id) != ids.end();
}

}  // namespace

void EquipKeyPreview::AnalyseKeyData() {
    DisplayObjectQz* display = DisplayObject();
    if (display == nullptr) {
        return;
    }
    const bool firstAnalysis = mSections.empty();
    // `Apply` reads the starting equipment from the front, so it must be in place before the keys
    // are processed.
    mSections = {GetInitEquip()};
    for (const auto& key : itemData.GetKeys(eCutSceneKeyType::eEquip)) {
        // A section starts as a copy of the one before and so holds the whole equipment. Jumping
        // to any time, forwards or backwards, needs no replay of keys.
        Section section = mSections.back();
        section.startTime = key->KeyTime();
        for (const CutSceneEquipKeyData& entry : static_cast<const CutSceneEquipKey&>(*key).mEquipKeyDatas) {
            Apply(entry, section);
        }
        mSections.push_back(std::move(section));
    }

    // Taking off all attachments makes the empty lists that `mShown` gets below true.
    for (std::size_t slot = 0; slot < kPreviewedSlots; ++slot) {
        display->DetachAllObject(static_cast<eBoneName>(slot), true);
    }
    // Suit parts are not taken off here, so a later analysis keeps the parts that the last `Show`
    // recorded.
    if (firstAnalysis) {
        mShown.changePartID = mSections.front().changePartID;
    }
    mShown.attachResID.assign(kPreviewedSlots, {});
    mShown.attachDisID.assign(kPreviewedSlots, 0);
    preTimePos.reset();
}

EquipKeyPreview::Section EquipKeyPreview::GetInitEquip() const {
    Section section;
    section.attachResID.resize(kPreviewedSlots);
    DisplayObject()->GetInitialEquip(&section.changePartID, &section.attachResID, &section.attachDisID);
    // The fixed lengths let the other methods index by slot without a check. Missing entries
    // become 0 or an empty list.
    section.changePartID.resize(kPreviewedSlots - kFirstPartSlot);
    section.attachResID.resize(kPreviewedSlots);
    section.attachDisID.resize(kPreviewedSlots);
    return section;
}

void EquipKeyPreview::Apply(const CutSceneEquipKeyData& entry, Section& section) const {
    using enum eCutSceneEquipType;
    // A negative bone name becomes a huge number in this cast and fails the range check too.
    const auto slot = static_cast<std::size_t>(entry.mBoneName);
    if (slot >= kPreviewedSlots) {
        return;
    }
    std::vector<int32_t>& resources = section.attachResID[slot];
    if (entry.mType == eAttachRes && entry.mID != 0 && !HoldsID(resources, entry.mID)) {
        resources.push_back(entry.mID);
    } else if (entry.mType == eDetachRes) {
        std::erase(resources, entry.mID);
    } else if (entry.mType == eAttachDisplay) {
        section.attachDisID[slot] = entry.mID;
    } else if (entry.mType == eDetachDisplay && entry.mID != 0) {
        // A slot holds one display, so the entry's id is not compared with the one in the slot.
        section.attachDisID[slot] = 0;
    } else if (entry.mType == eChangePart && slot >= kFirstPartSlot) {
        const std::size_t part = slot - kFirstPartSlot;
        // An empty name brings back the starting part.
        section.changePartID[part] = entry.mName.empty() ? mSections.front().changePartID[part] : entry.mID;
    }
}

std::size_t EquipKeyPreview::FindCurTimeIdx(float time) const {
    std::size_t index = 0;
    // The search relies on ascending start times. With sections at 0, 2 and 5, the times 2 and 3
    // both give index 1. Of several keys at the same time the last wins, and its section includes
    // the changes of the others.
    while (index + 1 < mSections.size() && mSections[index + 1].startTime <= time) {
        ++index;
    }
    return index;
}

void EquipKeyPreview::MainpulateKey(float currentTime) {
    if (mSections.empty() || DisplayObject() == nullptr || DisplayObject()->GetNode() == nullptr) {
        return;
    }
    // An empty `preTimePos` differs from every index, so the first call after an analysis shows
    // its section even if the index is the same as before.
    if (const std::size_t index = FindCurTimeIdx(currentTime); preTimePos != index) {
        preTimePos = index;
        Show(mSections[index]);
    }
}

void EquipKeyPreview::Show(const Section& section) {
    DisplayObjectQz& display = *DisplayObject();
    for (std::size_t slot = 0; slot < kPreviewedSlots; ++slot) {
        const auto bone = static_cast<eBoneName>(slot);
        // With 7 and 8 shown and 8 and 9 wanted, 7 is detached, 9 is attached and 8 is left alone.
        for (const int32_t id : mShown.attachResID[slot]) {
            if (!HoldsID(section.attachResID[slot], id)) {
                display.DetachObject_Engine(bone, id, false);
            }
        }
        for (const int32_t id : section.attachResID[slot]) {
            if (!HoldsID(mShown.attachResID[slot], id)) {
                CutSceneDisplays::Attach(display, bone, id, false, csData.WorldType());
            }
        }
        const int32_t oldDisplay = mShown.attachDisID[slot], newDisplay = section.attachDisID[slot];
        if (oldDisplay != newDisplay && oldDisplay != 0) {
            display.DetachObject_Engine(bone, oldDisplay, true);
        }
        if (oldDisplay != newDisplay && newDisplay != 0) {
            CutSceneDisplays::Attach(display, bone, newDisplay, true, csData.WorldType());
        }
    }
    for (std::size_t part = 0; part < section.changePartID.size(); ++part) {
        if (section.changePartID[part] != mShown.changePartID[part]) {
            display.ChangeEquipment_Engine(section.changePartID[part], static_cast<eBoneName>(kFirstPartSlot + part),
                                           false);
        }
    }
    mShown = section;
}

}  // namespace LightQz
