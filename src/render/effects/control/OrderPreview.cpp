#include "render/effects/control/OrderPreview.h"

#include "runtime/core/Log.h"
#include "runtime/input/Input.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace LightQz {

void OrderPreview::Describe(runtime::TypeInfo<OrderPreview>& type) {
    type.Name("Talo.EffectMake.OrderPreview").Base<Behaviour>().Field("m_ShowTime", &OrderPreview::m_ShowTime);
}

void OrderPreview::Start() {
    if (m_ShowTime <= 0) {
        m_ShowTime = 0.1f;
    }
    count_ = Collect();
    runtime::CallLater(this, 1, runtime::Bind<&OrderPreview::UpdateShow>(this), m_ShowTime);
}

void OrderPreview::UpdateShow() {
    if (count_ == 0) {
        return;
    }
    if (next_ > 0) {
        Hide(next_ - 1);
    }
    if (next_ < count_) {
        Show(next_++);
    } else {
        next_ = 0;
        runtime::Log::Information("轮流显示完成!!!");
    }
}

void OrderPreview::Update() {
    if (runtime::Input::Down(' ')) {
        if (const runtime::Node* node = NodeToLog(next_)) {
            runtime::Log::Information(node->Name());
        }
    }
}

}  // namespace LightQz
