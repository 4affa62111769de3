-- The slider with which the player sets the volume. LuaSoundBridgeMgr.BindSlider connects it.
local UISlider = toolkit "Interaction.UISlider"

function volumeSlider(at)
    return group("volume", {
        at = at, bind = {volume = "UISlider"},
        UIWidget{mWidth = 180, mHeight = 40, mDepth = 3}, collider(180, 40),
        UISlider{mFG = here "fill", thumb = here "thumb"},
        label("caption", {text = "Volume", at = {-92, 0}, pivot = "eRight", fontSize = 18, color = colors.faint}),
        sprite("track", {size = {150, 10}, depth = 4, color = colors.plain}),
        sprite("fill", {size = {150, 10}, depth = 5, color = colors.gold}),
        sprite("thumb", {sprite = "circle", size = {22, 22}, depth = 6, color = colors.text}),
    })
end
