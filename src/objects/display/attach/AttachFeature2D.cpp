#include "objects/display/attach/AttachFeature2D.h"

#include "components/option/SceneNodeOption.h"
#include "objects/sprites/DisplayObject2D.h"
#include "objects/sprites/SpriteObject2D.h"

namespace LightQz {

bool AttachFeature2D::Follow(AnimationObject2D* object, eBoneName bone) {
    auto* body = dynamic_cast<AnimationObject2D*>(m_object.Get());
    if (object == nullptr || body == nullptr) {
        return false;
    }
    object->SetManager(body);
    object->SetVisible(false);
    object->SetSortingOrders(m_display->GetSortingOrders(bone));
    if (object->m_voz) {
        object->m_voz->SetIsRoot(false);
    }
    return true;
}

void AttachFeature2D::DettachSpriteObj(AnimationObject2D* object) {
    if (object == nullptr || object->IsDestroyed()) {
        return;
    }
    object->SetManager(nullptr);
    object->SetSortingOrders(nullptr);
    if (object->m_voz) {
        object->m_voz->SetIsRoot(true);
    }
}

void AttachFeature2D::OnObjectAttached(AttachInfo& info) {
    if (Follow(info.m_sobj.Get(), info.m_bone)) {
        m_vWaitShowObj.emplace_back(&info);
    }
}

void AttachFeature2D::OnObjectDettached(AttachInfo& info) {
    DettachSpriteObj(info.m_sobj.Get());
    std::erase(m_vWaitShowObj, &info);
}

void AttachFeature2D::OnDisplayAttached(DisplayObjectQz& child, DisplayObjectInfo& info) {
    const auto* display = dynamic_cast<const DisplayObject2D*>(&child);
    if (SpriteObject2D* sprite = display != nullptr ? display->GetSprite() : nullptr; Follow(sprite, info._bone)) {
        child.Conditions().AddCondition(runtime::Bind<&SpriteObject2D::IsPlaying>(sprite));
    }
    m_disyplayobject->OnDisplayAttached(child, info);
}

void AttachFeature2D::Update(double fTime, float fDTime) {
    AttachFeature::Update(fTime, fDTime);
    std::erase_if(m_vWaitShowObj, [this](const runtime::Ref<AttachInfo>& info) {
        AnimationObject2D* object = info ? info->m_sobj.Get() : nullptr;
        if (object != nullptr && object->IsPlaying()) {
            info->UpdateAttachVisible();
            object->SetNeedShow(m_disyplayobject->IsShow());
        }
        return object == nullptr || object->IsPlaying();
    });
}

}  // namespace LightQz
