-- What the client's test scenes load besides their figures: ./run --scene Release

-- An engine without Lua loads the pack of the game's own tables at start-up. This one has no strings and no tables.
resource{id = 2, name = "csv", type = "csvlist", folder = "bytes/", extension = ".bytes", data = string.rep("\0", 8)}

-- The test scenes have no root for the UI, so this template brings its own.
view("winmainui", {
    toolkit "UI.UIRoot" {scalingStyle = "eConstrained", manualWidth = 1280, manualHeight = 720},
    UIPanel{},
    node "Camera" {
        component "NativeEngine.Camera" {orthographic = true, orthographicSize = 1, nearClipPlane = -10,
                                         farClipPlane = 10, cullingMask = 2 ^ 5, clearFlags = 3, depth = 10},
    },
    label("title", {text = "A template of the UI", fontSize = 36, at = {0, 300}}),
})
