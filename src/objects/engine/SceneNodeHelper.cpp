/*
 * Builds scene nodes, walks their subtrees, swaps suit parts and wraps small transform, collider
 * and lookup tasks. The functions keep no state of their own; what must last lives in the node's
 * SceneNodeOption and its record, where InitSceneNode() enters the renderer, animation and
 * collider that it adds. Functions that go through OptionOf() need a node that already has this
 * component. For a change of suit, FindAllSuitPart() sorts children into slots, and ChangeSuit()
 * works on one slot at a time, moving mesh, material and bones.
 */
#include "objects/engine/SceneNodeHelper.h"

#include <algorithm>
#include <array>

#include "components/collision/ECCollider.h"
#include "components/effects/PlayerEffectControl.h"
#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Node;
using runtime::Renderer;
using runtime::SkinnedRenderer;
using runtime::Vec3;

namespace {

// The position in this array is the texture id: "_MainTex" is 0 and "_Texture8" is 7. Both lookup
// functions rest on this order.
constexpr std::array<std::string_view, 8> kTextureSlotNames = {"_MainTex",  "_Texture2", "_Texture3", "_Texture4",
                                                               "_Texture5", "_Texture6", "_Texture7", "_Texture8"};
constexpr char kMissingPart[] = "model can not find this part!! please check it!!";

/// Visits the descendants depth first, each before its children.
template <class Visit>
void ForEachDescendant(Node& node, const Visit& visit) {
    for (int32_t i = 0; i < node.ChildCount(); ++i) {  // by index, because activating a node may add children
        Node& child = *node.ChildAt(i);
        visit(child);
        ForEachDescendant(child, visit);
    }
}

template <class Visit>
void ForNodeAndDescendants(Node& node, const Visit& visit) {
    visit(node);
    ForEachDescendant(node, visit);
}

// Required() throws NullReferenceError when the component is missing, so callers use the reference
// without a null check.
SceneNodeOption& OptionOf(const Node& node) {
    return runtime::Required(node.Get<SceneNodeOption>());
}

/// The latest time at which a particle of one pass can die, in seconds of simulation.
float LastParticleDeath(const runtime::MainModule& main) {
    using Mode = runtime::MinMaxCurve::Mode;
    const runtime::MinMaxCurve& life = main.startLifetime;
    // With constant lifetimes the last particle emitted can live longest: a delay of 1, a duration
    // of 5 and a lifetime of 2 give 8.
    if (life.mode == Mode::Constant || life.mode == Mode::TwoConstants) {
        return main.startDelay.constantMax + main.duration + life.constantMax;
    }
    // A curve may shorten lifetimes toward the end of the emission, so the latest death can belong
    // to an earlier particle. The loop samples 21 start times, both ends included. With a duration
    // of 5, step 10 means t 0.5 and a start at 2.5; a lifetime of 4 there gives a death at 6.5.
    constexpr int32_t kSteps = 20;
    float latest = 0;
    for (int32_t step = 0; step <= kSteps; ++step) {
        const float t = static_cast<float>(step) / kSteps;
        latest = std::max(latest, t * main.duration + std::max(life.At(t, 0), life.At(t, 1)));
    }
    return main.startDelay.constantMax + latest;
}

/// Gives `dst` the mesh of `src` and returns it. No result means that the two kinds of renderer do not match.
std::optional<runtime::Mesh*> TakeOverMesh(Renderer& src, Renderer& dst) {
    // A skinned source needs a skinned target. The local bounds are a field of the renderer, so
    // they are copied along with the mesh.
    if (const auto* skinned = dynamic_cast<SkinnedRenderer*>(&src)) {
        auto* target = dynamic_cast<SkinnedRenderer*>(&dst);
        if (target == nullptr) {
            return std::nullopt;
        }
        target->SetSharedMesh(skinned->SharedMesh());
        target->localBounds = skinned->localBounds;
        // The mesh may be null here and still count as a result, so callers must test the optional
        // and not the pointer in it.
        return skinned->SharedMesh();
    }
    const auto* filter = src.GetNode().Get<runtime::MeshFilter>();
    if (dynamic_cast<runtime::MeshRenderer*>(&src) == nullptr || filter == nullptr) {
        return std::nullopt;
    }
    dst.GetNode().GetOrAdd<runtime::MeshFilter>()->SetSharedMesh(filter->SharedMesh());
    return filter->SharedMesh();
}

/// Copies everything but the colour, and makes the new shader the one that the record restores.
void TakeOverMaterial(const Renderer& src, Renderer& dst, SCENENODEOPTIONS& record) {
    if (src.SharedMaterial() == nullptr || dst.SharedMaterial() == nullptr) {
        return;
    }
    // The changes go to the target's own material and not to the shared one. CopyFrom() would
    // overwrite the colour, so it is saved before and put back after.
    runtime::Material& material = *dst.OwnMaterial();
    const runtime::Color color = material.Color();
    material.CopyFrom(*src.SharedMaterial());
    material.SetColor(color);
    record.SetMaterial(&material);
    record._lastshader = material.Shader();
}

}  // namespace

