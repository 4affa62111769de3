-- Runs functions after a delay. The client calls SingletonUpdate in every logic frame.
CallTimer = {}

local timers = {}

function CallTimer.After(seconds, action)
    timers[#timers + 1] = {remaining = seconds, action = action}
end

function CallTimer.SingletonUpdate(time, deltaTime)
    -- Backwards, so that removing a timer or adding one does not disturb the loop.
    for i = #timers, 1, -1 do
        local timer = timers[i]
        timer.remaining = timer.remaining - deltaTime
        if timer.remaining <= 0 then
            table.remove(timers, i)
            timer.action()
        end
    end
end
