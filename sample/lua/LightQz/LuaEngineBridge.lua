-- The first module that the client loads. It is told when the engine's services are created and when they end.
LuaEngineBridge = {}

function LuaEngineBridge.BeginAddSingleton() end
function LuaEngineBridge.EndAddSingleton() end

-- The client calls it in every frame, after everything has moved.
function LuaEngineBridge.PrepareRender()
    if LuaEventMgr then
        LuaEventMgr.InstRaiseEvent("PrepareRender")
    end
end

-- The client calls it when it quits, and reports any UI instances that are left afterwards.
function LuaEngineBridge.End()
    if LuaEventMgr then
        LuaEventMgr.InstRaiseEvent("Quit")
    end
    luaBridge.load.UIResFacade.DestroyAllObject()
end
