-- The gems that monsters drop. A gem leaps out and hovers until the hero walks up to it.
local DPItemBridgeManager = luaBridge.manager.DPItemBridgeManager

-- `lying` maps the ids of the dropped items to {x, z, since}.
Gems = {lying = {}, collected = 0}

local LEAP_SECONDS, LEAP_HEIGHT, REACH = 0.6, 1.3, 1
local lastId = 0

function Gems.Drop(x, z)
    lastId = lastId + 1
    Gems.lying[lastId] = {x = x, z = z, since = CallTimer.Now()}
    DPItemBridgeManager.CreateItem(lastId)
    DPItemBridgeManager.SetPos(lastId, x, 0, z)
end

local function Remove(id)
    Gems.lying[id] = nil
    DPItemBridgeManager.Release(id)
end

LuaEventMgr.Listen("PrepareRender", function()
    for id, gem in pairs(Gems.lying) do
        local leap, hero = (CallTimer.Now() - gem.since) / LEAP_SECONDS, World.hero:Position()
        local height = leap < 1 and 4 * LEAP_HEIGHT * leap * (1 - leap) or 0.1 - 0.1 * math.cos(2 * (leap - 1))
        DPItemBridgeManager.SetPos(id, gem.x, height, gem.z)
        if leap > 1 and (hero.x - gem.x) ^ 2 + (hero.z - gem.z) ^ 2 < REACH ^ 2 then
            Remove(id)
            Gems.collected = Gems.collected + 1
            LuaSoundBridgeMgr.Play("pickup")
        end
    end
end)

LuaEventMgr.Listen("WorldLeft", function()
    for id in pairs(Gems.lying) do
        Remove(id)
    end
end)

return Gems
