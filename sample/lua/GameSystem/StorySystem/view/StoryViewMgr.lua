-- Raises the event "StoryPanelClosed" with the find id of a cut scene's panel, just before the client destroys it.
StoryViewMgr = {}

function StoryViewMgr.DestoryUI(findId)
    LuaEventMgr.InstRaiseEvent("StoryPanelClosed", findId)
end
