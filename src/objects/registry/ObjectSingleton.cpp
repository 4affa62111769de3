/*
 * Registers the pools, resource managers and factories, hands out handles for engine objects and
 * drives displays and objects through each frame. Creation picks the factory by the record's type
 * and files the object in the static or the dynamic map, so later lookups and deletions must name
 * the right one. Deletions requested while the factories update are queued and carried out by
 * UpdateForDestroy or OnExit. The maps here and the lists in the factories refer to the same
 * objects, and a deletion has to clear both.
 */
#include "objects/registry/ObjectSingleton.h"

#include <algorithm>

#include "components/option/SCENENODEOPTIONS.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/pool/PoolManager.h"
#include "objects/animevent/AnimEventAssets.h"
#include "objects/animevent/ConcomitantEffectManager.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/EffectObject.h"
#include "objects/engine/EffectResource.h"
#include "objects/engine/ModelObject.h"
#include "objects/engine/ModelResource.h"
#include "objects/equipment/EquipData.h"
#include "objects/overlays/drops/DropItemHandler.h"
#include "objects/overlays/floating/FloatStringResource.h"
#include "objects/overlays/quads/BottomShadowObjectList.h"
#include "objects/overlays/quads/UIObjectFactory.h"
#include "objects/sound/SoundObject.h"
#include "objects/sound/video/VideoObject.h"
#include "objects/sprites/ObjectFactories2D.h"
#include "objects/sprites/Skeleton2DResource.h"
#include "objects/sprites/SpriteResource.h"
#include "objects/tables/ObjectTables.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "ui/resources/UIObjectSingleton.h"

