-- The hero on a photo stage, which draws into the texture of a widget.
local Actor = require("Sample.Actor")
local Outfit = require("Sample.Outfit")
local PhotoBridgeManager = luaBridge.manager.PhotoBridgeManager
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UITextureBridge = luaBridge.UIBridge.UITextureBridge

local STAGE, PLACE, HERO, STAG = 0, 0, 1, 10
local cameraPositions = {foot = {0, 1.5, -5.2}, stag = {0, 2.05, -6.8}}

-- Makes the buttons of a row a choice, and moves the row's marker to the chosen one.
local function Choice(view, row, names, first, onChoose)
    local function Mark(name)
        local position = TransformBridge.GetLocalPosition(view.id, view.parts[name])
        TransformBridge.SetLocalPosition(view.id, view.parts[row], position.x, position.y, 0)
    end
    for _, name in ipairs(names) do
        view:OnClick(name, function()
            Mark(name)
            onChoose(name)
        end)
    end
    Mark(first)
end

return function(view)
    PhotoBridgeManager.ActiveStage(STAGE)
    UITextureBridge.SetMainTextureByPhoto(view.id, view.parts.photo, STAGE)
    local world = PhotoBridgeManager.GetStageWorldType(STAGE)
    local hero = Actor.New{display = HERO, world = world, onReady = function(actor) actor:Wear(Outfit) end}
    local stag, gait = nil, "stand"
    view.hero = hero

    local function Present(actor, camera)
        PhotoBridgeManager.SetDisplayObject(STAGE, actor.handle, PLACE)
        local position = PhotoBridgeManager.GetStageCameraPosition(STAGE)
        position.x, position.y, position.z = unpack(camera)
        PhotoBridgeManager.SetStageCameraPosition(STAGE, position)
        actor:Play(gait)
    end
    local function Dismount()
        if stag then
            if stag.rider then
                stag:SetDown()
            end
            Present(hero, cameraPositions.foot)
            stag:Delete()
            stag = nil
        end
    end
    local function Mount()
        stag = stag or Actor.New{display = STAG, world = world, onReady = function(actor)
            Present(actor, cameraPositions.stag)
            actor:Carry(hero)
        end}
    end
    local function Turn(degrees)
        PhotoBridgeManager.SetDirection(STAGE, PLACE, math.rad(degrees))
    end
    Present(hero, cameraPositions.foot)
    Turn(-25)

    -- A rider who has got down for an action also mounts again.
    local function PlayGait()
        local walker = stag or hero
        walker:Play(gait)
        if Outfit.mount == "stag" then
            Mount()
        end
    end
    Choice(view, "gait", {"stand", "run"}, gait, function(name)
        gait = name
        PlayGait()
    end)
    Choice(view, "suit", {"wanderer", "guard", "dancer", "hermit"}, Outfit.suit, function(name)
        Outfit.suit = name
        hero:Wear(Outfit)
    end)
    Choice(view, "weapon", {"sword", "glaive", "staff", "unarmed"}, Outfit.weapon or "unarmed", function(name)
        Outfit.weapon = name ~= "unarmed" and name or nil
        hero:Wear(Outfit)
    end)
    Choice(view, "mount", {"foot", "stag"}, Outfit.mount, function(name)
        Outfit.mount = name
        if name == "stag" then
            Mount()
        else
            Dismount()
        end
    end)
    for _, action in ipairs{"attack", "cast"} do
        view:OnClick(action, function()
            Dismount()
            hero:Play(action, PlayGait)
        end)
    end

    if Outfit.mount == "stag" then
        Mount()
    end

    local turntable = RoleRotateMgr.Add(view, "photo", Turn)
    view:OnClose(function()
        RoleRotateMgr.Remove(turntable)
        Dismount()
        PhotoBridgeManager.DeactiveStage(STAGE, view.id, view.parts.photo)
        hero:Delete()
    end)
end
