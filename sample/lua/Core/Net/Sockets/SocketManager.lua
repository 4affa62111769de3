-- Sends and receives the messages of Sample/Messages.lua as tables, on the main connection to the game server.
local protected = require("Core.Main.Protected")
local ProtoBridge = luaBridge.utils.ProtoBridge
local SocketBridge = luaBridge.EngineBridge.SocketBridge

SocketManager = {}

local MAIN = true
local writers = {int = ProtoBridge.WriteInt, float = ProtoBridge.WriteFloat, string = ProtoBridge.WriteBigString}
local receivers = {}

-- `address` is "host:port". A failure raises the event "SocketError".
function SocketManager.Connect(address)
    local host, port = address:match("^(.*):(%d+)$")
    SocketBridge.F_Connect(host, tonumber(port), true, false, MAIN)
end

function SocketManager.Send(message, values)
    SocketBridge.ResetWriteProtoStreamBuffer()
    for _, field in ipairs(message) do
        writers[field[2]](values[field[1]])
    end
    return SocketBridge.F_Send(message.id, MAIN)
end

function SocketManager.Listen(message, handler)
    receivers[message.id] = {message = message, handler = handler}
end

-- `counts` has four entries for each message: how many ints, floats, strings and unsigned values belong to it. The
-- first int is its id.
function SocketManager.ReceiveSocketMessage(intCount, stringCount, floatCount, counts)
    local pools = {int = SocketPoolData.poolIntList, float = SocketPoolData.poolFloatList,
                   string = SocketPoolData.poolStringList}
    local ints, floats, strings = 0, 0, 0
    for i = 0, counts.Count - 1, 4 do
        local receiver = receivers[pools.int[ints]]
        if receiver then
            local values, positions = {}, {int = ints + 1, float = floats, string = strings}
            for _, field in ipairs(receiver.message) do
                local name, kind = field[1], field[2]
                values[name] = pools[kind][positions[kind]]
                positions[kind] = positions[kind] + 1
            end
            protected(receiver.handler, values)
        end
        ints, floats, strings = ints + counts[i], floats + counts[i + 1], strings + counts[i + 2]
    end
end

-- Closes the connection. With `reportError`, the event "SocketError" follows. The client also calls it when it quits.
function SocketManager.InstF_CloseSocketCon(reportError)
    SocketBridge.F_Close(reportError, false, MAIN)
end
