-- The client calls UpdateAnchors when the size of the screen or its safe area has changed.
MainViewMgr = {}

function MainViewMgr.UpdateAnchors() end
