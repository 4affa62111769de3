/*
 * Parses the animation-event file into the static tables of trees, nodes and fades, and empties
 * them again. The version comes first, since it decides the form of what follows: trees, then
 * nodes, then fades from version 3 on. The presence of trees stands for a loaded file, so a failed
 * load has to drop them.
 */
#include "objects/animevent/AnimationEventResouce.h"

#include <algorithm>

#include "data/stream/ReadCount.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "objects/animevent/AnimationEventGroup.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventTree.h"
#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

// The fewest bytes that an entry takes. A node has five integers and three floats (32), an empty
// name (2) and a flag (1), which makes 35. The group of version 4 is left out because older files
// lack it.
constexpr uint32_t kIdAndNameSize = 6, kMinNodeSize = 35;

}  // namespace

std::map<int32_t, std::string>& AnimationEventResouce::s_mapState() {
    static std::map<int32_t, std::string> names;
    return names;
}

std::string AnimationEventResouce::GetFullUrl() {
    if (GlobalConfig::s_PlatformFlash && !GlobalConfig::UseDevelop()) {
        // The random query keeps a browser from answering out of its cache.
        return m_strFullUrl + "?v" + std::to_string(runtime::ToInt(MathEx::RandomMinMax(0, 100000000)));
    }
    return m_strFullUrl;
}

bool AnimationEventResouce::IsLoaded() const {
    return !AnimationEventTree::s_AllAnimationEventTree.empty();
}

bool AnimationEventResouce::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    try {
        return LoadFromStream(*m_Streamdata);
    } catch (const runtime::Error& error) {
        LDebug::Error("The animation-event file is damaged: ", error.what());
        // Trees that were read before the error are already registered, and `IsLoaded` would take
        // them for a complete file.
        AnimationEventTree::s_AllAnimationEventTree.clear();
        return false;
    }
}

bool AnimationEventResouce::LoadFromStream(RuvoStream& lf) {
    // Remembered so that the check at the end counts just the short reads of this load, not
    // earlier ones on the same stream.
    const uint32_t shortReads = lf.ShortReads();
    AnimationEventTree::s_AllAnimationEventTree.clear();
    CurVersion = std::max(lf.ReadInt(), 0);
    // Version 2 has no header of state names, and its trees have a form of their own.
    if (CurVersion == 2) {
        for (int32_t left = ReadCountOrZero(lf, kIdAndNameSize); left > 0; --left) {
            AnimationEventTree::LoadTreeV2(lf);
        }
    } else {
        LoadTreesWithHeader(lf);
    }
    for (int32_t left = ReadCountOrZero(lf, kMinNodeSize); left > 0; --left) {
        AnimationEventNode::LoadNode(lf);
    }
    if (CurVersion >= 3) {
        AnimationEventGroup::LoadStream(lf);
    }
    if (lf.ShortReads() != shortReads) {
        throw OutOfRanceError("The length of the animation-event file ");
    }
    return true;
}

void AnimationEventResouce::LoadTreesWithHeader(RuvoStream& lf) {
    const int32_t states = ReadCountOrZero(lf, kIdAndNameSize);
    AnimationEventTree::m_uNumsState = states;
    for (int32_t i = 0; i < states; ++i) {
        const int32_t id = lf.ReadInt();
        s_mapState()[id] = lf.ReadString();
    }
    for (int32_t left = ReadCountOrZero(lf, kIdAndNameSize); left > 0; --left) {
        const auto tree = AnimationEventTree::LoadTree(lf);
        for (int32_t state = 0; state < states; ++state) {
            const auto name = s_mapState().find(state);
            // Names are added in the order of the state ids, from 0. A missing id adds an empty
            // name, which keeps the later names at their index.
            tree->AddStateName(name != s_mapState().end() ? name->second : std::string());
        }
    }
}

std::vector<int32_t> AnimationEventResouce::ReadAnimations(RuvoStream& lf, std::initializer_list<int32_t> forZero) {
    const int32_t marker = lf.ReadInt();
    if (marker >= 0) {
        // A marker of 7 gives the list {7}. The sequence -1, 2, 7, 9 gives {7, 9}, where 2 is the
        // count.
        return marker == 0 ? std::vector<int32_t>(forZero) : std::vector<int32_t>{marker};
    }
    std::vector<int32_t> animations(ReadCountOrZero(lf, RuvoStream::s_IntSize));
    for (int32_t& animation : animations) {
        animation = lf.ReadInt();
    }
    return animations;
}

void AnimationEventResouce::Clear() {
    AnimationEventTree::s_AllAnimationEventTree.clear();
    AnimationEventNode::s_AllAnimationNodes.fill(nullptr);
}

void AnimationEventResouce::_DestoryRes() {
    s_mapState().clear();
    // The trees go too. Otherwise the next resource for this file would count as loaded, and never restore the nodes.
    Clear();
    // `LoadStream` adds to the fade tables without emptying them, so old pairs would otherwise
    // survive into the next load.
    AnimationEventGroup::Reset();
}

}  // namespace LightQz
