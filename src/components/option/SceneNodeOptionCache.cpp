// The life cycle of SceneNodeOption and the building of its records. SceneNodeOption.cpp has the operations on them.

#include <algorithm>

#include "components/collision/ECCollider.h"
#include "components/effects/CustomAnimationController.h"
#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/VectorCacheManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/physics/Collider2D.h"

template const runtime::Type& runtime::TypeOf<LightQz::SceneNodeOption>();

namespace LightQz {
namespace {

/// Moves the renderer with everything that belongs to it.
void MoveRenderer(SCENENODEOPTIONS& from, SCENENODEOPTIONS& to) {
    to._render = std::exchange(from._render, nullptr);
    to._mtrl = std::exchange(from._mtrl, nullptr);
    to._bSharedMat = std::exchange(from._bSharedMat, false);
    to._sharemesh = std::exchange(from._sharemesh, nullptr);
    to._collider = std::move(from._collider);
    to._collider2D = std::exchange(from._collider2D, nullptr);
    to._lastshader = std::exchange(from._lastshader, nullptr);
    to._lastQueue = std::exchange(from._lastQueue, 0);
    to._originColor = std::exchange(from._originColor, {});
}

}  // namespace

static const runtime::Described<SceneNodeOption> describedSceneNodeOption;

// The records are not described: a cloned node gets a component that must cache its own tree.
void SceneNodeOption::Describe(runtime::TypeInfo<SceneNodeOption>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneNodeOption")
        .Base<RuvoBehaviour>()
        .Field("_bVisible", &SceneNodeOption::_bVisible)
        .Field("_bCreateShadow", &SceneNodeOption::_bCreateShadow)
        .Field("_bAccpteShadow", &SceneNodeOption::_bAccpteShadow)
        .Field("_bNeedCollider", &SceneNodeOption::_bNeedCollider)
        .Field("_bNeedReCreateAnimator", &SceneNodeOption::_bNeedReCreateAnimator)
        .Field("_fUpdateScale", &SceneNodeOption::_fUpdateScale)
        .Field("_bDistortion", &SceneNodeOption::_bDistortion)
        .Field("_bGray", &SceneNodeOption::_bGray)
        .Field("_bOutline", &SceneNodeOption::_bOutline)
        .Field("_bChildOrderImportant", &SceneNodeOption::_bChildOrderImportant)
        .Field("_bImportRenderObject", &SceneNodeOption::_bImportRenderObject)
        .Field("_bImportAnimator", &SceneNodeOption::_bImportAnimator)
        .Field("_bNeedCull", &SceneNodeOption::_bNeedCull)
        .Field("_bKeepDepth", &SceneNodeOption::_bKeepDepth);
}

// Life cycle ----------------------------------------------------------------------------------------------------

void SceneNodeOption::Init() {
    if (!GlobalConfig::s_EngineInited) {
        LDebug::Warning("SceneNodeOption used before EngineInited", {}, {}, 2);
        return;
    }
    _op = SCENENODEOPTIONS::New(this, "_root");
    if (VectorCacheManager* caches = VectorCacheManager::Inst) {
        caches->gameOptionCache().AttainList(4, _next);
    }
}

void SceneNodeOption::OnNodeDestroyed() {
    if (VectorCacheManager* caches = VectorCacheManager::Inst) {
        caches->gameOptionCache().ReleaseList(_next);
        caches->gameOptionCache().ReleaseList(_nextOri);
        caches->strCache().ReleaseList(m_lisBoneName);
        caches->transCache().ReleaseList(m_lisBone);
    }
    _child.Clear();
    _op = nullptr;
}

void SceneNodeOption::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<SceneNodeOption>(other);
    copy._bImportRenderObject = _bImportRenderObject;
    copy._bChildOrderImportant = _bChildOrderImportant;
    copy._bNeedReCreateAnimator = _bNeedReCreateAnimator;
    copy._bPureNode = _bPureNode;
    copy._bNeedCull = _bNeedCull;
    copy._mapNeedBone = _mapNeedBone;
    copy._bDistortion = _bDistortion;
    copy._bGray = _bGray;
    copy._bOutline = _bOutline;
    copy.extra = extra;
    copy.extra1 = extra1;
    copy.extra2 = extra2;
    for (const auto& [name, source] : _child) {
        OptionRecord record = SCENENODEOPTIONS::New(&copy, name);
        source->CloneTo(record.get(), false);
        copy._child.Set(name, std::move(record));
    }
}