// Creating nodes ------------------------------------------------------------------------------------------------------

Node* SceneNodeHelper::CreateSceneNode(std::string_view name, uint32_t ROVMask, eWorldType world, int32_t nNeedRender,
                                       int32_t nNeedAni, bool bDefaultShow, int32_t nBoundType) {
    Node* node = Node::Create(name);
    InitSceneNode(*node, ROVMask, world, nNeedRender, nNeedAni, bDefaultShow, nBoundType);
    return node;
}

// Adds the option component first, because its record takes the pointers to all that follows. For
// nNeedRender and nNeedAni every value from 2 up acts like 2, whereas nBoundType is matched
// exactly, so 0 or 4 adds no collider. Add() is used rather than GetOrAdd(), so the node is
// expected to come without an option component.
void SceneNodeHelper::InitSceneNode(Node& node, uint32_t ROVMask, eWorldType world, int32_t nNeedRender,
                                    int32_t nNeedAni, bool bDefaultShow, int32_t nBoundType) {
    SceneNodeOption& option = *node.Add<SceneNodeOption>();
    SCENENODEOPTIONS& record = runtime::Required(option._op.get());
    if (nNeedRender == 1) {
        record._render = node.Add<SkinnedRenderer>();
    } else if (nNeedRender >= 2) {
        record._render = node.Add<runtime::MeshRenderer>();
        node.Add<runtime::MeshFilter>();
    }
    if (record._render) {
        record._render->SetEnabled(bDefaultShow);
    }
    option._eWorldType = world;
    option.Setvisible(bDefaultShow);
    record._ROVMask = ROVMask;

    if (nNeedAni == 1) {
        record._ani = node.Add<runtime::ClipPlayer>();
    } else if (nNeedAni >= 2) {
        record._ator = node.Add<runtime::Animator>();
    }
    if (nBoundType == 1) {
        // The two pick colliders are owned by the record through a unique_ptr and get only the
        // node's transform, while the 2D collider is a component of the node.
        record._collider = std::make_unique<ECBoxCollider>(&node.Transform());
    } else if (nBoundType == 2) {
        record._collider = std::make_unique<ECSphereCollider>(&node.Transform());
    } else if (nBoundType == 3) {
        record._collider2D = node.Add<runtime::BoxCollider2D>();
    }
}

void SceneNodeHelper::CheckTemplate(Node& node) {
    node.GetOrAdd<SceneNodeOption>();
}

// Subtrees ------------------------------------------------------------------------------------------------------------

void SceneNodeHelper::UpdateActive(Node& node, bool active) {
    ForNodeAndDescendants(node, [active](Node& each) { each.SetActive(active); });
}

// Switches renderers only. Unlike UpdateActive() it leaves the nodes' active flags alone.
void SceneNodeHelper::SetVisible(Node& node, bool visible) {
    ForNodeAndDescendants(node, [visible](Node& each) {
        if (auto* renderer = each.Get<Renderer>()) {
            renderer->SetEnabled(visible);
        }
    });
}

