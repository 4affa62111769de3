-- Plays the music, the ambience and the sounds of the UI, and keeps the volume. The files in sample/sounds describe the
-- sounds.
local SoundBridgeManager = luaBridge.manager.SoundBridgeManager
local SettingBridge = luaBridge.utils.SettingBridge
local UIProgressBarBridge = luaBridge.UIBridge.UIProgressBarBridge

LuaSoundBridgeMgr = {}

-- The volume of a group sets its VCA, which scales every sound that names it in the banks, 3D sounds too.
local UI_GROUP, MUSIC_GROUP, AMBIENCE_GROUP = 2, 3, 4
local vcas = {[UI_GROUP] = "effects", [MUSIC_GROUP] = "music", [AMBIENCE_GROUP] = "effects"}

local loops = {}  -- maps the groups to {name, handle}
local destroyWhenEnded

function LuaSoundBridgeMgr.Init()
    for group, vca in pairs(vcas) do
        SoundBridgeManager.SetSoundGroupVCAPath(group, vca)
    end
    LuaSoundBridgeMgr.SetVolume(tonumber(SettingBridge.ReadValue("Volume")) or 0.7)
    -- A sound that a script has started stays alive after its end.
    destroyWhenEnded = LuaCallBackMgr.Register(function(handle) SoundBridgeManager.SoundStop(handle, 0, true) end)
    SoundBridgeManager.PreloadSounds({"click"})
    SoundBridgeManager.OnButtonPress()
end

function LuaSoundBridgeMgr.SetVolume(volume)
    for group in pairs(vcas) do
        SoundBridgeManager.SoundSetGroupVolume(group, volume)
    end
end

-- Connects the part "volume" of a view.
function LuaSoundBridgeMgr.BindSlider(view)
    local id, slider = view.id, view.parts.volume
    UIProgressBarBridge.SetValue(id, slider, SoundBridgeManager.SoundGetGroupVolume(MUSIC_GROUP))
    UIProgressBarBridge.AddEventHandler(id, slider, view:Callback(function()
        LuaSoundBridgeMgr.SetVolume(UIProgressBarBridge.GetValue(id, slider))
    end))
    -- Storing a setting writes to the disk, so it waits for the end of the drag.
    UIProgressBarBridge.RegistonDragFinished(id, slider, view:Callback(function()
        SettingBridge.SetValue("Volume", tostring(UIProgressBarBridge.GetValue(id, slider)))
    end))
end

function LuaSoundBridgeMgr.Play(name)
    SoundBridgeManager.SoundPlay2D(name, UI_GROUP, 1, 0, false, true, destroyWhenEnded)
end

local function SetLoop(group, name)
    local current = loops[group]
    if current and current.name ~= name then
        SoundBridgeManager.SoundStop(current.handle, 0, true)
        current, loops[group] = nil, nil
    end
    if name and not current then
        loops[group] = {name = name, handle = SoundBridgeManager.SoundPlay2D(name, group, 1, 0, true, true, 0)}
    end
end

-- Both fade the current loop out, unless it has this name. Without a name, nothing follows it.
function LuaSoundBridgeMgr.SetMusic(name) SetLoop(MUSIC_GROUP, name) end
function LuaSoundBridgeMgr.SetAmbience(name) SetLoop(AMBIENCE_GROUP, name) end

-- Ends what would outlive the scripts.
function LuaSoundBridgeMgr.Reset()
    for group in pairs(vcas) do
        SetLoop(group, nil)
        SoundBridgeManager.SoundSetGroupMute(group, false)
    end
end

-- The client calls this for every button, with the name of its sprite.
function LuaSoundBridgeMgr.OnButtonClickSound()
    LuaSoundBridgeMgr.Play("click")
end
