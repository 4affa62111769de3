#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// Turns an image of a start-up screen, together with the node's descendants, into a button. It is drawn darker while
/// pressed and pale while disabled.
class ScreenButton final : public Behaviour {
public:
    /// Raised when a touch both begins and ends on the button.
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