void SceneNodeHelper::SetSceneNodeToLayer(Node& node, eCullLayerDefine layer) {
    node.SetLayerBelow(static_cast<int32_t>(layer));
}

void SceneNodeHelper::SetActiveNodesToLayer(Node& node, eCullLayerDefine layer) {
    node.SetLayer(static_cast<int32_t>(layer));
    for (Node* child : node.Children()) {
        // An inactive child ends the descent, so active nodes below it keep their layer as well.
        // The start node is set whether it is active or not.
        if (child->Active()) {
            SetActiveNodesToLayer(*child, layer);
        }
    }
}

Renderer* SceneNodeHelper::GetSoloRenderer(Node& node) {
    const std::vector<Renderer*> renderers = node.GetAllBelow<Renderer>(true);
    if (renderers.size() != 1) {
        LDebug::Warning("renderer not exist or more than one renderer : ", node.Name(), {}, 2);
        return nullptr;
    }
    return renderers.front();
}

float SceneNodeHelper::GetEffectTimeLen(Node& node) {
    float longest = 0;
    ForNodeAndDescendants(node, [&longest](Node& each) {
        if (const auto* animator = each.Get<runtime::Animator>(); animator != nullptr && animator->Controller()) {
            longest = std::max(longest, animator->Controller()->Length());
        }
        if (const auto* particles = each.Get<runtime::ParticleSystem>()) {
            const runtime::MainModule& main = particles->Settings().main;
            // Particle times count in simulation seconds, so they are divided by the speed: 8
            // seconds at speed 2 play for 4. The overall result is the longest single time, not a
            // sum, and 0 if nothing plays.
            longest = std::max(longest, LastParticleDeath(main) / main.simulationSpeed);
        }
    });
    return longest;
}

void SceneNodeHelper::GetBones(SlotNodes& bones, Node& node) {
    ForEachDescendant(node, [&bones](Node& each) {
        // eMax_Bone stands for a name that belongs to no slot. Slots without a match keep what
        // they held, because the list is not cleared here.
        if (const eBoneName bone = BoneName::StringToType(each.Name()); bone != eBoneName::eMax_Bone) {
            bones[static_cast<std::size_t>(bone)] = &each;
        }
    });
}

void SceneNodeHelper::GetNonRendererTransform(Node& node, std::map<std::string, runtime::Transform*>& transforms) {
    ForEachDescendant(node, [&transforms](Node& each) {
        if (each.Get<Renderer>() == nullptr) {
            transforms[each.Name()] = &each.Transform();
        }
    });
}

// Suit parts ----------------------------------------------------------------------------------------------------------

bool SceneNodeHelper::FindAllSuitPart(Node& node, SlotNodes& parts) {
    parts = {};
    bool found = false;
    for (Node* child : node.Children()) {
        for (int32_t slot = BoneName::GetEquipmentStartIndex(); slot < BoneName::GetEquipmentEndIndex(); ++slot) {
            const std::string_view partName = BoneName::GetBoneName(static_cast<eBoneName>(slot));
            // The part's name may stand anywhere in the child's name, so prefixes and suffixes do
            // no harm.
            if (child->Name().find(partName) == std::string::npos) {
                continue;
            }
            // The first child keeps the slot; a later one for the same part is logged and passed
            // over.
            if (parts[slot]) {
                LDebug::Error(node.Name() + "套装含有相同的部位" + std::string(partName) + ": " + parts[slot]->Name() +
                              "，" + child->Name());
            } else {
                parts[slot] = child;
                found = true;
            }
        }
    }
    return found;
}

