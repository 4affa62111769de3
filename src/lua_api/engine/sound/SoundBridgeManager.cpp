// 2D sounds, group volumes, snapshots and sound preloads as Lua sees them.

#include "lua_api/engine/Engine.h"
#include "objects/sound/SoundParam.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/button/UIButton.h"
#include "ui/input/UIGlobaleEventManager.h"

namespace luaBridge {

using LightQz::eSoundGroup;

namespace {

using SoundNames = std::optional<std::vector<std::string>>;

void SoundPlayEndCallback(int32_t soundHandle, CallbackId useId) {
    CallBackManager::CallOnEngineSoundPlayEnd(useId, soundHandle);
}

/// Each entry has the form "name$value".
LightQz::MiddlewareParamTable ParseMiddlewareParams(const std::vector<std::string>& entries) {
    LightQz::MiddlewareParamTable table;
    for (const std::string& entry : entries) {
        const std::vector<std::string> pieces = runtime::text::Split(entry, "$");
        const std::optional<float> value = pieces.size() > 1 ? runtime::ParseFloat(pieces[1]) : std::nullopt;
        if (!value) {
            throw runtime::ParseError("The sound parameter \"" + entry + "\" is not of the form name$number!");
        }
        if (!table.emplace(pieces[0], *value).second) {
            throw runtime::ArgumentError("The sound parameter \"" + pieces[0] + "\" is given twice!");
        }
    }
    return table;
}

/// The sound stays alive after its end, until the script stops it with `endDestory`.
int32_t SoundPlay2D(const std::string& resName, eSoundGroup soundGroup, float volumeOrigin, float fadeIn, bool loop,
                    bool autoPlay, CallbackId onPlayEnd, const SoundNames& middlewareParamsArr) {
    LightQz::SoundParam param;
    param.uResName = resName;
    param.group = soundGroup;
    param.fVolumeOrigin = volumeOrigin;
    param.fFadeIn = fadeIn;
    param.loop = loop;
    param.bAutoPlay = autoPlay;
    param.useID = onPlayEnd;
    param.onPlayEnd = &SoundPlayEndCallback;
    if (middlewareParamsArr && !middlewareParamsArr->empty()) {
        param.MiddlewareParams =
            std::make_shared<LightQz::MiddlewareParamTable>(ParseMiddlewareParams(*middlewareParamsArr));
    }
    return Engine().SoundPlay2DNew(param);
}

void PreloadSounds(const SoundNames& names) {
    if (names) {
        Engine().PreloadSounds(*names);
    }
}

void UnloadSounds(const SoundNames& names) {
    if (names) {
        Engine().UnloadSounds(*names);
    }
}

/// Each call adds the handler once more. An error in the script is logged, because the button must still work.
void OnButtonPress() {
    LightQz::UIGlobaleEventManager::s_onButtonPress.Add([](LightQz::UIButton* button) {
        try {
            ZUroz::CsCallLuaMgr::OnButtonClickSound(runtime::Required(button).normalSprite());
        } catch (...) {
            runtime::Log::Caught("OnButtonClickSound");
        }
    });
}

const runtime::lua::Module kSoundBridgeManagerModule =
    runtime::lua::Module("luaBridge.manager.SoundBridgeManager")
        // `soundGroup` is a number from 0 to 8, and `volumeOrigin` the volume from 0 to 1. Each entry of the last array
        // is a parameter of the sound, as "name$value". Returns the sound's handle, 0 for an unknown sound, or -1 if no
        // sounds are loaded. `onPlayEnd` receives the handle.
        .Function("SoundPlay2D", &SoundPlay2D)
        // `fadeOut` is in seconds.
        .Function("SoundStop", [](int32_t handleId, float fadeOut,
                                  bool endDestory) { Engine().SoundStop(handleId, fadeOut, endDestory); })
        // From 0 to 1.
        .Function("SoundSetGroupVolume",
                  [](eSoundGroup group, float value) { Engine().SoundSetGroupVolume(group, value); })
        .Function("SoundGetGroupVolume", [](eSoundGroup group) { return Engine().SoundGetGroupVolume(group); })
        .Function("SoundSetGroupMute", [](eSoundGroup group, bool mute) { Engine().SoundSetGroupMute(group, mute); })
        .Function("SetSoundGroupVCAPath",
                  [](int32_t group, const std::string& path) { Engine().SetSoundGroupVCAPath(group, path); })
        // A snapshot is a stored setting of the mixer.
        .Function("ActiveSnapshot", [](const std::string& name) { Engine().ActiveSnapshot(name); })
        .Function("DeactiveSnapshot", [](const std::string& name) { Engine().DeactiveSnapshot(name); })
        .Function("PreloadSounds", &PreloadSounds)
        .Function("UnloadSounds", &UnloadSounds)
        // From now on, the Lua function `LuaSoundBridgeMgr.OnButtonClickSound` receives the sprite name of each button
        // that is pressed.
        .Function("OnButtonPress", &OnButtonPress)
        // The client calls this itself.
        .Function("SoundPlayEndCallback", &SoundPlayEndCallback);

const runtime::lua::Module kEngineBridgeManagerSoundModule =
    runtime::lua::Module("luaBridge.EngineBridge.EngineBridgeManager")
        .Function("CheckSound", [](const std::string& name) { return Engine().CheckSound(name); });

}  // namespace

}  // namespace luaBridge
