-- Connects callback ids with Lua functions. Bridges take an id in place of a function. Once a frame, the client writes
-- the events of one kind into the columns below, from index 0, and calls that kind's function with their number.
LuaCallBackMgr = {}

for kind, count in pairs{int = 6, uint = 5, string = 5, float = 5, bool = 5} do
    for i = 0, count - 1 do
        LuaCallBackMgr["CallOnTouchDic_" .. kind .. "Buffer" .. i] = {}
    end
end

local callbacks = {}

-- Returns the id to pass to a bridge.
function LuaCallBackMgr.Register(callback)
    callbacks[#callbacks + 1] = callback
    return #callbacks
end

-- Returns the function for a kind of event whose two values are in the named columns.
local function Dispatcher(first, second)
    local ids = LuaCallBackMgr.CallOnTouchDic_intBuffer0
    first, second = LuaCallBackMgr["CallOnTouchDic_" .. first], LuaCallBackMgr["CallOnTouchDic_" .. second]
    return function(count)
        for i = 0, count - 1 do
            callbacks[ids[i]](first[i], second[i])
        end
    end
end

LuaCallBackMgr.CallVoidDelegateList = Dispatcher("intBuffer1", "intBuffer2")

function LuaCallBackMgr.ForceCallOnBackButtonClick() end
