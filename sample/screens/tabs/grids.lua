-- Lists that make their own items from templates: a tree, a grid with a pop-up menu, and a grid of 100,000 entries.
local UIDragScrollView = toolkit "Interaction.UIDragScrollView"
local MyUIScrollView = component "WgtExtend.List.MyUIScrollView"
local MyUIGrid = component "WgtExtend.List.MyUIGrid"
local MyReusableGrid = component "WgtExtend.List.MyReusableGrid"
local MyMenuList = component "WgtExtend.List.MyMenuList"
local MyTree = component "WgtExtend.Tree.MyTree"
local MyTreeTitleItem = component "WgtExtend.Tree.MyTreeTitleItem"
local MyTreeItem = component "WgtExtend.Tree.MyTreeItem"

local width, height, cell = 304, 372, 76

-- The template of a list item. Its origin is its top left corner, and its children are placed around its centre.
local function item(name, size, spec)
    view(name, {
        UIWidget{mWidth = size[1], mHeight = size[2], mPivot = "eTopLeft"}, spec.component or {},
        group("body", {
            at = {size[1] / 2, -size[2] / 2}, bind = {body = "SceneNode"},
            UIWidget{mWidth = size[1], mHeight = size[2], mDepth = 4}, collider(size[1], size[2]), UIDragScrollView{},
            unpack(spec),
        }),
    })
end

local function stroke(name, size, ...)
    return sprite(name, {sprite = "white", size = size, depth = 6, color = colors.gold, ...})
end

item("tree_title", {width, 50}, {
    component = MyTreeTitleItem{bg = "body/closed", openBg = "body/open", text = "body/text",
                                iconopen = "body/icon/plus", iconclose = "body/icon/minus", changeTextColor = true,
                                openColor = colors.gold, closeColor = colors.text},
    sprite("closed", {size = {width - 8, 44}, depth = 4, color = colors.plain}),
    sprite("open", {size = {width - 8, 44}, depth = 4, color = {0.36, 0.33, 0.5, 1}}),
    label("text", {at = {-132, 0}, pivot = "eLeft", fontSize = 22}),
    group("icon", {at = {124, 0}, stroke("plus", {14, 2}, stroke("upright", {2, 14})), stroke("minus", {14, 2})}),
})

item("tree_item", {width, 40}, {
    component = MyTreeItem{selectedImg = "body/selected", text = "body/text"},
    sprite("selected", {sprite = "frame", at = {10, 0}, size = {width - 28, 36}, depth = 4, color = colors.gold}),
    label("text", {at = {-112, 0}, pivot = "eLeft"}),
})

item("grid_slot", {cell, cell}, {
    sprite("back", {size = {cell - 6, cell - 6}, depth = 4, color = colors.plain}),
    label("gem", {at = {0, 10}, fontSize = 32, bind = "gem"}),
    label("number", {at = {0, -20}, fontSize = 16, bind = "number"}),
})

item("menu_entry", {150, 42}, {
    sprite("back", {at = {-2, 2}, size = {146, 38}, depth = 4, color = colors.plain}),
    label("text", {at = {-2, 2}, bind = "text"}),
})

-- A scroll view in a well below a heading. The list starts at the top left corner of the clip region.
local function column(name, x, title, list)
    return group(name, {
        at = {x, 14},
        label("heading", {text = title, at = {0, 216}, fontSize = 24, color = colors.gold}),
        sprite("well", {size = {width + 12, height + 12}, depth = 3, color = colors.well}),
        group("view", {
            UIPanel{mDepth = 1, mClipping = "eSoftClip", mClipRange = {0, 0, width, height}, mClipSoftness = {0, 0}},
            MyUIScrollView{movement = "eVertical", scale = {0, 0, 0}, disableDragIfFits = true},
            group("list", {at = {-width / 2, height / 2}, bind = {[name] = list.type}, list}),
        }),
    })
end

tab("grids", {
    title = "Lists",
    column("tree", -364, "Tree", MyTree{itemTitleHeight = 50, itemHeight = 40, uiScrollView = here("..")}),
    label("chosen", {text = "Choose a place.", at = {-364, -220}, color = colors.faint, bind = "chosen"}),

    column("bag", 0, "Grid", MyUIGrid{maxPerLine = 4, cellWidth = cell, cellHeight = cell, isMoveTween = true}),
    button("amount", {text = "Amount", at = {0, -220}, size = {150, 44}, bind = "amount"}),
    group("menu", {
        at = {-73, -62}, active = false, bind = {menu = "MyMenuList"}, UIPanel{mDepth = 5},
        MyMenuList{myUIGrid = here("entries"), targetMenu = here(), BG = here("back"), triggerObj = {here("../amount")},
                   isAutoCreatePos = false},
        sprite("back", {depth = 3, color = colors.gold}),
        group("entries", {bind = {entries = "MyUIGrid"}, MyUIGrid{maxPerLine = 1, cellHeight = 42}}),
    }),

    column("vault", 364, "100,000 items", MyReusableGrid{maxPerLine = 4, cellWidth = cell, cellHeight = cell}),
    button("last", {text = "Last", at = {364, -220}, size = {150, 44}, bind = "last"}),
})
