-- The screen with a tab for each family of widgets. Each tab is a template of its own, with a script in Tabs/.
local View = require("Sample.View")
local tabNames = require("Sample.TabNames")
local TransformBridge = luaBridge.UIBridge.TransformBridge
local UIShowFacade = luaBridge.load.UIShowFacade

-- `tab` is the view of the tab `tabName`, or nil while that is loading.
GalleryView = {view = nil, tab = nil, tabName = nil}

function GalleryView.Show(name)
    local view = GalleryView.view
    local position = TransformBridge.GetLocalPosition(view.id, view.parts[name])
    TransformBridge.SetLocalPosition(view.id, view.parts.marker, position.x, position.y, 0)

    if GalleryView.tab then
        GalleryView.tab:Close()
    end
    GalleryView.tab, GalleryView.tabName = nil, name
    View.Open("tab_" .. name, UIShowFacade.DefaultUI, function(tab)
        -- The player may have chosen another tab while this one was loading.
        if GalleryView.tab or GalleryView.tabName ~= name then
            tab:Close()
        else
            GalleryView.tab = tab
            require("Sample.Tabs." .. name)(tab)
        end
    end)
end

-- Opens the screen on a tab. The button "Back" calls `onBack`.
function GalleryView.Open(firstTab, onBack, onShown)
    View.Open("gallery", UIShowFacade.DefaultUI, function(view)
        GalleryView.view = view
        view:OnClick("back", onBack)
        for _, name in ipairs(tabNames) do
            view:OnClick(name, function() GalleryView.Show(name) end)
        end
        GalleryView.Show(firstTab)
    end, onShown)
end

function GalleryView.Close()
    if GalleryView.tab then
        GalleryView.tab:Close()
    end
    if GalleryView.view then
        GalleryView.view:Close()
    end
    GalleryView.view, GalleryView.tab, GalleryView.tabName = nil, nil, nil
end
