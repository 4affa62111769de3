-- The first module that the client loads. It is told when the engine's services are created and when they end.
LuaEngineBridge = {}

function LuaEngineBridge.BeginAddSingleton() end
function LuaEngineBridge.EndAddSingleton() end
function LuaEngineBridge.End() end
