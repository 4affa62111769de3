// The component blocks of a template section: for each node, its object id and then its component records.

#include <utility>

#include "data/primitive/PrimitiveFactory.h"
#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "resources/loaders/RendererType.h"
#include "resources/loaders/templates/AnimationConstructors.h"
#include "resources/loaders/templates/ColliderConstructors.h"
#include "resources/loaders/templates/OutterScriptHelper.h"
#include "resources/loaders/templates/RendererConstructors.h"
#include "resources/loaders/templates/TemplateLoader.h"

namespace LightQz {

template <class T>
T& TemplateLoader::Append(std::unique_ptr<T> constructor) {
    T& appended = *constructor;
    appended.nParentId = m_nRecentObjectId;
    m_templateDatas.vComponentsData.push_back(std::move(constructor));
    m_vRecentComponentList->push_back(&appended);
    return appended;
}

template <class T>
T& TemplateLoader::AppendNew() {
    T& constructor = Append(std::make_unique<T>());
    constructor.nObjectId = m_stream->ReadInt();
    return constructor;
}

template <class T>
T& TemplateLoader::Current() const {
    return static_cast<T&>(*m_templateDatas.vComponentsData.back());
}

auto TemplateLoader::LoadComponentBlocks(bool resumed) -> Step {
    if (!resumed) {
        m_templateDatas.DestroyComponents();
        m_nObjectsLeft = static_cast<int32_t>(m_templateDatas.vTansformsData.size());
    }
    int32_t completedNodes = 0;
    while (m_nObjectsLeft > 0) {
        if (m_vRecentComponentList == nullptr) {
            m_nRecentObjectId = m_stream->ReadInt();
            const auto [entry, isNew] = m_templateDatas.dComponentData.try_emplace(m_nRecentObjectId);
            if (!isNew) {
                LDebug::Error("The template " + m_sResourceName + " has two component blocks for node " +
                              std::to_string(m_nRecentObjectId));
                return Step::Failed;
            }
            m_vRecentComponentList = &entry->second;
        }
        const int32_t token = m_openComponent.NextToken(*m_stream);
        if (token == FLAG_SCENENODE_END_TOKEN) {
            m_vRecentComponentList = nullptr;
            --m_nObjectsLeft;
            ++completedNodes;
            continue;
        }
        const Step step = m_openComponent.Track(token, LoadComponent(token, m_openComponent.IsOpen()));
        if (step != Step::Done) {
            return step;
        }
        if (_ComponentNeedBreak(completedNodes)) {
            return Step::Paused;
        }
    }
    return Step::Done;
}

auto TemplateLoader::LoadComponent(int32_t token, bool resumed) -> Step {
    switch (token) {
        case FLAG_SCENENODE_RENDERER_TOKEN:
            if (!resumed) {
                BeginRenderer();
            }
            return LoadRendererItems(Current<IRendererConstructor>());
        case FLAG_SCENENODE_ANIMATION_TOKEN:
            if (!resumed) {
                auto& animation = AppendNew<AnimationConstructor>();
                animation.bPlayAutomatically = m_stream->ReadBool();
                animation.tCullingType = AnimationCullingTypeFunc::IntToType(m_stream->ReadInt());
            }
            return LoadAnimation(Current<AnimationConstructor>(), resumed);
        case FLAG_SCENENODE_MERGE_EFFECT_TOKEN:
            if (m_dMergeEffectData == nullptr) {
                LDebug::Error("合并数据丢失");
                return Step::Failed;
            }
            AppendNew<MergeEffectConstructor>().dMergeEffectData = m_dMergeEffectData;
            return Step::Done;
        case FLAG_SCENENODE_UI_POLYGON_COLLIDER_2D_TOKEN: {
            auto& polygon = AppendNew<PolygonCollider2DConstructor>();
            polygon.m_offset = ReadVector2();
            for (runtime::Vec2& point : polygon.m_vPoints) {
                point = ReadVector2();
            }
            return Step::Done;
        }
        case FLAG_SCENENODE_UI_BOX_COLLIDER_2D_TOKEN: {
            auto& box = AppendNew<BoxCollider2DConstructor>();
            box.offset = ReadVector2();
            box.size = ReadVector2();
            return Step::Done;
        }
        case FLAG_SCENENODE_CUSTOM_SCRIPTS_TOKEN: return LoadCustomScripts(resumed);
        case FLAG_SCENENODE_SPECIAL_CUSTOM_TOKEN: return LoadSpecialScript();
        default: return _LoadOutterScript(token);
    }
}

// Renderers.

void TemplateLoader::BeginRenderer() {
    m_stream->ReadInt();  // The values before the object id and before the kind are markers.
    const int32_t objectId = m_stream->ReadInt();
    m_stream->ReadInt();
    const int32_t kind = m_version == 1 ? int32_t{m_stream->ReadBool()} : m_stream->ReadInt();
    switch (RendererType::Int2Type(kind)) {
        case eRendererType::eMeshRenderer: Append(std::make_unique<MeshRendererConstructor>()); break;
        case eRendererType::eSkinMeshRenderer: Append(std::make_unique<SkinMeshRendererConstructor>()); break;
        case eRendererType::eSpriteRenderer: Append(std::make_unique<SpriteRendererConstructor>()); break;
    }
    Current<IRendererConstructor>().nObjectId = objectId;
    m_bMeshBaseLoaded = false;
}

auto TemplateLoader::LoadRendererItems(IRendererConstructor& renderer) -> Step {
    Step step = Step::Done;
    while (step == Step::Done) {
        const int32_t token = m_openRendererItem.NextToken(*m_stream);
        if (token == FLAG_SCENENODE_RENDERER_END_TOKEN) {
            break;
        }
        step = m_openRendererItem.Track(token, LoadRendererItem(renderer, token));
    }
    return step;
}

auto TemplateLoader::LoadRendererItem(IRendererConstructor& renderer, int32_t token) -> Step {
    switch (token) {
        case FLAG_MESHTYPE_TOKEN: return _LoadMesh(renderer) ? Step::Done : FailLoading("Mesh");
        case FLAG_SCENENODE_MATERIAL_TOKEN: {
            const Step step = LoadMaterial(renderer);
            return step == Step::Failed ? FailLoading("Material") : step;
        }
        case FLAG_SCENENODE_BONE_TOKEN: return LoadRendererBones(renderer);
        case FLAG_SCENENODE_SPRITE_TOKEN: return LoadSprite();
        case FLAG_SCENENODE_RENDERER_BOUND_TOKEN:
        case FLAG_SCENENODE_LOCAL_BOUND_TOKEN: {
            const runtime::Bounds bounds{ReadVector(), ReadVector()};
            auto* skinned = dynamic_cast<SkinMeshRendererConstructor*>(&renderer);
            if (skinned != nullptr && token == FLAG_SCENENODE_LOCAL_BOUND_TOKEN) {
                skinned->LocalBound = bounds;
            }
            return Step::Done;
        }
        default: LDebug::Error("未知的RendererToken " + std::to_string(token)); return Step::Failed;
    }
}

bool TemplateLoader::_LoadMesh(IRendererConstructor& renderer) {
    const int32_t type = std::exchange(m_bMeshBaseLoaded, true) ? FLAG_NORMALMESH_TOKEN : m_stream->ReadInt();
    if (type < FLAG_NORMALMESH_TOKEN || type > FLAG_PRIMITIVE_QUAD_TOKEN) {
        LDebug::Error("unknow mesh type token " + std::to_string(type) + " in resource (" + m_sResourceName + ")");
        return false;
    }
    if (type != FLAG_NORMALMESH_TOKEN) {
        renderer.mesh = PrimitiveFactory::GetPrimitive(static_cast<eMeshType>(type - FLAG_NORMALMESH_TOKEN));
        return true;
    }
    const int32_t index = m_stream->ReadInt();
    if (index < 0 || std::cmp_greater_equal(index, m_vMeshes.size())) {
        return false;
    }
    renderer.mesh = m_vMeshes[index];
    return true;
}

auto TemplateLoader::LoadRendererBones(IRendererConstructor& renderer) -> Step {
    auto* skinned = dynamic_cast<SkinMeshRendererConstructor*>(&renderer);
    if (skinned == nullptr) {
        LDebug::Error("不是Skin Renderer 却有骨骼数据");
        return FailLoading("Renderer Bones Data");
    }
    skinned->iRootBoneIndex = m_stream->ReadInt();
    skinned->vBoneIndex.resize(ReadCountOrZero(*m_stream, RuvoStream::s_IntSize));
    for (int32_t& index : skinned->vBoneIndex) {
        index = m_stream->ReadInt();
    }
    return Step::Done;
}

// Scripts.

auto TemplateLoader::LoadCustomScripts(bool resumed) -> Step {
    if (!resumed) {
        m_nCustomScriptsLeft = ReadCountOrZero(*m_stream, RuvoStream::s_IntSize);
    }
    for (int32_t count = 0; m_nCustomScriptsLeft > 0;) {
        if (!LoadScriptRecord(Append(std::make_unique<ReflectionConstructor>()), true)) {
            LDebug::Error("读取反射脚本错误");
            return Step::Failed;
        }
        --m_nCustomScriptsLeft;
        if (++count == c_nLoadCustomScriptBreak) {
            return Step::Paused;
        }
    }
    return Step::Done;
}

bool TemplateLoader::LoadScriptRecord(ReflectionConstructor& script, bool hasObjectId) {
    if (m_version < 5) {
        return script.OldLoadCustomScript(*m_stream);
    }
    if (hasObjectId) {
        script.nObjectId = m_stream->ReadInt();
    }
    return script.LoadCustomScript(*m_stream);
}

auto TemplateLoader::LoadSpecialScript() -> Step {
    auto made = OutterScriptHelper::GetSpecialConstructor(m_stream->ReadInt());
    if (made == nullptr) {
        return Step::Failed;
    }
    ISpecialScriptConstructor& constructor = Append(std::move(made));
    constructor.nObjectId = m_stream->ReadInt();
    // Up to version 5, the script record repeats an object id.
    return LoadScriptRecord(constructor.reflectData, m_version == 5) ? LoadOwnData(constructor) : Step::Failed;
}

auto TemplateLoader::_LoadOutterScript(int32_t token) -> Step {
    auto made = OutterScriptHelper::GetConstructor(token);
    if (made == nullptr) {
        return FailUnknownToken(token);
    }
    IOutterConstructor& constructor = Append(std::move(made));
    constructor.nObjectId = m_stream->ReadInt();
    constructor.Init([this](int32_t index) { return GetMesh(index); });
    return LoadOwnData(constructor);
}

auto TemplateLoader::LoadOwnData(IOutterConstructor& constructor) -> Step {
    RuvoStream blob = m_stream->ReadStream();
    if (!constructor.LoadData(blob) || blob.ShortReads() > 0 ||
        (_SetRelatResourceInTime() && !constructor.LoadRelativeResource(m_dResourcesNeeded))) {
        LDebug::Error("读取自定义数据失败");
        return Step::Failed;
    }
    return Step::Done;
}

}  // namespace LightQz
