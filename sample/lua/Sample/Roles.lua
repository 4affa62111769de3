-- Shows the login scene, in which the player chooses a figure. The hero then wears its outfit.
local Outfit = require("Sample.Outfit")
local View = require("Sample.View")
local CLog = ZUroz.Log.CLogLib.CLog
local OriginSceneBridgeManager = luaBridge.manager.OriginSceneBridgeManager
local TransformBridge = luaBridge.UIBridge.TransformBridge

-- `key` is the figure that the player wants. The scene is shown only until one has been `chosen`.
Roles = {view = nil, key = 1, chosen = false}

local ARRIVAL_SECONDS = 1.2  -- of the camera's flight to the terrace
local ROOT = 0               -- the part that is the view itself
local roles, shownKey, onChosen

-- The scene takes one selection at a time, so a wish waits until the previous figure has stepped forward.
local function ShowWantedFigure()
    local view = Roles.view
    if Roles.chosen or not view then  -- The screen may have closed before the camera has arrived.
        return
    end
    local position = TransformBridge.GetLocalPosition(view.id, view.parts[roles[Roles.key].suit])
    TransformBridge.SetLocalPosition(view.id, view.parts.marker, position.x, position.y, 0)
    luaBridge.UIBridge.UILabelBridge.textSet(view.id, view.parts.story, roles[Roles.key].story)
    if shownKey ~= Roles.key and OriginSceneBridgeManager.GetCanchangeRole() then
        shownKey = Roles.key
        OriginSceneBridgeManager.Select(shownKey)
    end
end

local function Begin()
    if not Roles.chosen then
        Roles.chosen = true
        local role = roles[Roles.key]
        Outfit.suit, Outfit.weapon, LoginManager.playerName = role.suit, role.weapon, role.title
        onChosen()
    end
end

-- `figures` has the areas in which the figures can be clicked. They move from the UI into the scene.
local function Bind(view, figures)
    TransformBridge.RemoveParent(figures.id, ROOT)
    TransformBridge.ResetTransform(figures.id, ROOT)
    for key, role in ipairs(roles) do
        local function Choose()
            Roles.key = key
            ShowWantedFigure()
        end
        view:OnClick(role.suit, Choose)
        figures:OnClick(role.suit, Choose)
    end
    view:OnClose(function() figures:Close() end)
    view:OnClick("begin", Begin)
    local noCallback = 0
    OriginSceneBridgeManager.InitShowCreateRole(noCallback, view:Callback(ShowWantedFigure))
    CallTimer.After(ARRIVAL_SECONDS, ShowWantedFigure)
end

-- Calls `onShown` when the scene is on the screen, and `onEnd` when the player has decided. The scene stays until
-- `Close`.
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
        View.Load("figures", function(figures)
            View.Open("roles", luaBridge.load.UIShowFacade.DefaultUI, function(view)
                Roles.view = view
                Bind(view, figures)
                LuaSoundBridgeMgr.SetMusic("lake")
                CLog.InfoU("A figure can be chosen.")
            end, onShown)
        end)
    end))
end

function Roles.Close()
    if Roles.view then
        Roles.view:Close()
        Roles.view, onChosen = nil, nil
        OriginSceneBridgeManager.UnloadScene()
    end
end
