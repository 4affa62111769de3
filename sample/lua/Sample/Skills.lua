-- The hero's skills. A button casts its skill at the nearest monster, and the combine reports when it has hit.
local Combine = require("Sample.Combine")
local Gems = require("Sample.Gems")
local Monsters = require("Sample.Monsters")
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UIBasicSpriteBridge = luaBridge.UIBridge.UIBasicSpriteBridge

Skills = {}

local RANGE, CRITICAL_CHANCE, NOTICE_SECONDS = 10, 0.2, 2
-- The names are those of the combines and of the buttons. The hero does nothing else during `castSeconds`.
local skills = {
    ember = {damage = 24, castSeconds = 0.8, cooldown = 0.9, readyAt = 0},
    frost = {damage = 36, castSeconds = 1, cooldown = 2.5, readyAt = 0},
    thunder = {damage = 44, castSeconds = 1, cooldown = 4, readyAt = 0},
}
local busyUntil, noticeUntil, wish = 0, 0, nil

function Skills.IsCasting()
    return CallTimer.Now() < busyUntil
end

-- Calls the function at once, or at the end of the current cast. Then only the last wish counts.
function Skills.AfterCast(action)
    wish = action
    if not Skills.IsCasting() then
        wish = nil
        action()
    end
end

local function Cast(name)
    local skill, hero, now = skills[name], World.hero, CallTimer.Now()
    if now < skill.readyAt then
        return
    end
    local monster = Monsters.Nearest(hero:Position(), RANGE)
    if not monster then
        noticeUntil = now + NOTICE_SECONDS
        return
    end
    skill.readyAt, busyUntil = now + skill.cooldown, now + skill.castSeconds
    hero:Stop()
    hero:Face(monster)
    Monsters.Alert(monster, hero)
    Combine.Play(name, {
        caster = hero,
        target = monster,
        onHit = function()
            local critical = math.random() < CRITICAL_CHANCE
            Monsters.Hurt(monster, (skill.damage + math.random(-3, 3)) * (critical and 2 or 1), critical)
        end,
    })
end

LuaEventMgr.Listen("WorldEntered", function()
    Combine.PreloadAll()
    luaBridge.manager.SoundBridgeManager.PreloadSounds({"whoosh"})
end)

LuaEventMgr.Listen("HudOpened", function(view)
    for name in pairs(skills) do
        view:OnClick(name, function()
            Skills.AfterCast(function() Cast(name) end)
        end)
    end
end)

LuaEventMgr.Listen("WorldLeft", function() wish = nil end)

LuaEventMgr.Listen("PrepareRender", function()
    if wish then
        Skills.AfterCast(wish)
    end
    local view, now = HudView.view, CallTimer.Now()
    if view then
        for name, skill in pairs(skills) do
            local waiting = math.max(0, skill.readyAt - now) / skill.cooldown
            UIBasicSpriteBridge.fillAmountSet(view.id, view.parts[name .. "Cooldown"], waiting)
        end
        UILabelBridge.textSet(view.id, view.parts.gems, Gems.collected > 0 and "Gems: " .. Gems.collected or "")
        UILabelBridge.textSet(view.id, view.parts.notice, now < noticeUntil and "No monster is near." or "")
    end
end)
