-- Runs functions after a delay. The client calls SingletonUpdate in every logic frame. Not every frame is one, so the
-- delta times that it passes do not add up to the time.
local protected = require("Core.Main.Protected")

CallTimer = {}

local timers, now = {}, 0  -- sorted by the time at which they are due

-- The game time of the last logic frame, in seconds.
function CallTimer.Now()
    return now
end

-- Timers that are due in the same frame run in the order of their times, and then in that of these calls.
function CallTimer.After(seconds, action)
    local due, position = now + seconds, #timers + 1
    while position > 1 and timers[position - 1].due > due do
        position = position - 1
    end
    table.insert(timers, position, {due = due, action = action})
end

function CallTimer.SingletonUpdate(time, deltaTime)
    now = time
    local due, later = {}, {}
    for _, timer in ipairs(timers) do
        table.insert(timer.due <= now and due or later, timer)
    end
    timers = later  -- The functions may add timers, which run in the next frame at the earliest.
    for _, timer in ipairs(due) do
        protected(timer.action)
    end
end
