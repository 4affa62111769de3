#pragma once

#include <string>

#include "runtime/scene/Component.h"

namespace LightQz {

/// A test panel for `BrightnessSetting`. Its operations are meant for buttons, and show their result in the
/// `ScreenText` of the child "Text"; without one they throw NullReferenceError.
class TestBrightness final : public runtime::Behaviour {
public:
    void RegisterChange();
    void UnRgisterChange();
    void GetBrightness();
    /// Sets the application's brightness to one half.
    void SetBrightness();
    void OnBrightnessChange(float brightness);

    static void Describe(runtime::TypeInfo<TestBrightness>& type);

private:
    void Show(std::string text);
};

}  // namespace LightQz
