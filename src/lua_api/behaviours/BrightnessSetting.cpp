/*
 * Forwards brightness requests to a native plugin and passes its change messages to a single
 * handler. Registration gives the plugin the name of this component's node, and the message name
 * bound in Describe leads back to OnBrightnessChange. That message carries no value, so the
 * brightness is read again before the handler gets it.
 */
#include "lua_api/behaviours/BrightnessSetting.h"

#include "runtime/plugin/Plugin.h"
#include "runtime/scene/Node.h"

namespace luaBridge {
namespace {

template <class... Arguments>
runtime::Value CallBrightnessPlugin(std::string_view method, const Arguments&... arguments) {
    const std::vector<runtime::Value> values{arguments...};
    return runtime::Plugin::Call("com.lightqz.nativeplugin.Brightness", method, values);
}

}  // namespace

static const runtime::Described<BrightnessSetting> describedBrightnessSetting;

void BrightnessSetting::Describe(runtime::TypeInfo<BrightnessSetting>& type) {
    type.Name("luaBridge.BrightnessSetting")
        .Base<Behaviour>()
        .Message("OnBrightnessChange", &BrightnessSetting::OnBrightnessChange);
}

BrightnessSetting& BrightnessSetting::Instance() {
    static auto& s_instance = *new runtime::Ref<BrightnessSetting>;
    if (!s_instance) {
        s_instance = runtime::Node::Create("BrightnessSetting")->Add<BrightnessSetting>();
    }
    return *s_instance;
}

void BrightnessSetting::SetApplicationBrightnessTo(float brightness) {
    CallBrightnessPlugin("setScreenBrightness", brightness);
}

float BrightnessSetting::GetBrightness() const {
    const float brightness = CallBrightnessPlugin("getScreenBrightness").As<float>();
    // An answer of -1 means that the application has set no brightness, and a second call then
    // fetches the system's value. An answer of 0.4 is returned as it is.
    return brightness == -1 ? CallBrightnessPlugin("getSystemBrightness").As<float>() : brightness;
}

void BrightnessSetting::RegisterBrightnessChangeEvent(OnBrightnessChangedEvent handler) {
    m_onBrightnessChanged = std::move(handler);
    CallBrightnessPlugin("registerBrightnessChange", GetNode().Name());
}

void BrightnessSetting::UnRegisterBrightnessChangeEvent() {
    // Clearing the handler first means that a message which still arrives is ignored.
    m_onBrightnessChanged = nullptr;
    CallBrightnessPlugin("unRegisterBirghtnessChange");  // The plugin spells it this way.
}

void BrightnessSetting::OnBrightnessChange() {
    if (m_onBrightnessChanged) {
        m_onBrightnessChanged(GetBrightness());
    }
}

}  // namespace luaBridge
