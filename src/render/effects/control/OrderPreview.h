#pragma once

#include <cstddef>

#include "runtime/scene/Component.h"

namespace LightQz {

/// Base of the tools with which an artist previews a series of effects. After one second it shows them in turn, logs
/// the end of the series, and starts over. The space key logs the name of an effect.
class OrderPreview : public runtime::Behaviour {
public:
    /// Shows the next effect, or ends the series.
    void UpdateShow();

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<OrderPreview>& type);

    float m_ShowTime = 1;  // The seconds for which each effect is shown.

private:
    /// Lists the effects and returns their number.
    virtual std::size_t Collect() = 0;
    virtual void Show(std::size_t index) = 0;
    virtual void Hide(std::size_t index) = 0;
    /// The node whose name the space key logs, or null. `next` may equal the number of effects.
    virtual runtime::Node* NodeToLog(std::size_t next) const = 0;

    std::size_t count_ = 0;
    std::size_t next_ = 0;
};

}  // namespace LightQz
