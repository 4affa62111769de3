#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/scene/Component.h"

namespace luaBridge {

using OnBrightnessChangedEvent = runtime::Delegate<void(float)>;

/// Reads and sets the brightness of the phone's screen through the brightness plugin, for the brightness test panel.
/// It is a component because the plugin reports changes by a message to a node.
class BrightnessSetting final : public runtime::Behaviour {
public:
    /// Creates the component and its node on first use.
    static BrightnessSetting& Instance();

    void SetApplicationBrightnessTo(float brightness);
    /// The application's brightness, or the system's if the application has set none.
    float GetBrightness() const;
    /// The handler replaces the previous one.
    void RegisterBrightnessChangeEvent(OnBrightnessChangedEvent handler);
    void UnRegisterBrightnessChangeEvent();

    static void Describe(runtime::TypeInfo<BrightnessSetting>& type);

private:
    void OnBrightnessChange();

    OnBrightnessChangedEvent m_onBrightnessChanged;
};

}  // namespace luaBridge
