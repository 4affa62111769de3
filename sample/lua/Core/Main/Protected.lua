-- protected(action, ...) calls the function. An error in it is logged with its traceback, so that the caller can go on
-- with the other functions that it has to call.
local LogError = luaBridge.log.BridgeDebuger.LogError

return function(action, ...)
    local succeeded, failure = xpcall(action, debug.traceback, ...)
    if not succeeded then
        LogError(failure)
    end
end
