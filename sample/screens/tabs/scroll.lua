-- A list with a scroll bar, a list of 10,000 rows that is made of ten nodes, and pages that snap into place.
local UIScrollView = toolkit "Interaction.UIScrollView"
local UIDragScrollView = toolkit "Interaction.UIDragScrollView"
local UIScrollBar = toolkit "Interaction.UIScrollBar"
local UIWrapContent = toolkit "Interaction.UIWrapContent"
local UICenterOnChild = toolkit "Interaction.UICenterOnChild"
local UICenterOnClick = toolkit "Interaction.UICenterOnClick"

local height, pitch = 372, 52
local firstRow = height / 2 - 4 - pitch / 2

-- A clipping panel with a scroll view, in a well below a heading. `scale` is an older form of `movement`, and takes its
-- place unless it is zero.
local function scrollView(name, spec)
    return group(name, {
        at = {spec.x, 14},
        label("heading", {text = spec.title, at = {0, 216}, fontSize = 24, color = colors.gold}),
        sprite("well", {size = {316, height + 12}, depth = 3, color = colors.well}),
        group("view", {
            bind = {[name] = "UIScrollView"},
            UIPanel{mDepth = 1, mClipping = "eSoftClip", mClipRange = {0, 0, 304, height}, mClipSoftness = {4, 4}},
            UIScrollView{movement = spec.movement, scale = {0, 0, 0}, verticalScrollBar = spec.bar},
            spec.content,
        }),
    })
end

-- Every item has a collider and a UIDragScrollView, which passes drags and the wheel on to the view.
local function row(name, index, text, bind)
    return group(name, {
        at = {0, (1 - index) * pitch}, UIWidget{mWidth = 296, mHeight = pitch}, collider(296, pitch),
        UIDragScrollView{},
        sprite("back", {size = {296, pitch - 6}, depth = 4, color = colors.plain}),
        label("label", {text = text, at = {-130, 0}, pivot = "eLeft", bind = bind}),
    })
end

local places = {"Mirror Lake", "Reed Marsh", "Old Mill", "Copper Mine", "North Gate", "Fox Hollow"}
local quests, rows, pages = {}, {}, {}
for i = 1, 24 do
    quests[i] = row("quest" .. i, i, ("[ffcc73]%02d[-]   Scout the %s"):format(i, places[(i - 1) % #places + 1]))
end
for i = 1, 10 do
    rows[i] = row("row" .. i - 1, i, "", "row" .. i - 1)
end
for i, place in ipairs(places) do
    pages[i] = sprite("page" .. i, {
        at = {(i - 1) * 216, 0}, size = {204, 340}, depth = 4, color = colors.plain, bind = "page" .. i,
        collider(216, 340), UIDragScrollView{}, UICenterOnClick{},
        sprite("seal", {sprite = "circle", at = {0, 40}, size = {110, 110}, depth = 5, color = colors.gold}),
        label("number", {text = tostring(i), at = {0, 40}, fontSize = 52, color = colors.dark}),
        label("place", {text = place, at = {0, -70}, fontSize = 24}),
    })
end

tab("scroll", {
    title = "Scroll",
    scrollView("quests", {x = -364, title = "Drag, fling or wheel", movement = "eVertical", bar = "content/bar",
                          content = group("items", {at = {0, firstRow}, quests})}),
    sprite("bar", {
        at = {-192, 14}, size = {16, height + 12}, depth = 3, color = colors.well, collider(16, height + 12),
        UIScrollBar{mBG = "content/bar", mFG = "content/bar/thumb", mFill = "eTopToBottom", mValue = 0},
        sprite("thumb", {size = {16, height + 12}, depth = 4, color = colors.gold, collider(16, height + 12)}),
    }),
    button("top", {text = "Top", at = {-445, -220}, size = {150, 44}, bind = "top"}),
    button("bottom", {text = "End", at = {-283, -220}, size = {150, 44}, bind = "bottom"}),

    -- The real indexes of a vertical list count down from 0.
    scrollView("ranking", {x = 8, title = "10,000 rows", movement = "eVertical", content = group("items", {
        at = {0, firstRow}, bind = {rows = "UIWrapContent"}, UIWrapContent{itemSize = pitch, minIndex = -9999}, rows,
    })}),
    label("status", {text = "Ten nodes show them all.", at = {8, -220}, color = colors.faint, bind = "status"}),

    scrollView("pages", {x = 364, title = "Pages", movement = "eHorizontal",
                         content = group("items", {UICenterOnChild{nextPageThreshold = 40}, pages})}),
    label("hint", {text = "Swipe, or click a page.", at = {364, -220}, color = colors.faint}),
})
