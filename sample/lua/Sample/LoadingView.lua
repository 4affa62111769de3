-- The screen that covers the world while that loads.
local View = require("Sample.View")

-- `view` is still nil at first.
LoadingView = {isOpen = false, view = nil}

-- Does nothing if the screen is open, because a lost connection may have repeated the login.
function LoadingView.Open(onShown)
    if not LoadingView.isOpen then
        LoadingView.isOpen = true
        View.Open("loading", luaBridge.load.UIShowFacade.DefaultUI, function(view) LoadingView.view = view end, onShown)
    end
end

function LoadingView.Close()
    if LoadingView.view then
        LoadingView.view:Close()
        LoadingView.isOpen, LoadingView.view = false, nil
    end
end
