-- The toadstools on the shore. They stroll about, and a beaten one leaves a gem and grows back after a while.
local Actor = require("Sample.Actor")
local Combine = require("Sample.Combine")
local Gems = require("Sample.Gems")
local CLog = ZUroz.Log.CLogLib.CLog

-- `alive` is a list of actors, each with its `health`.
Monsters = {alive = {}}

local TOADSTOOL, HEALTH, SPEED, STROLL_RADIUS, REGROW_SECONDS = 20, 100, 1.2, 0.9, 8
local homes = {{x = 28.2, z = 32}, {x = 38.6, z = 32.2}, {x = 23.5, z = 33.2}, {x = 42.5, z = 33.4}}
local bodies = {}  -- the set of all monsters, including those that are dying
local visit = 0    -- It changes when the world is left, which cancels the timers.

local function After(seconds, action)
    local started = visit
    CallTimer.After(seconds, function()
        if visit == started then
            action()
        end
    end)
end

local function Stroll(monster)
    After(3 + 4 * math.random(), function()
        if monster.health == HEALTH and not monster.alerted then
            local angle = 2 * math.pi * math.random()
            monster:WalkTo(monster.home.x + STROLL_RADIUS * math.sin(angle),
                           monster.home.z + STROLL_RADIUS * math.cos(angle))
            Stroll(monster)
        end
    end)
end

local function Grow(home)
    local body = Actor.New{display = TOADSTOOL, x = home.x, z = home.z, direction = 140 + 80 * math.random(),
                           speed = SPEED,
                           onReady = function(monster)
        table.insert(Monsters.alive, monster)
        Stroll(monster)
    end}
    body.home, body.health = home, HEALTH
    bodies[body] = true
end

local function Remove(monster)
    bodies[monster] = nil
    monster:Delete()
end

local function Die(monster)
    for i, other in ipairs(Monsters.alive) do
        if other == monster then
            table.remove(Monsters.alive, i)
        end
    end
    monster:Stop()
    monster:Play("die")
    local place = monster:Position()
    After(1, function() Gems.Drop(place.x, place.z) end)
    Combine.Play("wither", {caster = monster, target = monster, onEnd = function()
        Remove(monster)
        After(REGROW_SECONDS, function() Grow(monster.home) end)
    end})
end

-- Returns the living monster that is nearest to the position, or nil if the player sees none within the range.
function Monsters.Nearest(position, range)
    local nearest = nil
    for _, monster in ipairs(Monsters.alive) do
        local place = monster:Position()
        local distance = math.sqrt((place.x - position.x) ^ 2 + (place.z - position.z) ^ 2)
        if distance < range and monster:IsOnScreen() then
            nearest, range = monster, distance
        end
    end
    return nearest
end

-- Makes a monster stand still and face its attacker.
function Monsters.Alert(monster, attacker)
    monster.alerted = true
    monster:Stop()
    monster:Face(attacker)
end

function Monsters.Hurt(monster, damage, critical)
    if monster.health > 0 then
        monster.health = math.max(0, monster.health - damage)
        LostHpManager.Show(monster, damage, critical and "critical" or "damage")
        CLog.InfoU(("A toadstool takes %d damage."):format(damage))
        if monster.health > 0 then
            monster:Play("hit")
        else
            Die(monster)
        end
    end
end

LuaEventMgr.Listen("WorldEntered", function()
    for _, home in ipairs(homes) do
        Grow(home)
    end
end)

LuaEventMgr.Listen("WorldLeft", function()
    visit, Monsters.alive = visit + 1, {}
    for monster in pairs(bodies) do
        Remove(monster)
    end
end)

return Monsters
