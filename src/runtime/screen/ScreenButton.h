#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// Makes a start-up screen's image a button, together with what lies below its node. It is darker while a finger holds
/// it, and pale while disabled.
class ScreenButton final : public Behaviour {
public:
    /// A finger went down on it and up again, there too.
    DelegateList<void()> onClick;

    bool Pressed() const { return finger_ >= 0; }
    Color Tint() const;

    void Update() override;

    static void Describe(TypeInfo<ScreenButton>& type);

private:
    void OnDisable() override { finger_ = -1; }
    bool IsAt(Vec2 pixel) const;

    int32_t finger_ = -1;
};

}  // namespace runtime
