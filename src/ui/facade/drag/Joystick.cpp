#include "ui/facade/drag/Joystick.h"

#include "host/platform/SafeAreaUtils.h"
#include "kernel/app/CallTimer.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UISpace.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::Joystick>();

namespace LightQz {

static const runtime::Described<Joystick> describedJoystick;

void Joystick::Describe(runtime::TypeInfo<Joystick>& type) {
    type.Name("ZUroz.UI.Joystick")
        .Base<StreamDataBehaviour>()
        .Field("parentTrans", &Joystick::parentTrans)
        .Field("texArea", &Joystick::texArea)
        .Field("texTouch", &Joystick::texTouch)
        .Field("radiusPixel", &Joystick::radiusPixel)
        .Message("setPos", &Joystick::setPos)
        .Message("resetIfRelease", &Joystick::resetIfRelease);
}

void Joystick::ClickBegin(float x, float y, float z, int32_t fingerId) {
    if (inst) {
        inst->clickBegin(x, y, z, fingerId);
    }
}

void Joystick::TouchDragProcess(float x, float y, float z, int32_t fingerId) {
    if (inst) {
        inst->touchDragProcess(x, y, z, fingerId);
    }
}

void Joystick::SetPos() {
    if (inst) {
        inst->setPos();
    }
}

void Joystick::ResetIfRelease(int32_t fingerId) {
    if (inst) {
        inst->resetIfRelease(fingerId);
    }
}

void Joystick::Start() {
    inst = this;
    uiCamera = UICamera::mainCamera();
    Transform().SetLocalPosition(farPos);
}

void Joystick::clickBegin(float x, float y, float z, int32_t fingerId) {
    firstClickPos = {x, y, z};
    m_fingerId = fingerId;
}

void Joystick::touchDragProcess(float x, float y, float z, int32_t fingerId) {
    if (fingerId != m_fingerId) {
        return;
    }
    if (!pressed) {
        const runtime::Rect safeArea = ZUroz::SafeAreaUtils::Get();
        if (x < safeArea.x || x > safeArea.width) {
            return;
        }
        setPos();
    }
    OnDragProcess({x, y, z});
}

void Joystick::dragProcess(float x, float y, float z) {
    if (pressed) {
        OnDragProcess({x, y, z});
    }
}

void Joystick::setPos() {
    ZUroz::CallTimer::Inst()->ClearInterval(std::exchange(intervalId, -1));
    GetNode().SetActive(true);
    pressed = true;
    Transform().SetLocalPosition(UISpace::ToLocal(*parentTrans, uiCamera->ScreenToWorld(firstClickPos)));
}

void Joystick::OnDragProcess(runtime::Vec3 screenPoint) {
    runtime::Vec3 thumb = UISpace::ToLocal(Transform(), uiCamera->ScreenToWorld(screenPoint));
    if (Length(thumb) > radiusPixel) {
        thumb = Normalize(thumb) * radiusPixel;
    }
    texTouch->Transform().SetLocalPosition(thumb);

    const runtime::Vec2 offset{thumb.x, thumb.y};
    moveRate = radiusPixel > 0 ? Length(offset) / radiusPixel : 0;
    dirValue = Normalize(offset);
    thumbXLoc = offset.x;
    thumbYLoc = offset.y;

    const float clockwiseFromUp = std::atan2(dirValue.x, dirValue.y) * runtime::kRadToDeg;
    texArea->Transform().SetLocalEuler({0, 0, -(clockwiseFromUp < 0 ? clockwiseFromUp + 360 : clockwiseFromUp)});
}

void Joystick::resetIfRelease(int32_t fingerId) {
    if (fingerId == m_fingerId) {
        reset();
    }
}

void Joystick::reset() {
    pressed = false;
    Transform().SetLocalPosition(farPos);
    texTouch->Transform().SetLocalPosition({});
    thumbXLoc = thumbYLoc = 0;
    dirValue = {};

    // A tap releases the stick without showing it. The earlier timer must not survive that and hide a held stick.
    ZUroz::CallTimer& timer = *ZUroz::CallTimer::Inst();
    timer.ClearInterval(intervalId);
    intervalId = timer.SetInterval(runtime::Bind<&Joystick::Hide>(this), kHideAfterMilliseconds, 1);
}

void Joystick::Hide() {
    GetNode().SetActive(false);
}

}  // namespace LightQz
