-- Damage numbers. They are rows of sprites from the atlas "pre_fightword", which world/loot.lua paints.
LostHpManager = {}

local keys = {damage = 1}
local glyphs = {["+"] = 10, ["-"] = 11, ["0"] = 12}
local NO_BONE = 16

-- The client gives the sprite "fight_word_damage_7" the index 100 * key + 7, and asks here for the key of "damage".
function LostHpManager.getFightResultKeyByType(name)
    return keys[name]
end

-- Loads the atlas. Numbers that are shown before it has arrived stay empty.
function LostHpManager.Load()
    ZUroz.LostHpBridgeManager.SetFlowEffect(0)
end

-- Lets a whole number rise from the head of an actor. `effect` is "damage" or "critical".
function LostHpManager.Show(actor, amount, effect)
    local DisplayBridgeManager = luaBridge.manager.DisplayBridgeManager
    local indices = {}
    for character in tostring(amount):gmatch(".") do
        table.insert(indices, 100 * keys.damage + (glyphs[character] or tonumber(character)))
    end
    local height = DisplayBridgeManager.GetHeadNameHeight(actor.handle)
    DisplayBridgeManager.SetFlowEffect(indices, effect, actor.handle, NO_BONE, 0, height, 0)
end
