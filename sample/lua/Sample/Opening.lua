-- Plays the cut scene that opens the map, fills in its subtitles and drives its button "Skip".
local Outfit = require("Sample.Outfit")
local CLog = ZUroz.Log.CLogLib.CLog
local CutSceneBridgeManager = luaBridge.manager.CutSceneBridgeManager
local EngineBridgeManager = luaBridge.EngineBridge.EngineBridgeManager
local UIShowFacade = luaBridge.load.UIShowFacade

-- `letterbox` is the view with the button while that is shown. The cut plays only until it has been `seen`.
Opening = {letterbox = nil, seen = false, playing = false}

local CUTS, LETTERBOX = {"opening"}, 100
local lines = {
    "At dusk, a traveller reached the shore.",
    "[ffcc73]The stag:[-] Welcome! Tonight we set the lanterns afloat.",
    "[ffcc73]The stag:[-] ...if those toadstools let us. Keep your %s ready!",
}
local FADE_SECONDS = 0.8
local skipId, skipped, Finish

-- The map creates one object in each frame, so after a jump to another view the picture stays dark until all are there.
-- The controls come after that, so nobody walks off in the dark.
local function Brighten()
    if EngineBridgeManager.GetLoadProgress(true) < 1 then
        CallTimer.After(0, Brighten)
    else
        UIShowFacade.ScreenFadeOut(FADE_SECONDS)
        Finish()
    end
end

local function Skip()
    skipped = true
    CutSceneBridgeManager.StopCutScene(true)
    UIShowFacade.ScreenFadeIn(0)
    -- The map looks at the new view in the next frame. Before that, its progress is still that of the old one.
    CallTimer.After(0, function() CallTimer.After(0, Brighten) end)
end

local function OnPanel(_, findId, id)
    if id == LETTERBOX then
        Opening.letterbox = {id = findId, parts = require("Sample.Parts.letterbox")}
        skipId = LuaCallBackMgr.RegisterOnce(Skip)
        luaBridge.UIBridge.UIEventListenerBridge.RegistonClick(findId, Opening.letterbox.parts.skip, skipId)
        CLog.InfoU("The opening can be skipped.")
    elseif lines[id] then
        luaBridge.UIBridge.UILabelBridge.textSet(findId, require("Sample.Parts.subtitle").line,
                                                  lines[id]:format(Outfit.weapon))
    end
end

-- Calls `onEnd` when the cut is over or has been skipped. A cut that cannot be played ends without an `onStart`.
function Opening.Play(onStart, onEnd)
    if Opening.seen then
        return onEnd()
    end
    Opening.seen, Opening.playing, skipped = true, true, false
    function Finish()
        Opening.playing = false
        onEnd()
    end
    local startId, panelId = LuaCallBackMgr.Register(onStart), LuaCallBackMgr.Register(OnPanel)
    CutSceneBridgeManager.ActiveCutScenes(CUTS, startId, LuaCallBackMgr.RegisterOnce(function()
        LuaCallBackMgr.Remove(startId)
        LuaCallBackMgr.Remove(panelId)
        if not skipped then
            Finish()
        end
    end), panelId)
end

LuaEventMgr.Listen("StoryPanelClosed", function(findId)
    if Opening.letterbox and Opening.letterbox.id == findId then
        LuaCallBackMgr.Remove(skipId)
        Opening.letterbox = nil
    end
end)
