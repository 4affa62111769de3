-- Before it reports a touch of the world, the client tells what is under the finger. `picked` keeps that, or is nil.
LuaDisplayBridgeManager = {picked = nil}

function LuaDisplayBridgeManager.InstSavePickResultData(kind, handle, x, y, z)
    LuaDisplayBridgeManager.picked = {kind = kind, handle = handle, x = x, y = y, z = z}
end

function LuaDisplayBridgeManager.InstSaveNullResultData()
    LuaDisplayBridgeManager.picked = nil
end