// Caching -------------------------------------------------------------------------------------------------------

/// The last component of each kind on a node.
struct SceneNodeOption::NodeComponents {
    explicit NodeComponents(const runtime::Node& node) {
        for (runtime::Component* component : node.Components()) {
            if (component != nullptr && !runtime::Object::LifeOf(component).destroyPending) {
                Match(component, clipPlayer, animator, renderer, collider2D, particle, filter, option, controller);
            }
        }
    }
    bool IsBone() const {
        return clipPlayer == nullptr && animator == nullptr && renderer == nullptr && collider2D == nullptr;
    }

    runtime::ClipPlayer* clipPlayer = nullptr;
    runtime::Animator* animator = nullptr;
    runtime::Renderer* renderer = nullptr;
    runtime::Collider2D* collider2D = nullptr;
    runtime::ParticleSystem* particle = nullptr;
    runtime::MeshFilter* filter = nullptr;
    SceneNodeOption* option = nullptr;
    CustomAnimationController* controller = nullptr;

private:
    template <class... Kinds>
    static void Match(runtime::Component* component, Kinds*&... slots) {
        ((slots = runtime::TypeOf<Kinds>().Matches(component) ? static_cast<Kinds*>(component) : slots), ...);
    }
};

void SceneNodeOption::CatchComponent(runtime::Node& node, bool bRoot) {
    const NodeComponents found(node);
    if (bRoot) {
        SetIsRoot(true);
        m_bCacheTransform = true;
        m_lisBoneName.clear();
        m_lisBone.clear();
        if (VectorCacheManager* caches = VectorCacheManager::Inst) {
            caches->strCache().AttainList(128, m_lisBoneName);
            caches->transCache().AttainList(128, m_lisBone);
        }
    } else if (found.option != nullptr) {
        AdoptRecords(*found.option);
        return;
    }

    if (found.IsBone()) {
        CacheBone(node);
    } else if (SCENENODEOPTIONS* record = bRoot ? _op.get() : CheckChild(node.Name())) {
        FillRecord(*record, found, bRoot);
    }
    for (runtime::Node* child : node.Children()) {
        CatchComponent(*child, false);
    }
}

void SceneNodeOption::CacheBone(runtime::Node& node) {
    if (!m_bCacheTransform) {
        return;
    }
    if (std::ranges::find(m_lisBoneName, node.Name()) != m_lisBoneName.end()) {
        LDebug::Error("重复的 bone " + node.Name() + " in " + GetNode().Name());
    }
    m_lisBoneName.push_back(node.Name());
    m_lisBone.emplace_back(&node.Transform());
}

void SceneNodeOption::AdoptRecords(SceneNodeOption& nested) {
    nested.SetIsRoot(false);
    if (nested._op != nullptr) {
        CheckChildWithOption(nested._rootName.value_or(nested.GetNode().Name()), nested._op);
    }
    for (const auto& [name, record] : nested._child) {
        CheckChildWithOption(name, record);
    }
}

void SceneNodeOption::FillRecord(SCENENODEOPTIONS& record, const NodeComponents& found, bool bRoot) {
    if (bRoot && found.controller != nullptr) {
        record._cusAtor = _ctrl = found.controller;
    }
    record._collider2D = found.collider2D;
    record._particle = found.particle;
    if (found.renderer != nullptr) {
        record._render = found.renderer;
        record._mtrl = found.renderer->OwnMaterial();
        if (bRoot) {
            _rootName.reset();
        }
        if (const auto* skinned = dynamic_cast<runtime::SkinnedRenderer*>(found.renderer)) {
            record._sharemesh = skinned->SharedMesh();
        } else if (found.filter != nullptr) {
            record._sharemesh = found.filter->SharedMesh();
        }
        if (record._sharemesh) {
            ++_MeshNums;
        }
    }
    if (found.clipPlayer != nullptr) {
        record._ani = found.clipPlayer;
        _bHasAnyAnimation = true;
    }
    if (found.animator != nullptr && GlobalConfig::UseDevelop()) {
        record._ator = found.animator;
        _bHasAnyAnimation = true;
    }
    _bPureNode = !_CheckRenderer();
    record.RememberMaterial();
}