// Each return of false comes before the first change to the model, so a refused part leaves the
// old one in place. A suit without this part is refused silently, since a suit need not fill every
// slot, whereas a model without it is logged.
bool SceneNodeHelper::ChangeSuit(const SlotNodes& suitParts, const SlotNodes& modelParts, int32_t index, Node& model,
                                 BoneNames boneNames, BoneTransforms bones, bool bShow) {
    if (!BoneName::IsSlot(static_cast<eBoneName>(index)) || !suitParts[index]) {
        return false;
    }
    if (!modelParts[index]) {
        LDebug::Error(kMissingPart + model.Name());
        return false;
    }
    Node& src = *suitParts[index];
    Node& dst = *modelParts[index];
    auto* srcRenderer = src.Get<Renderer>();
    auto* dstRenderer = dst.Get<Renderer>();
    if (srcRenderer == nullptr || dstRenderer == nullptr) {
        return false;
    }
    SceneNodeOption& option = OptionOf(model);
    // The part's record is the model's own if the renderer held there sits on a node with the name
    // of `dst`; otherwise it is looked up by name. _CheckRenderer() has to come first, because
    // _render is dereferenced after it.
    const bool isRoot = option._CheckRenderer() && option._op->_render->GetNode().Name() == dst.Name();
    SCENENODEOPTIONS* record = isRoot ? option._op.get() : option.GetChildByName(dst.Name());
    if (record == nullptr) {
        LDebug::Error(kMissingPart + model.Name() + "--" + dst.Name());
        return false;
    }

    const std::optional<runtime::Mesh*> mesh = TakeOverMesh(*srcRenderer, *dstRenderer);
    if (!mesh) {
        return false;
    }
    record->_sharemesh = *mesh;
    TakeOverMaterial(*srcRenderer, *dstRenderer, *record);
    // The weights of a skinned mesh refer to bones by index, so a new mesh needs its bones bound
    // again. For plain mesh renderers both casts give null and the call does nothing.
    ChangeBones(dynamic_cast<SkinnedRenderer*>(srcRenderer), dynamic_cast<SkinnedRenderer*>(dstRenderer), boneNames,
                bones);
    option.Setvisible(bShow);
    // The colour cycle follows the suit: it is cloned if the new part has one and removed if not,
    // so none lingers from the part worn before.
    if (const auto* colorCycle = src.Get<PlayerEffectControl>()) {
        colorCycle->CloneTo(dst.GetOrAdd<PlayerEffectControl>());
    } else {
        runtime::Destroy(dst.Get<PlayerEffectControl>());
    }
    return true;
}

void SceneNodeHelper::ChangeBones(SkinnedRenderer* src, SkinnedRenderer* dst, BoneNames boneNames,
                                  BoneTransforms bones) {
    if (src == nullptr || dst == nullptr) {
        return;
    }
    std::vector<runtime::Ref<runtime::Transform>> bound;
    bound.reserve(src->bones.size());
    for (const auto& bone : src->bones) {
        const std::string name = bone ? bone->GetNode().Name() : "";
        // A failed search gives boneNames.size(), which the test below rejects. The index is also
        // checked against `bones`, because the two spans run in parallel but may differ in length.
        const auto index = static_cast<std::size_t>(std::ranges::find(boneNames, name) - boneNames.begin());
        if (index < boneNames.size() && index < bones.size()) {
            bound.push_back(bones[index]);
        } else {
            LDebug::Error("Can not find bone: " + name + " for " + dst->GetNode().Name());
        }
    }
    dst->bones = std::move(bound);
}

// Parenting and transforms --------------------------------------------------------------------------------------------

void SceneNodeHelper::AddChild(Node* parent, Node& child, bool worldPositionStays) {
    child.SetParent(parent, worldPositionStays ? runtime::Keep::World : runtime::Keep::Local);
}

void SceneNodeHelper::AddUIChild(Node& parent, Node& child, bool worldPositionStays) {
    AddChild(&parent, child, worldPositionStays);
    OptionOf(parent)._next.emplace_back(child.Get<SceneNodeOption>());
}

void SceneNodeHelper::RemoveUIChild(Node& parent, Node& child) {
    AddChild(nullptr, child, false);
    // Removes every entry equal to the child's option component, so a child that was listed twice
    // is gone from the list after one call.
    std::erase(OptionOf(parent)._next, child.Get<SceneNodeOption>());
}

