-- The 2D game has no login: the loading screen stays until the map is there.
require("Sample.Grove")

return function()
    Grove.Enter(luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading)
end