SCENENODEOPTIONS* SceneNodeOption::CheckChild(std::string_view name) {
    if (GetChildByName(name) == nullptr) {
        ++_childCount;
    }
    const OptionRecord record = SCENENODEOPTIONS::New(this, name);
    CheckChildWithOption(name, record);
    return record.get();
}

void SceneNodeOption::CheckChildWithOption(std::string_view name, const OptionRecord& record) {
    if (record == nullptr) {
        throw runtime::NullReferenceError();
    }
    OptionRecord& known = _child[std::string(name)];
    if (known == nullptr) {
        known = record;
    } else if (known != record) {
        known->_brother.push_back(record);
    }
}

SCENENODEOPTIONS* SceneNodeOption::GetChildByName(std::string_view name) const {
    const OptionRecord* record = _child.Find(std::string(name));
    return record != nullptr ? record->get() : nullptr;
}

OptionRecord SceneNodeOption::RemoveChildByName(std::string_view name) {
    const std::string key(name);
    OptionRecord* entry = _child.Find(key);
    OptionRecord removed = entry != nullptr ? std::move(*entry) : nullptr;
    _child.Remove(key);
    return removed;
}

// Compacting ----------------------------------------------------------------------------------------------------

template <class T>
bool SceneNodeOption::MoveToRoot(runtime::Ref<T> SCENENODEOPTIONS::*member) {
    for (const auto& [name, record] : _child) {
        if ((*record).*member) {
            (*_op).*member = std::exchange((*record).*member, nullptr);
            return true;
        }
    }
    return false;
}

void SceneNodeOption::Optimize() {
    if (_op != nullptr && _childCount > 0) {
        for (auto child = _child.begin(); !_op->_render && child != _child.end(); ++child) {
            if (child->second->_render) {
                MoveRenderer(*child->second, *_op);
                _rootName = child->first;
            }
        }
        if (!_op->_particle) {
            MoveToRoot(&SCENENODEOPTIONS::_particle);
        }
        if (!_op->_ani) {
            MoveToRoot(&SCENENODEOPTIONS::_ani);
        }
        if (!_op->_ator && GlobalConfig::UseDevelop()) {
            MoveToRoot(&SCENENODEOPTIONS::_ator);
        }
        if (!_op->_cusAtor) {
            MoveToRoot(&SCENENODEOPTIONS::_cusAtor);
        }
        RemoveEmptyChildren();
    }
    _bPureNode = !_CheckRenderer();
}

void SceneNodeOption::RemoveEmptyChildren() {
    for (auto next = _child.begin(); next != _child.end();) {
        const auto& [name, record] = *next++;
        if (record->_render || record->_ani || record->_ator || record->_collider != nullptr || record->_collider2D) {
            continue;
        }
        if (record->_brother.empty()) {
            record->_mtrl = nullptr;  // Without a renderer it is not the record's own copy and must not be destroyed.
            _child.Remove(name);
            --_childCount;
            continue;
        }
        SCENENODEOPTIONS& sibling = *record->_brother.front();
        MoveRenderer(sibling, *record);
        record->_particle = std::exchange(sibling._particle, nullptr);
        record->_ani = std::exchange(sibling._ani, nullptr);
        record->_ator = std::exchange(sibling._ator, nullptr);
        record->_brother.erase(record->_brother.begin());
    }
}

bool SceneNodeOption::OptimizeAnim() {
    return _op != nullptr && MoveToRoot(&SCENENODEOPTIONS::_ani);
}

}  // namespace LightQz
