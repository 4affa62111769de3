-- The screen that covers the world while that loads.
local View = require("Sample.View")

LoadingView = {view = nil}

function LoadingView.Open(onShown)
    View.Open("loading", luaBridge.load.UIShowFacade.DefaultUI, function(view) LoadingView.view = view end, onShown)
end

function LoadingView.Close()
    if LoadingView.view then
        LoadingView.view:Close()
        LoadingView.view = nil
    end
end
