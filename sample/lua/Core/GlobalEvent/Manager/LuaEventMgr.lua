-- Passes the events of the client's event bus, such as "SocketError", to the scripts that listen for them.
local protected = require("Core.Main.Protected")

LuaEventMgr = {}

local listeners = {}

function LuaEventMgr.Listen(event, listener)
    listeners[event] = listeners[event] or {}
    table.insert(listeners[event], listener)
end

function LuaEventMgr.InstRaiseEvent(event, value)
    for _, listener in ipairs(listeners[event] or {}) do
        protected(listener, value)
    end
end

LuaEventMgr.InstRaiseEventInt = LuaEventMgr.InstRaiseEvent
LuaEventMgr.InstRaiseEventBool = LuaEventMgr.InstRaiseEvent
