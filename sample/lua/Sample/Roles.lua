-- Shows the login scene, in which the player chooses a figure. The hero then wears its outfit.
local Outfit = require("Sample.Outfit")
local View = require("Sample.View")
local CLog = ZUroz.Log.CLogLib.CLog
local OriginSceneBridgeManager = luaBridge.manager.OriginSceneBridgeManager
local SceneNodeBridge = luaBridge.UIBridge.SceneNodeBridge

-- `key` is the figure that the player wants. The scene is shown only until one has been `chosen`.
Roles = {view = nil, key = 1, chosen = false}

local ARRIVAL_SECONDS = 1.2  -- of the camera's flight to the terrace
local roles, shownKey, onChosen

-- The scene takes one selection at a time, so a wish waits until the previous figure has stepped forward.
local function ShowWantedFigure()
    if not Roles.chosen and shownKey ~= Roles.key and OriginSceneBridgeManager.GetCanchangeRole() then
        shownKey = Roles.key
        OriginSceneBridgeManager.Select(shownKey)
    end
end

local function Begin(view)
    if not Roles.chosen then
        Roles.chosen = true
        local role = roles[Roles.key]
        Outfit.suit, Outfit.weapon, LoginManager.playerName = role.suit, role.weapon, role.title
        SceneNodeBridge.SetActive(view.id, view.parts.controls, false)
        SceneNodeBridge.SetActive(view.id, view.parts.curtain, true)
        OriginSceneBridgeManager.UnloadScene()
        onChosen()
    end
end

local function Bind(view)
    for key, role in ipairs(roles) do
        view:OnClick(role.suit, function()
            Roles.key = key
            ShowWantedFigure()
        end)
    end
    view:OnClick("begin", function() Begin(view) end)
    local function TellTheStory()
        luaBridge.UIBridge.UILabelBridge.textSet(view.id, view.parts.story, roles[shownKey].story)
    end
    OriginSceneBridgeManager.InitShowCreateRole(view:Callback(TellTheStory), view:Callback(ShowWantedFigure))
    CallTimer.After(ARRIVAL_SECONDS, ShowWantedFigure)
end

-- Calls `onShown` when the scene is on the screen, and `onEnd` when the player has decided. The view stays until
-- `Close`, to hide the loading map.
function Roles.Choose(onShown, onEnd)
    if Roles.chosen then
        return onEnd()
    end
    local isOpen = onChosen ~= nil  -- A lost connection repeats the login meanwhile.
    onChosen = onEnd
    if isOpen then
        return
    end
    roles, shownKey = require("Sample.RoleList"), nil
    OriginSceneBridgeManager.LoadScene("terrace", LuaCallBackMgr.RegisterOnce(function()
        View.Open("roles", luaBridge.load.UIShowFacade.DefaultUI, function(view)
            Roles.view = view
            Bind(view)
            onShown()
            LuaSoundBridgeMgr.SetMusic("lake")
            CLog.InfoU("A figure can be chosen.")
        end)
    end))
end

function Roles.Close()
    if Roles.view then
        Roles.view:Close()
        Roles.view, onChosen = nil, nil
        if not Roles.chosen then
            OriginSceneBridgeManager.UnloadScene()
        end
    end
end
