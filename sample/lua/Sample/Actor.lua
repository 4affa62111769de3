-- A figure in the world or on a photo stage. Bridges address its display object by `actor.handle`.
local Events = require("Sample.AnimationEvents")
local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
local EngineBridgeManager = luaBridge.EngineBridge.EngineBridgeManager
local UICameraBridgeManager = luaBridge.manager.UICameraBridgeManager

local Actor = {}
Actor.__index = Actor

local TRUE_WORLD, RIGHT_HAND, SADDLE, FIRST_PART, LAST_PART = 0, 6, 15, 17, 21
local TURN_SECONDS, DEFAULT_FADE, NO_FADE = 0.12, -1, 0

-- The client begins to load an animation when that is first requested, which would be too late.
local function LoadAnimations(actor)
    for _, animation in pairs(Events) do
        DisplayBridgeManager.PlayAnim(actor.handle, animation, NO_FADE, false)
    end
    DisplayBridgeManager.PlayAnim(actor.handle, Events.stand, NO_FADE, false)
end

-- Actor.New{display = 1, x = 32, z = 28}. The figure appears once it has loaded, and `onReady` is then called with it.
-- Further optional members: `direction` in degrees, `speed` in metres per second, `world`, and `kind`, which a pick of
-- the actor reports. An actor with `inCrowd` is hidden while the quality level's limit of shown figures is exceeded.
function Actor.New(spec)
    local actor = setmetatable({speed = spec.speed or 4.2}, Actor)
    actor.readyId = LuaCallBackMgr.Register(function()
        actor.ready = true
        LoadAnimations(actor)
        if spec.onReady then
            spec.onReady(actor)
        end
    end)
    actor.arrivedId = LuaCallBackMgr.Register(function() actor:OnArrived() end)
    actor.eventEndId = LuaCallBackMgr.Register(function()
        if type(actor.nextEvent) == "function" then
            actor.nextEvent()
        elseif actor.nextEvent or actor.walking then
            actor:Play(actor.nextEvent or "run")
        end
    end)
    local size, important, shown, noCallback, waitsForAnimation = 1, not spec.inCrowd, true, 0, true
    actor.handle = DisplayBridgeManager.CreateDisplayObject(
        spec.display, spec.x or 0, spec.z or 0, spec.direction or 0, size, important, shown, actor.readyId, noCallback,
        actor.arrivedId, spec.kind or 1, spec.world or TRUE_WORLD, waitsForAnimation)
    return actor
end

function Actor:Delete()
    LuaCallBackMgr.Remove(self.readyId)
    LuaCallBackMgr.Remove(self.arrivedId)
    LuaCallBackMgr.Remove(self.eventEndId)
    DisplayBridgeManager.DeleteDisplayObject(self.handle)
end

-- The position of a rider is that of its mount.
function Actor:Position()
    local carrier = self.mount or self
    return DisplayBridgeManager.GetPosValue(carrier.handle, 0, 0, 0)
end

function Actor:IsOnScreen()
    local position = self:Position()
    local point = UICameraBridgeManager.WorldToScreenPoint2(position.x, position.y, position.z)
    return point.z > 0 and point.x >= 0 and point.x <= EngineBridgeManager.GetScreenWidth() and point.y >= 0 and
        point.y <= EngineBridgeManager.GetScreenHeight()
end

-- Plays an animation event by its name, such as "attack". One that does not loop is followed by `next`, an event or a
-- function, or else by standing. Only "hit" does not end a skill of the actor.
function Actor:Play(event, next)
    self.nextEvent = next
    -- The client refuses an event while one of a higher level or the beginning of a skill plays.
    local current = DisplayBridgeManager.GetCurAniEventLeaf(self.handle)
    if event == "stand" or event ~= "hit" and Events[event] ~= current then
        DisplayBridgeManager.ReSetEvent(self.handle, DEFAULT_FADE)
    end
    if event ~= "stand" then
        local noCallback, wholeLength = 0, 0
        DisplayBridgeManager.PassEvent(self.handle, Events[event], self.eventEndId, DEFAULT_FADE, noCallback,
                                       wholeLength)
    end
    if self.rider then  -- The client also passes the event to what hangs on the actor.
        self.rider:Play("stand")
    end
end

-- Runs to a point, around obstacles. If the point is blocked, the actor stops as near to it as it can. The mount of a
-- rider does this and the following for him.
function Actor:WalkTo(x, z)
    if self.mount then
        return self.mount:WalkTo(x, z)
    end
    local path = EngineBridgeManager.Go(self.handle, x, 0, z, self.speed, TURN_SECONDS)
    if #path == 0 then
        self:Stop()  -- It is there already or cannot get there. An earlier walk would go on.
    elseif DisplayBridgeManager.IsInPathing(self.handle) then
        self.walking = true
        if DisplayBridgeManager.GetCurAniEventLeaf(self.handle) ~= Events.run then
            self:Play("run")
        end
    end
end

function Actor:Face(other)
    local position, carrier = other:Position(), self.mount or self
    DisplayBridgeManager.RotateTo(carrier.handle, position.x, position.y, position.z, TURN_SECONDS)
end

function Actor:Stop()
    if self.mount then
        self.mount:Stop()
    elseif self.walking then
        DisplayBridgeManager.StopMove(self.handle)
        self:OnArrived()
    end
end

function Actor:OnArrived()
    if self.walking then
        self.walking = false
        self:Play("stand")
        LuaEventMgr.InstRaiseEvent("ActorArrived", self.rider or self)
    end
end

-- `outfit` is {suit, weapon}: the names of two models. Without a weapon the hand is empty.
function Actor:Wear(outfit)
    local flashes = false
    if outfit.suit ~= self.suit then
        for part = FIRST_PART, LAST_PART do
            DisplayBridgeManager.ChangeEquipment(self.handle, outfit.suit, part, flashes)
        end
    end
    if outfit.weapon ~= self.weapon then
        if self.weapon then
            DisplayBridgeManager.DetachObject(self.handle, RIGHT_HAND, self.weapon)
        end
        if outfit.weapon then
            local isDisplay, scale, shown = false, 1, true
            DisplayBridgeManager.AttachByInfo(self.handle, RIGHT_HAND, outfit.weapon, isDisplay, scale, shown,
                                              0, 0, 0, flashes)
        end
    end
    self.suit, self.weapon = outfit.suit, outfit.weapon
end

-- Sets the animation with which the actor stands, without a fade from the previous one.
local function SetStance(actor, event)
    DisplayBridgeManager.SetRootAnimClip(actor.handle, Events[event])
    actor:Play("stand")
    DisplayBridgeManager.PlayAnim(actor.handle, Events[event], NO_FADE, true)
end

-- The rider then moves with this actor. Deleting the actor deletes the rider too, unless he is set down before.
function Actor:Carry(rider)
    rider:Stop()
    DisplayBridgeManager.AddRefObject(self.handle, rider.handle, SADDLE, false)
    self.rider, rider.mount = rider, self
    SetStance(rider, "ride")
end

function Actor:SetDown()
    local rider = self.rider
    DisplayBridgeManager.RemoveRefObject(self.handle, rider.handle)
    self.rider, rider.mount = nil, nil
    SetStance(rider, "stand")
end

return Actor
