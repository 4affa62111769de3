-- The engine translates templates into the one language that it was started with. A script that changes the language
-- while a view is open keeps its own texts, and sets them again.
local SceneNodeBridge = luaBridge.UIBridge.SceneNodeBridge
local SettingBridge = luaBridge.utils.SettingBridge
local UILabelBridge = luaBridge.UIBridge.UILabelBridge

-- Each language maps the names of labels to their texts.
local languages = {
    {
        languageName = "English", effects = "Effects", typewriter = "Typewriter",
        story = "Night falls on the lake. A [ffcc73]lantern[-] drifts towards the shore, and nobody knows who lit it.",
    },
    {
        languageName = "中文", effects = "文字效果", typewriter = "打字机",
        story = "夜幕降临湖面。一盏[ffcc73]灯笼[-]向岸边漂来，没有人知道是谁点亮了它。",
    },
}

return function(view)
    local current = math.min(tonumber(SettingBridge.ReadValue("LabelLanguage")) or 1, #languages)

    local function ShowLanguage()
        -- A typewriter takes its label's text when it is activated.
        SceneNodeBridge.SetActive(view.id, view.parts.storyNode, false)
        for part, text in pairs(languages[current]) do
            UILabelBridge.textSet(view.id, view.parts[part], text)
        end
        SceneNodeBridge.SetActive(view.id, view.parts.storyNode, true)
    end

    view:OnClick("language", function()
        current = current % #languages + 1
        SettingBridge.SetValue("LabelLanguage", tostring(current))
        ShowLanguage()
    end)
    ShowLanguage()
end
