-- Connects callback ids with Lua functions. Bridges take an id in place of a function. Once a frame, the client writes
-- the events of one kind into the columns below, from index 0, and calls that kind's function with their number.
local protected = require("Core.Main.Protected")

LuaCallBackMgr = {}

for kind, count in pairs{int = 6, uint = 5, string = 5, float = 5, bool = 5} do
    for i = 0, count - 1 do
        LuaCallBackMgr["CallOnTouchDic_" .. kind .. "Buffer" .. i] = {}
    end
end

local callbacks, lastId = {}, 0

-- Returns the id to pass to a bridge.
function LuaCallBackMgr.Register(callback)
    lastId = lastId + 1
    callbacks[lastId] = callback
    return lastId
end

function LuaCallBackMgr.Remove(id)
    callbacks[id] = nil
end

-- Returns an id whose callback is removed after its first call.
function LuaCallBackMgr.RegisterOnce(callback)
    local id
    id = LuaCallBackMgr.Register(function(...)
        LuaCallBackMgr.Remove(id)
        callback(...)
    end)
    return id
end

local function Column(name)
    return name and LuaCallBackMgr["CallOnTouchDic_" .. name] or {}
end

local function Call(id, ...)
    local callback = callbacks[id]
    if callback then
        protected(callback, ...)
    end
end

-- Returns the function for a kind of event whose values, up to two, are in the named columns.
local function Dispatcher(first, second)
    local ids, firsts, seconds = Column("intBuffer0"), Column(first), Column(second)
    return function(count)
        for i = 0, count - 1 do
            Call(ids[i], firsts[i], seconds[i])
        end
    end
end

-- Returns the function for a kind of event that carries a list of integers. The lists follow each other in one column.
local function ListDispatcher()
    local ids, lengths, values = Column("intBuffer0"), Column("intBuffer1"), Column("intBuffer2")
    return function(count)
        local first = 0
        for i = 0, count - 1 do
            Call(ids[i], unpack(values, first, first + lengths[i] - 1))
            first = first + lengths[i]
        end
    end
end

LuaCallBackMgr.CallVoidDelegateList = Dispatcher("intBuffer1", "intBuffer2")
LuaCallBackMgr.CallParam2Dic = Dispatcher("intBuffer1", "intBuffer2")
LuaCallBackMgr.CallObjectDelegateDic = Dispatcher("intBuffer1", "intBuffer2")
LuaCallBackMgr.CallBoolDelegateDic = Dispatcher("intBuffer1", "boolBuffer0")
LuaCallBackMgr.CallFloatDelegateDic = Dispatcher("intBuffer1", "floatBuffer0")
LuaCallBackMgr.CallFloat2DelegateDic = Dispatcher("floatBuffer0", "floatBuffer1")
LuaCallBackMgr.CallTabSelectHandlerDic = Dispatcher("intBuffer1")
LuaCallBackMgr.CallOnEngineSoundPlayEndDic = Dispatcher("intBuffer1")
LuaCallBackMgr.CallItemClickDic = Dispatcher("stringBuffer0", "stringBuffer2")
LuaCallBackMgr.CallTitleItemClickDic = Dispatcher("stringBuffer0", "stringBuffer2")
LuaCallBackMgr.CallEventCallbackDic = Dispatcher()
LuaCallBackMgr.CallOnFinishedDic = Dispatcher()
LuaCallBackMgr.CallOnDragFinishedNotificationDic = Dispatcher()
LuaCallBackMgr.CallOnDragStartNotificationDic = Dispatcher()
LuaCallBackMgr.CallOnInitedDisplayObjectDic = Dispatcher("uintBuffer0")
LuaCallBackMgr.CallOnAEventEndDic = Dispatcher()
LuaCallBackMgr.CallStringDelegateList = Dispatcher("stringBuffer0")
LuaCallBackMgr.CallIntArrDic = ListDispatcher()
LuaCallBackMgr.CallOnElementBeAttackedDic = Dispatcher("intBuffer2")  -- with the index of the track
LuaCallBackMgr.CallOnElementConfigTimeDic = Dispatcher("intBuffer2")
LuaCallBackMgr.CallOnPlayCombineComDic = Dispatcher()
LuaCallBackMgr.CallLoadCompleteDic = ListDispatcher()
LuaCallBackMgr.CallListLoadCompleteDic = ListDispatcher()

-- The list widgets call this at once, with the id, a list that is read from index 0, and an index.
LuaCallBackMgr.CallListLoadComplete = Call

-- A display calls this at once when it has stopped moving, with the id and its position.
LuaCallBackMgr.CallOnMoveEndDicWithOutDelay = Call

function LuaCallBackMgr.ForceCallOnTouch(id, handle, userData, label, kind, wantedFinger, _, finger, previous, position)
    Call(id, finger, position)
end

function LuaCallBackMgr.ForceCallOnBackButtonClick() end
