-- UITweenerBridge plays every kind of tween. The bridge of one kind, such as TweenPositionBridge, sets its values.
local MyUISliderBridge = luaBridge.UIBridge.MyUISliderBridge
local SceneNodeBridge = luaBridge.UIBridge.SceneNodeBridge
local UILabelBridge = luaBridge.UIBridge.UILabelBridge
local UITweenerBridge = luaBridge.UIBridge.UITweenerBridge

return function(view)
    local id, parts = view.id, view.parts

    local function Restart(tween)
        UITweenerBridge.ResetToBeginning(id, tween)
        UITweenerBridge.PlayForward(id, tween)
    end

    -- Playing continues from where the tween is, so a click during the race turns the balls round.
    local forward = false
    view:OnClick("race", function()
        forward = not forward
        for _, name in ipairs{"linear", "eased", "bounce"} do
            UITweenerBridge.Play(id, parts[name], forward)
        end
        UILabelBridge.textSet(id, parts.status, "On the way.")
    end)
    UITweenerBridge.AddEventHandler(id, parts.linear, view:Callback(function()
        UILabelBridge.textSet(id, parts.status, forward and "At the end." or "At the start.")
    end))

    -- The bar grows when the coin arrives. The next throw makes it arrive at once.
    local coins, capacity, isFlying = 2, 5, false
    MyUISliderBridge.DoF_SetValueEx(id, parts.purse, coins, capacity)
    local function Arrive()
        if isFlying then
            isFlying = false
            SceneNodeBridge.SetActive(id, parts.thrown, false)
            coins = coins % capacity + 1
            MyUISliderBridge.DoF_SetValue(id, parts.purse, coins, capacity)
        end
    end
    view:OnClick("throw", function()
        Arrive()
        isFlying = true
        SceneNodeBridge.SetActive(id, parts.thrown, true)
        Restart(parts.thrown)
    end)
    UITweenerBridge.AddEventHandler(id, parts.thrown, view:Callback(Arrive))

    -- A typewriter starts again whenever its node is activated.
    view:OnClick("again", function()
        SceneNodeBridge.SetActive(id, parts.story, false)
        SceneNodeBridge.SetActive(id, parts.story, true)
        Restart(parts.letters)
    end)
end
