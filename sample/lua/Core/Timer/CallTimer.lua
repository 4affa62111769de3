-- Runs functions after a delay. The client calls SingletonUpdate in every logic frame. Not every frame is one, so the
-- delta times that it passes do not add up to the time.
local protected = require("Core.Main.Protected")

CallTimer = {}

local timers, now = {}, 0

-- The game time of the last logic frame, in seconds.
function CallTimer.Now()
    return now
end

function CallTimer.After(seconds, action)
    timers[#timers + 1] = {due = now + seconds, action = action}
end

function CallTimer.SingletonUpdate(time, deltaTime)
    now = time
    -- Backwards, so that removing a timer or adding one does not disturb the loop.
    for i = #timers, 1, -1 do
        if timers[i].due <= now then
            protected(table.remove(timers, i).action)
        end
    end
end
