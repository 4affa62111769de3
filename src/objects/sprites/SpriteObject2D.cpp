#include "objects/sprites/SpriteObject2D.h"

#include <array>
#include <cmath>
#include <utility>

#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr std::array<std::string_view, 8> kDirectionStates = {"0", "45", "90", "135", "180", "225", "270", "315"};

}  // namespace

SpriteObject2D::SpriteObject2D(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : AnimationObject2D(handle, std::move(info), std::move(notify)), m_vrac(m_animations.size()) {}

void SpriteObject2D::_SyncBone() {
    m_footTransform = m_Object->Child("foot");
}

void SpriteObject2D::_SetSleep() {
    AnimationObject2D::_SetSleep();
    if (m_animator) {
        m_animator->speed = 1;
    }
    if (m_sRenderer && m_dress.plainOrder) {
        m_sRenderer->SetSortingOrder(*m_dress.plainOrder);
    }
    m_dress = {};
}

// Directions ----------------------------------------------------------------------------------------------------------

int32_t SpriteObject2D::DirectionOf(float heading) {
    const int32_t degrees = (runtime::ToInt(heading) % 360 + 360) % 360;
    return (degrees + 22) / 45 % 8;
}

void SpriteObject2D::RotateTo(float facing, float time) {
    if (std::abs(GetRotate() - facing) < 1e-5f) {
        return;
    }
    m_ObjectInfo->m_vRotate.y = facing;
    AngleToDir(facing);
    ForEachFollower([=](AnimationObject2D& follower) { follower.RotateTo(facing, time); });
}

void SpriteObject2D::__InnerSetRot() {
    if (!m_Object) {
        return;
    }
    m_Object->Transform().SetLocalEuler({});  // The keys of a cut scene may have turned it, so that it is seen edge-on.
    AngleToDir(GetRotate());
    ForEachFollower([heading = GetRotate()](AnimationObject2D& follower) { follower.RotateTo(heading, 0); });
}

void SpriteObject2D::AngleToDir(float heading) {
    m_nDir = DirectionOf(heading);
    if (m_play.playing >= 1) {
        ___PlayDirAnim(false);
    } else if (m_play.requested == 0) {
        PlayAnimationFade(m_play.defaultIndex, 0, true, 0);
    }
}

void SpriteObject2D::___PlayDirAnim(bool restart) {
    if (!m_animator || !m_sRenderer) {
        return;
    }
    m_sRenderer->flipX = IsMirrored();
    m_animator->Play(kDirectionStates[m_nDir], 0, restart ? std::optional(0.0f) : std::nullopt);
    PlaceByAnchors();
    ApplySortingOrder();
}

const SPRITEEXDATA* SpriteObject2D::AnchorOf(int32_t index, std::size_t direction) const {
    const AnimationSlot* slot = SlotOf(index);
    if (slot == nullptr || !slot->resource) {
        return nullptr;
    }
    const std::vector<SPRITEEXDATA>& anchors = static_cast<const SpriteResource&>(*slot->resource.Get()).GetExInfo();
    return direction < anchors.size() ? &anchors[direction] : nullptr;
}

void SpriteObject2D::PlaceByAnchors() {
    const std::size_t direction = SourceDirection(), animation = static_cast<std::size_t>(m_play.playing);
    const SPRITEEXDATA* own = AnchorOf(m_play.playing, direction);
    if (own == nullptr) {
        return;
    }
    const float mirror = IsMirrored() ? -1.0f : 1.0f;
    if (const auto* leader = dynamic_cast<const SpriteObject2D*>(GetManager())) {
        if (const SPRITEEXDATA* anchor = leader->AnchorOf(m_play.playing, direction)) {
            SetPosXY(mirror * (own->x - anchor->x), own->y - anchor->y);
        }
    } else if (m_footTransform && animation < m_dress.feet.size() && direction < m_dress.feet[animation].size()) {
        const SPRITEFOOTINFO& foot = m_dress.feet[animation][direction];
        m_footTransform->Transform().SetLocalPosition(
            {mirror * (own->x - foot.x) / RenderConfig::WidthPixel, (own->y - foot.y) / RenderConfig::WidthPixel, 0});
    }
}

void SpriteObject2D::SetSortingOrders(const std::vector<int32_t>* orders) {
    m_dress.sortingOrders = orders != nullptr ? *orders : std::vector<int32_t>();
    ApplySortingOrder();
}

void SpriteObject2D::ApplySortingOrder() {
    if (m_sRenderer && SourceDirection() < m_dress.sortingOrders.size()) {
        m_dress.plainOrder = m_dress.plainOrder.value_or(m_sRenderer->SortingOrder());
        m_sRenderer->SetSortingOrder(m_dress.sortingOrders[SourceDirection()]);
    }
}

// Playing -------------------------------------------------------------------------------------------------------------

void SpriteObject2D::_GetAnimation() {
    if (m_animator || !m_Object) {
        return;
    }
    m_animator = m_Object->GetBelow<runtime::Animator>(true);
    // A stored template has a clip player in place of its animator, and a clip player cannot play a controller.
    if (auto* player = m_animator ? nullptr : m_Object->GetBelow<runtime::ClipPlayer>(true)) {
        player->SetEnabled(false);
        m_animator = player->GetNode().Add<runtime::Animator>();
    }
    m_sRenderer = m_Object->GetBelow<runtime::SpriteRenderer>(true);
    if (m_animator) {
        SetAnimationRate(m_play.rate);
    }
}

bool SpriteObject2D::_CheckAnimation() {
    if (m_animator && !m_sRenderer) {
        LDebug::Error("Sprite System.Object can not find sprite renderer!");
    }
    m_bAnimInited = m_animator && m_sRenderer;
    return m_bAnimInited;
}

void SpriteObject2D::InnerSetAnimationRate(float rate) {
    if (_CheckAnimation()) {
        m_animator->speed = m_play.rate = rate;
    }
}

void SpriteObject2D::PlayAnimationFade(int32_t nameid, float fFadeLen, bool bForce, double fOffset) {
    ForEachFollower([=](AnimationObject2D& follower) {
        if (dynamic_cast<SpriteObject2D*>(&follower) != nullptr) {
            follower.PlayAnimationFade(nameid, fFadeLen, bForce, fOffset);
        }
    });
    AnimationObject2D::PlayAnimationFade(nameid, fFadeLen, bForce, fOffset);
}

void SpriteObject2D::__PlayAnim(int32_t nameid, float /*fFade*/, double /*offset*/) {
    if (!m_animator || !HasAnimation(nameid)) {
        return;
    }
    m_play.playing = nameid;
    m_animator->SetController(m_vrac[nameid].Get());
    ___PlayDirAnim(true);
    __NotityAnimStart(m_play.playing);
    m_play.isPlaying = true;
}

void SpriteObject2D::_StartPlay() {
    if (!m_play.isPlaying && m_play.isAutomatic) {
        __PlayAnim(m_play.playing, 0, 0);
    }
}

// Animation resources -------------------------------------------------------------------------------------------------

bool SpriteObject2D::HasAnimation(int32_t index) const {
    return static_cast<std::size_t>(index) < m_vrac.size() && m_vrac[index];
}

void SpriteObject2D::AddSkeletonAnimation(int32_t index, int32_t resID, int32_t dependResID) {
    AnimationObject2D::AddSkeletonAnimation(index, resID, dependResID);
    // A follower receives a request first, and may have started before these anchors were known.
    ForEachFollower([](AnimationObject2D& follower) {
        if (auto* sprite = dynamic_cast<SpriteObject2D*>(&follower)) {
            sprite->PlaceByAnchors();
        }
    });
}

bool SpriteObject2D::CanPlay(const Resource& resource) const {
    return dynamic_cast<const SpriteResource*>(&resource) != nullptr;
}

bool SpriteObject2D::CreateAnimationClip(int32_t index) {
    if (AnimationSlot* slot = SlotOf(index); slot != nullptr && !m_vrac[index]) {
        m_vrac[index] = slot->resource.Content<runtime::AnimatorOverrideController>();
    }
    return HasAnimation(index);
}

// The outline ---------------------------------------------------------------------------------------------------------

void SpriteObject2D::ChangeOutlineShaderWithoutBouns(runtime::Node& /*node*/, bool outline, const OutlineStyle& style) {
    runtime::Material* material = m_sRenderer ? m_sRenderer->OwnMaterial() : nullptr;
    if (material == nullptr) {
        return;
    }
    ShaderManager& shaders = *ShaderManager::Inst;
    if (!outline) {
        if (const std::optional<PlainLook> plain = std::exchange(m_dress.plainLook, std::nullopt)) {
            material->SetShader(shaders.GetShader(plain->shaderId));
            // The plain shader would tint the sprite with the outline's colour. A tint or an alpha that was set during
            // the outline stays, also if it equals that of the outline.
            const runtime::Color now = material->Color(), outlined = plain->outlineColor;
            const bool tinted = now.r != outlined.r || now.g != outlined.g || now.b != outlined.b ||
                                m_ObjectInfo->m_vScaledColor != plain->tint;
            const bool faded = now.a != outlined.a || m_ObjectInfo->m_fAlpha != plain->alpha;
            runtime::Color color = tinted ? now : plain->color;
            color.a = faded ? now.a : plain->color.a;
            material->SetColor(color);
        }
        return;
    }
    const int32_t id = material->Shader() != nullptr ? shaders.GetShaderIdByName(material->Shader()->Name()) : -1;
    const int32_t outlineId = id != -1 ? ShaderIds::SpriteShader2OutlineShader(id) : 0;
    runtime::Shader* outlineShader = outlineId != 0 ? shaders.GetShader(outlineId) : nullptr;
    if (outlineShader == nullptr) {
        return;
    }
    m_dress.plainLook = PlainLook{id, material->Color(), {}, m_ObjectInfo->m_vScaledColor, m_ObjectInfo->m_fAlpha};
    material->SetShader(outlineShader);
    material->Values().SetVector(runtime::Shader::Id("_Color"), style.color1);
    m_dress.plainLook->outlineColor = material->Color();
    material->Values().SetVector(runtime::Shader::Id("_OutLineColor"), style.color2);
    material->Values().SetFloat(runtime::Shader::Id("_Thickness"), style.width);
}

}  // namespace LightQz
