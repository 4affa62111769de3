-- The first module that the client loads. It is told when the engine's services are created and when they end.
LuaEngineBridge = {}

function LuaEngineBridge.BeginAddSingleton() end
function LuaEngineBridge.EndAddSingleton() end

-- The client calls it when it quits, and reports any UI instances that are left afterwards.
function LuaEngineBridge.End()
    luaBridge.load.UIResFacade.DestroyAllObject()
end
