-- Scroll views need no script to scroll. This one moves a list, listens to drags and fills the rows of a wrapping list.
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UIScrollViewBridge = luaBridge.UIBridge.UIScrollViewBridge
local UIWrapContentBridge = luaBridge.UIBridge.UIWrapContentBridge

return function(view)
    local id, parts = view.id, view.parts

    -- A drag amount goes from 0 at the top to 1 at the bottom.
    view:OnClick("top", function() UIScrollViewBridge.SetDragAmount(id, parts.quests, 0, 0, true) end)
    view:OnClick("bottom", function() UIScrollViewBridge.SetDragAmount(id, parts.quests, 0, 1, true) end)

    local function showStatus(text)
        return view:Callback(function() UILabelBridge.textSet(id, parts.status, text) end)
    end
    UIScrollViewBridge.RegistonDragStarted(id, parts.ranking, showStatus("Dragging"))
    UIScrollViewBridge.RegistonDragFinished(id, parts.ranking, showStatus("Released"))

    -- The list reports each node that it has moved to another row. Sorting lays out all nodes, and so fills them all.
    UIWrapContentBridge.RegOnInitializeItem(id, parts.rows, view:Callback(function(node, realIndex)
        local rank = 1 - realIndex
        UILabelBridge.textSet(id, parts["row" .. node], ("[ffcc73]%d[-]   %d points"):format(rank, 70007 - 7 * rank))
    end))
    UIWrapContentBridge.SortAlphabetically(id, parts.rows)

    view:OnClose(function() UIWrapContentBridge.UnRegOnInitializeItem(id, parts.rows) end)
end
