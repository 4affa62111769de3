/*
 * Lets buttons try out the brightness setting and see the outcome as text. The operations are
 * registered as messages under their names. A reported change and a value that is asked for both
 * pass through `OnBrightnessChange`, so they look the same on the panel.
 */
#include "tools/scenes/TestBrightness.h"

#include <utility>

#include "lua_api/behaviours/BrightnessSetting.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenText.h"

namespace LightQz {

using luaBridge::BrightnessSetting;

static const runtime::Described<TestBrightness> describedTestBrightness;

void TestBrightness::Describe(runtime::TypeInfo<TestBrightness>& type) {
    type.Name("TestBrightness")
        .Base<Behaviour>()
        .Message("RegisterChange", &TestBrightness::RegisterChange)
        .Message("UnRgisterChange", &TestBrightness::UnRgisterChange)
        .Message("GetBrightness", &TestBrightness::GetBrightness)
        .Message("SetBrightness", &TestBrightness::SetBrightness);
}

void TestBrightness::RegisterChange() {
    BrightnessSetting::Instance().RegisterBrightnessChangeEvent(
        runtime::Bind<&TestBrightness::OnBrightnessChange>(this));
}

void TestBrightness::UnRgisterChange() {
    BrightnessSetting::Instance().UnRegisterBrightnessChangeEvent();
    Show("RegisterChange");
}

void TestBrightness::GetBrightness() {
    OnBrightnessChange(BrightnessSetting::Instance().GetBrightness());
}

// Writes no text itself, so it works without the "Text" child; `GetBrightness` can show the value
// afterwards.
void TestBrightness::SetBrightness() {
    BrightnessSetting::Instance().SetApplicationBrightnessTo(0.5f);
}

void TestBrightness::OnBrightnessChange(float brightness) {
    Show(runtime::ToText(brightness));
}

void TestBrightness::Show(std::string text) {
    // The child is looked up at each call and not kept, so it may be replaced between two calls.
    runtime::Required(runtime::Required(GetNode().Child("Text")).Get<runtime::ScreenText>()).text = std::move(text);
}

}  // namespace LightQz