namespace LightQz {

// Start-up and shutdown -----------------------------------------------------------------------------------------------

ObjectSingleton::ObjectSingleton()
    : Singleton(true, eSingletonInitDeclare::eObjectsSingleton, eSingletonDeclare::eObjectsSingleton) {}

ObjectSingleton::~ObjectSingleton() = default;

// The resource managers are registered before the factories are added. The pool and resource
// singletons must already exist, because RegisterAssets dereferences them.
void ObjectSingleton::InitSingleton() {
    RegisterAssets();
    AddFactories();
    m_concomitantEffects = std::make_unique<ConcomitantEffectManager>();
    ObjectWrapper::ResetInitNum();
}

void ObjectSingleton::RegisterAssets() {
    constexpr int32_t kPooledRecords = 1024;
    PoolManager& pools = *PoolManager::Inst;
    pools.RegObjectPool(ObjectBaseInfo::kPoolType, MakePool<ObjectBaseInfoPool>(kPooledRecords));
    pools.RegObjectPool(SCENENODEOPTIONS::kPoolType, MakePool<SCENENODEOPTIONSPool>());
    pools.RegObjectPool(DisplayObjectInfo::kPoolType, MakePool<DisplayObjectInfoPool>());

    // The table manager is dereferenced in this mode alone, so other modes can start without one.
    if (GlobalConfig::s_EngineMode == 0) {
        RegisterObjectTables(*CsvWrapperManager::Inst);
    }

    RegisterAnimEventAssets();
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    resources.RegManager(eResType::eModel, std::make_unique<ModelResourceManager>());
    resources.RegManager(eResType::eEffect, std::make_unique<EffectResourceManager>());
    resources.RegManager(eResType::eFloatString, std::make_unique<FloatStringResourceManager>());
    resources.RegManager(eResType::eSprite, std::make_unique<SpriteResourceManager>());
    // The same condition adds the skeleton factory in AddFactories, so the two have to change
    // together.
    if (GlobalConfig::Is2DGame()) {
        resources.RegManager(eResType::eSkeletonModel2D, std::make_unique<Skeleton2DResourceManager>());
    }
}

void ObjectSingleton::AddFactories() {
    using enum eObjectType;
    AddObjectFactory(eModelObject, std::make_unique<ModelObjectFactory>());
    AddObjectFactory(eSoundObject, std::make_unique<SoundObjectFactory>());
    AddObjectFactory(eVideoObject, std::make_unique<VideoObjectFactory>());
    AddObjectFactory(eSpriteObject2D, std::make_unique<SpriteObject2DFactory>(eSpriteObject2D, "sprite2d"));
    AddObjectFactory(eBallObject2D, std::make_unique<BallObject2DFactory>(eBallObject2D, "animation2d"));
    AddObjectFactory(eMinDynamicObject2D,
                     std::make_unique<MinDynamicObject2DFactory>(eMinDynamicObject2D, "MinDynamicObject2D"));
    // In a 2D game both effect types get a 2D factory, each with its own objects and cache.
    // Otherwise eEffectObject2D and eSkeletonObject2D get none here, and creating an object of
    // such a type returns 0.
    if (GlobalConfig::Is2DGame()) {
        AddObjectFactory(eEffectObject, std::make_unique<EffectObject2DFactory>());
        AddObjectFactory(eEffectObject2D, std::make_unique<EffectObject2DFactory>());
        AddObjectFactory(eSkeletonObject2D, std::make_unique<SkeletonObject2DFactory>(eSkeletonObject2D, "skeleton2d"));
    } else {
        AddObjectFactory(eEffectObject, std::make_unique<EffectObjectFactory>());
    }
}

void ObjectSingleton::OnExit() {
    // Deletions still queued from the last update are carried out first, while the maps and
    // factories still know the objects.
    ReplayDeferredDeletions();
    DeleteAllObject();
    DropItemHandler::Reset();
    // The displays' bodies may have been parked just now, so the caches go last.
    OnLowMemoryCallback();
}

void ObjectSingleton::DeleteAllObject() {
    ClearAllShield();
    if (m_equipCache != nullptr) {
        m_equipCache->ReleaseAllResource();
    }
    // The displays go while the maps and factories are still intact, so that the bodies they give
    // up can be removed in the normal way.
    DestroyAllDisplays();
    for (const auto& factory : m_arrObjectFactory) {
        if (factory != nullptr) {
            // The factories must forget the objects before the maps destroy them. A listener that
            // runs during the destruction then finds them in no factory list, and the factory's
            // destructor does not visit them.
            factory->_ClearFastFindMap();
        }
    }
    DestroyEngineObjects(m_mapStaticObject);
    DestroyEngineObjects(m_mapDynamicObject);
    if (UIObjectFactory::Inst != nullptr) {
        UIObjectFactory::Inst->DestroyByType(eCombineType::eCT_Shadow);
    }
}

void ObjectSingleton::DestroyEngineObjects(ObjectMap& objects) {
    // The map is emptied first, so a listener that deletes one of the objects finds nothing.
    std::vector<std::pair<uint32_t, runtime::Ref<ObjectWrapper>>> doomed(objects.begin(), objects.end());
    objects.clear();
    // Handles are given out in ascending order, so this destroys the oldest object first, whatever
    // order the map has.
    std::ranges::sort(doomed, {}, [](const auto& entry) { return entry.first; });
    for (const auto& [handle, reference] : doomed) {
        // The reference is resolved only when its turn comes, because the listeners of an earlier
        // object may have destroyed this one.
        if (ObjectWrapper* object = reference.Get()) {
            object->OnDestroy();
            object->Destroy();
        }
    }
}

// The frame -----------------------------------------------------------------------------------------------------------

void ObjectSingleton::SingletonUpdate(double fTime, float fDTime) {
    // Displays update before the engine objects, so what a display sets on its objects takes
    // effect in the same frame. The late pass keeps that order.
    DropItemHandler::Update();
    RenderObjectVisiableMask::ClearROVCurCount();
    ForEachDisplay([=](DisplayObjectQz& display) {
        // A display that fails the mask check is skipped for this pass. The check is made again
        // for the late update, so a display can get one without the other.
        if (CheckMaskDisplay(display)) {
            display.Update(fTime, fDTime);
        }
    });
    {
        // While this is set, _DeleteObject queues instead of deleting. The flag is restored even
        // if an update throws, since otherwise every later deletion would stay queued.
        const runtime::ScopedAssign updating(m_bInOWUpdating, true);
        for (const auto& factory : m_arrObjectFactory) {
            if (factory != nullptr) {
                factory->UpdateObjects(fTime, fDTime);
            }
        }
    }

    // The counts are cleared again so that the late pass does not start with those of the first.
    RenderObjectVisiableMask::ClearROVCurCount();
    ForEachDisplay([=](DisplayObjectQz& display) {
        if (CheckMaskDisplay(display)) {
            display.LateUpdate(fTime, fDTime);
        }
    });
    // Deletions are immediate in this pass. That works because a factory nulls a removed entry
    // instead of erasing it while it iterates.
    for (const auto& factory : m_arrObjectFactory) {
        if (factory != nullptr) {
            factory->LateUpdateObjects(fTime, fDTime);
        }
    }
}

void ObjectSingleton::UpdateForDestroy(double fTime, float fDTime) {
    // Runs with the update flag clear, as ReplayDeferredDeletions requires.
    ReplayDeferredDeletions();
    DestroyQueuedDisplays(fTime, fDTime);
}

void ObjectSingleton::PrepareRender() {
    ObjectWrapper::ResetInitNum();  // It comes first, so that an error in the next step cannot stop all loading.
    _LookAndPick();
}

void ObjectSingleton::OnEngineQualityLevelChange(int level) {
    // At the highest level, shadows are projected by the characters' own shaders.
    constexpr int kHighQuality = 2;
    // Level 2 removes the combined shadow quads, and any other level adds a list for them. Without
    // a quad factory, neither branch runs, but the displays below still get the level.
    if (UIObjectFactory* quads = UIObjectFactory::Inst; quads != nullptr && level == kHighQuality) {
        quads->DestroyByType(eCombineType::eCT_Shadow);
    } else if (quads != nullptr) {
        quads->AddCombineObject(std::make_unique<BottomShadowObjectList>());
    }
    ForEachDisplay([level](DisplayObjectQz& display) {
        // Displays of other world types keep the quality they have.
        if (display.worldType() == eWorldType::eTrueWorld) {
            display.SetQualityLevel(level);
        }
    });
}

void ObjectSingleton::FocusSingleton(bool /*hasFocus*/) {
    // Runs both when focus is gained and when it is lost.
    ForEachDisplay([](DisplayObjectQz& display) { display.ApplyShadowSetting(); });
}

void ObjectSingleton::OnLowMemoryCallback() {
    for (const auto& factory : m_arrObjectFactory) {
        if (factory != nullptr) {
            // Gives up parked objects only; live ones are not touched.
            factory->ReleaseCache();
        }
    }
}

// Engine objects ------------------------------------------------------------------------------------------------------

void ObjectSingleton::AddObjectFactory(eObjectType type, std::unique_ptr<ObjectFactory> factory) {
    // Throws std::out_of_range for a type beyond the array. A factory already in the slot is
    // destroyed together with its objects.
    m_arrObjectFactory.at(static_cast<std::size_t>(type)) = std::move(factory);
}

ObjectFactory* ObjectSingleton::GetObjectFactory(eObjectType type) const {
    // A negative type becomes a huge index, so the one comparison rejects it as well. A type
    // within range but without a factory also gives null.
    const auto index = static_cast<std::size_t>(type);
    return index < m_arrObjectFactory.size() ? m_arrObjectFactory[index].get() : nullptr;
}

uint32_t ObjectSingleton::_CreateBaseObject(OnCreated notify, Pooled<ObjectBaseInfo> info) {
    // Throws on a null record, before a handle is used up.
    const eObjectType type = runtime::Required(info.get()).m_eObjectType;
    GlobalConfig::CurrentCreateObjType = static_cast<int32_t>(type);
    ObjectFactory* factory = GetObjectFactory(type);
    if (factory == nullptr) {
        // 0 stands for no object, and _DeleteObject ignores it.
        return 0;
    }
    // A handle is spent even if the creation then fails, so there can be gaps. The numbers must
    // keep growing, because the factories append by handle.
    const uint32_t handle = ++s_uHandle;
    // The object enters the map only after this call, so a callback that runs during it cannot
    // find the object by its handle yet.
    ObjectWrapper* object = factory->GetOrCreateObject(std::move(info), std::move(notify), handle);
    if (object == nullptr) {
        return 0;
    }
    (object->IsStaticObject() ? m_mapStaticObject : m_mapDynamicObject)[handle] = object;
    return handle;
}

ObjectWrapper* ObjectSingleton::_GetObject(uint32_t handle, bool isStatic) const {
    const ObjectMap& objects = _GetObjectMap(isStatic);
    const auto found = objects.find(handle);
    // The wrong static flag gives null, even if the other map has the handle.
    return found != objects.end() ? found->second.Get() : nullptr;
}

void ObjectSingleton::_DeleteObject(uint32_t handle, bool isStatic, bool cache) {
    if (handle == 0) {
        return;
    }
    // The queue does not record the cache flag, and the replay passes false, so an object deleted
    // during the update is destroyed and not parked. Until the replay it can still be found by its
    // handle.
    if (m_bInOWUpdating) {
        (isStatic ? m_lisStaticWaitDelete : m_lisDynamicWaitDelete).push_back(handle);
    } else {
        DeleteObjectNow(handle, isStatic, cache);
    }
}

void ObjectSingleton::DeleteObjectNow(uint32_t handle, bool isStatic, bool cache) {
    // The lookup has to precede the erasure, because the object's type selects the factory. The
    // map entry is gone before RemoveObject raises the listeners, so they no longer find the
    // handle. An unknown handle, or one queued twice, does nothing.
    const ObjectWrapper* object = _GetObject(handle, isStatic);
    (isStatic ? m_mapStaticObject : m_mapDynamicObject).erase(handle);
    if (ObjectFactory* factory = object != nullptr ? GetObjectFactory(object->GetObjectType()) : nullptr) {
        factory->RemoveObject(handle, cache);
    }
}

void ObjectSingleton::ReplayDeferredDeletions() {
    // Must not run while the factories update. With the flag clear, a listener that deletes
    // another object does so at once; with it set, the handle would be appended to the list being
    // walked here.
    for (const uint32_t handle : m_lisStaticWaitDelete) {
        DeleteObjectNow(handle, true, false);
    }
    m_lisStaticWaitDelete.clear();
    for (const uint32_t handle : m_lisDynamicWaitDelete) {
        DeleteObjectNow(handle, false, false);
    }
    m_lisDynamicWaitDelete.clear();
}

int32_t ObjectSingleton::ObjectCacheNums() const {
    int32_t count = 0;
    for (const auto& factory : m_arrObjectFactory) {
        count += factory != nullptr ? factory->GetCacheObjectNums() : 0;
    }
    return count;
}

void ObjectSingleton::OnMapScaleChange() {
    for (const auto& factory : m_arrObjectFactory) {
        if (factory != nullptr) {
            // Parked objects are not visited, since they are no longer in the factory's live list.
            factory->ForEachObject([](ObjectWrapper& object) { object.PositionDirty(); });
        }
    }
}

void ObjectSingleton::RemoveDefaultModel(runtime::Node* instance) {
    // Without a default model resource, the node is left as it is.
    if (const std::shared_ptr<Resource>& resource = ResourceSingleton::Inst->GetDefaultModelRes()) {
        resource->DestroySceneNode(instance);
    }
}

int32_t ObjectSingleton::UIObjectNums() {
    // Throws if the UI object singleton does not exist.
    return runtime::Required(UIObjectSingleton::Inst).GetUIObjectNums();
}

}  // namespace LightQz
