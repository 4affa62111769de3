-- Runs functions after a delay. The client calls SingletonUpdate in every logic frame. Not every frame is one, so the
-- delta times that it passes do not add up to the time.
local protected = require("Core.Main.Protected")

CallTimer = {}

local timers, now = {}, 0  -- sorted by the time at which they are due
local frame = 0            -- counts the calls of SingletonUpdate

-- The game time of the last logic frame, in seconds.
function CallTimer.Now()
    return now
end

-- The function runs in a later logic frame than the caller, also without a delay. Timers that are due in the same frame
-- run in the order of their times, and then in that of these calls.
function CallTimer.After(seconds, action)
    local due, position = now + seconds, #timers + 1
    while position > 1 and timers[position - 1].due > due do
        position = position - 1
    end
    table.insert(timers, position, {due = due, frame = frame, action = action})
end

function CallTimer.SingletonUpdate(time, deltaTime)
    now = time
    local due, later = {}, {}
    for _, timer in ipairs(timers) do
        table.insert(timer.due <= now and timer.frame < frame and due or later, timer)
    end
    timers = later
    for _, timer in ipairs(due) do
        protected(timer.action)
    end
    frame = frame + 1
end