Vec3 SceneNodeHelper::GetScenePosition(const Node& node) {
    return node.Transform().Position();
}

void SceneNodeHelper::InvalidateTransform(runtime::Transform& transform) {
    // The position stays the same; the assignment itself is what marks the transform, so this line
    // is not redundant.
    transform.SetLocalPosition(transform.LocalPosition());
}

void SceneNodeHelper::SetCastDistortion(Node& node, bool distortion) {
    OptionOf(node)._bDistortion = distortion;
}

// Bounds, colliders and rays ------------------------------------------------------------------------------------------

Node* SceneNodeHelper::ShowBound(Node& node, const runtime::Bounds& bounds) {
    Node* box = Node::Create("Cube", &node);
    box->Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(runtime::Mesh::Kind::Cube));
    box->Add<runtime::MeshRenderer>()->SetSharedMaterial(runtime::Make<runtime::Material>());
    // The centre is made relative to the node: a centre at x 12 with the node at x 10 gives 2.
    box->Transform().SetLocalPosition(bounds.center - node.Transform().Position());
    // Each side is at least 0.01, so flat bounds keep some thickness: 3 by 0 by 2 becomes 3 by
    // 0.01 by 2.
    box->Transform().SetLocalScale(runtime::Max(bounds.Size(), Vec3{0.01f, 0.01f, 0.01f}));
    return box;
}

void SceneNodeHelper::ShowVisibleBound(Node& node) {
    SceneNodeOption& option = OptionOf(node);
    // A box that still exists is kept as it is, with the size from when it was made.
    if (!option._op->_visibleBoundObject) {
        option._op->_visibleBoundObject = ShowBound(node, option.GetVisibleWorldBound());
    }
}

void SceneNodeHelper::ShowPhysicalBound(Node& node) {
    SceneNodeOption& option = OptionOf(node);
    if (!option._op->_physicalBoundObject) {
        option._op->_physicalBoundObject = ShowBound(node, option.GetPhysicalBound());
    }
}

void SceneNodeHelper::SetColliderSize(Node& node, Vec3 center, Vec3 size) {
    if (GlobalConfig::GameType() == GlobalConfig::s_GameBolobo) {
        auto& circle = *node.GetOrAdd<runtime::CircleCollider2D>();
        circle.offset = {center.x, center.y};
        // The width counts as the diameter, so a size.x of 4 gives radius 2; the other two sides
        // are not used for a circle.
        circle.radius = size.x * 0.5f;
    } else {
        auto& box = *node.GetOrAdd<runtime::BoxCollider>();
        box.center = center;
        box.size = size;
    }
}

runtime::Ray SceneNodeHelper::CameraRayDirty(Vec3 screenPoint, eWorldType world) {
    return runtime::Required(RenderSingleton::Inst->GetCamera(world)).ScreenRay({screenPoint.x, screenPoint.y});
}

// Names and ids -------------------------------------------------------------------------------------------------------

int32_t SceneNodeHelper::TextureName2ID(std::string_view name) {
    const auto found = std::ranges::find(kTextureSlotNames, name);
    return found != kTextureSlotNames.end() ? static_cast<int32_t>(found - kTextureSlotNames.begin()) : -1;
}

std::string_view SceneNodeHelper::TextureID2Name(int32_t textureId) {
    // The cast turns a negative id into a huge number, so one comparison rejects both ends: -1 and
    // 8 both give slot 0.
    return kTextureSlotNames[static_cast<std::size_t>(textureId) < kTextureSlotNames.size() ? textureId : 0];
}

int32_t SceneNodeHelper::GetAnimationResId(int32_t displayResId, int32_t aniId) {
    const auto row = ObjectAnimationResidCsv::FindModel(displayResId);
    return row != nullptr ? row->ResIDOf(aniId) : 0;
}

}  // namespace LightQz
