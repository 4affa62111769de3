/*
 * Pairs Lua that builds and drives scrolling controls with a C++ model that predicts where their
 * entries appear. An action or a touch changes the model's count or offset; DrawPanel then lays
 * the entries out from the offset, clipped to the view. When the position can't be predicted,
 * `hasMoved` is set, and Learn later measures the offset from a visible entry and checks that the
 * list may rest there. The derived classes replace the layout, the resting rule or the effect of
 * actions. Both sides must agree on part numbers: 0 is the background, entries count from 1, and
 * the bar lies above them.
 */
#pragma once

#include "fuzz/players/menus/Controls.h"

// The controls that scroll.

namespace menus {

/// A list that scrolls, with items for the visible entries only. Each entry has a colour of its own.
class List : public Control {
public:
    // These locals are shared with the derived classes' words, so this piece must come first. The
    // view is centred on the control, while the content node lies at its top left corner: for size
    // {200, 300} that is {-100, 150}. The bar's centre is 8 beyond the right edge, so it covers x
    // from 102 to 114, just as Draw has it. Items are views of their own, named after the
    // control's number, because the script gives the grid that name to load. `arrangementOf` turns
    // the lines around, so that `columns` counts the entries across the direction of scrolling.
    static constexpr const char* kWords = R"lua(
        -- A scroll view with the node "list", which starts at its top left corner.
        local function scrollView(spec, content, bind)
            local width, height = unpack(spec.size)
            return {
                collider(width, height),
                group("view", {
                    bind = bind,
                    UIPanel{mDepth = spec.depth, mClipping = "eSoftClip", mClipRange = {0, 0, width, height},
                            mClipSoftness = {0, 0}},
                    MyUIScrollView{movement = spec.isHorizontal and "eHorizontal" or "eVertical", scale = {0, 0, 0},
                                   disableDragIfFits = spec.staysIfItFits,
                                   [spec.isHorizontal and "horizontalScrollBar" or "verticalScrollBar"] =
                                       spec.hasBar and here("../bar") or nil},
                    group("list", content),
                }),
                spec.hasBar and square("bar", {
                    number = spec.number, at = {width / 2 + 8, 0}, size = {12, height}, depth = spec.depth + 1,
                }, 3000, {
                    collider(12, height), UIScrollBar{mBG = here "", mFG = here "thumb", mFill = "eTopToBottom", mValue = 0},
                    square("thumb", {number = spec.number, size = {12, height}, depth = spec.depth + 2}, 3001),
                }) or {},
            }
        end
        -- The origin of an item is its top left corner, or its centre.
        local function makeItem(spec, isCentered)
            local cell = spec.cell
            view("item" .. spec.number, {
                UIWidget{mWidth = cell[1], mHeight = cell[2], mPivot = isCentered and "eCenter" or "eTopLeft"},
                square("body", {number = spec.number, size = cell, depth = 4, bind = "body",
                                at = isCentered and {0, 0} or {cell[1] / 2, -cell[2] / 2}},
                       0, {collider(unpack(cell)), UIDragScrollView{}}),
            })
        end
        local function makeList(name, spec, component)
            makeItem(spec)
            return square(name, spec, 0, scrollView(spec, {
                at = {-spec.size[1] / 2, spec.size[2] / 2}, bind = {[name] = component.type}, component,
            }))
        end
        local function arrangementOf(spec)
            return spec.isHorizontal and "eVertical" or "eHorizontal"
        end
        function makers.list(name, spec)
            return makeList(name, spec, MyReusableGrid{arrangement = arrangementOf(spec), maxPerLine = spec.columns,
                                                       cellWidth = spec.cell[1], cellHeight = spec.cell[2]})
        end)lua";
    // `spare` must take and return items in the grid's order: onShow takes from the front, onHide
    // adds at the back, and Return gives back the shown ones by rising index before the data
    // changes. Indexes that aren't shown are nil there and add nothing. An item gets one click
    // callback when made; it looks up the entry in `indexes`, so reuse needs no new one. With a
    // length of 8, `more(5)` stays at 8 and `less(5)` gives 5; the returned number is the one the
    // model needs. `fill` must run first, since the others compare with `length`.
    static constexpr const char* kScript = R"lua(
        function listen.list(control, id, part, Tell, Callback)
            -- The grid's spare items form a queue, of which this is a copy.
            local spare, shown, indexes = {}, {}, {}
            local body = require("Sample.Parts.item" .. control.number).body
            local isFilled = false
            local onMade = Callback(function(items)
                for i = 0, items.Count - 1 do
                    local item = items[i]
                    table.insert(spare, item)
                    UI.UIEventListenerBridge.RegistonClick(item, body, Callback(function()
                        Tell("entry " .. indexes[item])
                    end))
                end
            end)
            local onShow = Callback(function(_, index)
                local item = table.remove(spare, 1)
                shown[index], indexes[item] = item, index
                UI.UIWidgetBridge.SetColor(item, body, unpack(colorOf(control.number, index + 1)))
            end)
            local onHide = Callback(function(_, index)
                table.insert(spare, shown[index])
                shown[index] = nil
            end)
            local function Return()
                local last = -1
                for index in pairs(shown) do
                    last = math.max(last, index)
                end
                for index = 0, last do
                    table.insert(spare, shown[index])
                end
                shown = {}
            end
            local bridge = UI.MyReusableGridBridge
            local length
            -- Each returns what it did in the end.
            control.act = {
                fill = function(count)
                    Return()
                    length = count
                    bridge.SetData(id, part, length, onMade, onShow, onHide)
                    if length == 0 and control.hasBar then
                        bridge.DeleteSomeData(id, part, 0)  -- The first call leaves the bar as it is.
                    end
                    return length
                end,
                more = function(count)
                    Return()
                    length = math.max(length, count)
                    bridge.AddSomeData(id, part, length)
                    return length
                end,
                less = function(count)
                    Return()
                    length = math.min(length, count)
                    bridge.DeleteSomeData(id, part, length)
                    return length
                end,
                scroll = function(index)
                    index = math.min(index, length)
                    bridge.ScrollTo(id, part, index)
                    return index
                end,
            }
            bridge.SetItemLoadPath(id, part, "item" .. control.number)
            control.act.fill(control.count)
        end)lua";

    // The name selects both the function in `makers` and the one in `listen`, so it must equal the
    // key used in the Lua pieces.
    std::string Kind() const override { return "list"; }
    // Writes Lua table fields, which the makers read as `spec` and the script as `control`. It
    // ends with a comma so that derived classes can append their own fields. The count written is
    // `startCount` and not the current `count`, because the script fills the list with it whenever
    // the window starts.
    std::string Settings() const override {
        return "count = " + std::to_string(startCount) + ", columns = " + std::to_string(columns) + ", cell = {" +
               std::to_string(cell.x) + ", " + std::to_string(cell.y) +
               "}, staysIfItFits = " + (staysIfItFits ? "true" : "false") +
               ", hasBar = " + (hasBar ? "true" : "false") + ", isHorizontal = " + (isHorizontal ? "true" : "false") +
               ",";
    }
    // Mirrors the end of `listen.list`, which fills the list with `control.count` on each start of
    // the window.
    void Start(Told& told) override {
        Control::Start(told);
        // Do is virtual: a plain list is now known to be at offset 0, while a Grid marks its
        // position as still to be measured.
        Do("fill", startCount);
    }
    // Adds the bar, whose thumb shows which share of the content is in view. With a content height
    // of 400, a view of 200 and an offset of 100, the thumb runs from 50 to 150 below the top of
    // the bar.
    void Draw(Picture& picture, Vec2 center) const override {
        Control::Draw(picture, center);
        // Content that fits has no bar. A positive LastOffset also means that Height is above
        // zero, so the divisions below have a valid divisor.
        if (hasBar && LastOffset() > 0) {
            // The left edge is 2 beyond the list, which with a width of 12 puts the centre at the
            // 8 used by `scrollView`.
            const Rect bar{center.x + at.x + size.x / 2 + 2, center.y + at.y - size.y / 2, 12, size.y};
            // The offset can lie outside the content's range, so both ends of the thumb are kept
            // within the bar.
            const float start = std::clamp(offset / Height(), 0.0f, 1.0f) * size.y;
            const float end = std::clamp((offset + ViewLength()) / Height(), 0.0f, 1.0f) * size.y;
            picture.Add(number, kBar, bar, true);
            picture.Add(number, kThumb, {bar.x, bar.Top() - end, bar.width, end - start});
        }
    }
    // Places all entries of the shown list, although the client may have items for the visible
    // ones only. With two columns, cells of 100 by 40 and an offset of 10, part 4 has slot 1 and
    // top 40, so it begins 100 from the left and 30 below the window's top.
    void DrawPanel(Picture& picture, Vec2 center) const override {
        const Rect window = Around(center + at, size);
        for (int part = firstPart; part < firstPart + count; ++part) {
            const float start = TopOf(part) - offset, length = HeightOf(part);
            // The slot counts from `firstPart`, so a list whose parts begin at 101 also starts in
            // slot 0.
            const auto slot = static_cast<float>((part - firstPart) % columns);
            // A Rect starts at its lower edge, so the length is subtracted as well as the start.
            // In a horizontal list the slots go down from the top and the start goes to the right.
            const Rect area = isHorizontal
                                  ? Rect{window.x + start, window.Top() - (slot + 1) * cell.y, length, cell.y}
                                  : Rect{window.x + slot * cell.x, window.Top() - start - length, cell.x, length};
            // The panel clips its content, so a partly scrolled entry is expected only where it
            // overlaps the window.
            picture.Add(number, part, Intersection(window, area), true);
        }
    }
    // Part numbers are one above the entry numbers that the script tells: a tap on part 5 gives
    // "entry 4". The background, part 0, tells nothing.
    void Tap(int part, Vec2, Told& told) override {
        // The bar must be tested first, as its parts are above 0 too. A touch there can scroll the
        // list by an amount that isn't predicted.
        if (part >= kBar) {
            hasMoved = true;
        } else if (part > 0) {
            told.Add(number, "entry " + std::to_string(part - 1));
        }
    }
    // Where the list ends up after a drag isn't calculated. The `|=` keeps an earlier doubt when
    // the drag begins on the background.
    void Drag(int part, Vec2, Vec2, Control*, Told&) override { hasMoved |= part > 0; }
    void Forget() override { hasMoved = true; }
    // The answer holds for the whole list, whatever the point, since one wrong offset displaces
    // all its entries.
    bool IsSure(Vec2) const override { return !hasMoved; }
    // `value` is the result of the action and not the number asked for: the entry scrolled to, or
    // the new length. This is why `more` and `less` need no cases of their own.
    void Do(const std::string& action, int value) override {
        if (action == "scroll") {
            // The integer division finds the row: entry 7 with two columns is in row 3, which at a
            // pitch of 40 gives 120. A list can't scroll past its last offset, so entries near the
            // end stop lower in the view.
            offset = std::min(static_cast<float>(value / columns) * Pitch(), LastOffset());
        } else {
            // The count must change first, because Height and LastOffset below depend on it.
            count = value;
            // If the shorter list ends above the view, it goes back to its start; otherwise it
            // moves just enough to fill the view. At a pitch of 40, a view of 200 and an offset of
            // 600, reducing to 16 entries gives 440, but reducing to 5 gives 0.
            const bool showsEntries = offset < Height();
            offset = action == "fill" || !showsEntries ? 0 : std::min(offset, LastOffset());
        }
        // A negative offset comes from entries that fit and were dragged down. It can outlast
        // `more` or `less`, so it is left to be measured again.
        hasMoved = offset < 0;
    }
    // Finds the offset by comparing where an entry is seen with where it lies in the content. If
    // part 3 has top 80 and is seen 30 below the window's top, the offset is 50. Returns an empty
    // string, or a message if the list rests where it can't.
    std::string Learn(const std::vector<Square>& seen, const Picture& picture, Vec2 center) override {
        // The number of pixels in one unit of the menu.
        const float unit = picture.ToScreen({0, 0, 1, 1}).height;
        const auto first = std::ranges::find_if(seen, [&](const Square& square) {
            // Only the length along the scroll direction counts. An entry cut off by the window's
            // edge would show that edge in place of its own, so the entry must have its full
            // length, with one pixel allowed for rounding.
            const float length = isHorizontal ? square.area.width : square.area.height;
            // The background and the bar have the same control number but don't move with the
            // content, so they can't serve for measuring.
            return square.number == number && square.part > 0 && square.part < kBar &&
                   length > HeightOf(square.part) * unit - 1;
        });
        // A known offset is kept as it is, so that what is seen is compared with the prediction
        // and doesn't replace it.
        if (!hasMoved) {
            return "";
        }
        if (first == seen.end()) {  // Unless the list is hidden, an empty view is wrong.
            // `hasMoved` stays set here: the limited offset is only a guess, and a later call
            // measures again once an entry is in full view.
            offset = std::clamp(offset, 0.0f, LastOffset());
            return "";
        }
        // Cleared before the check, so a wrong resting place is reported once and not again until
        // the list moves.
        hasMoved = false;
        const Rect window = picture.ToScreen(Around(center + at, size));
        // TopOf is in units and the seen distance in pixels, hence the division. The distance runs
        // from the left edge for a horizontal list and down from the top for a vertical one.
        offset =
            TopOf(first->part) - (isHorizontal ? first->area.x - window.x : window.Top() - first->area.Top()) / unit;
        // At half a pixel per unit this allows 3 units.
        const float tolerance = 1 + 1 / unit;  // a unit and a pixel
        return IsAtRest(tolerance) ? ""
                                   : "The list " + std::to_string(number) + " rests at " + std::to_string(offset) +
                                         " and ends at " + std::to_string(LastOffset());
    }
    /// Whether it may come to rest at `offset`.
    virtual bool IsAtRest(float tolerance) const {
        // A finger can put entries that fit anywhere in the window.
        const float lowest = staysIfItFits ? 0 : std::min(Height() - ViewLength(), 0.0f);
        // With a content height of 120 in a view of 200, `lowest` is -80, where the last entry
        // touches the end of the view. A list that stays if it fits must be at 0, give or take the
        // tolerance.
        return offset > lowest - tolerance && offset < LastOffset() + tolerance;
    }
    // A horizontal list is measured from left to right in place of from top to bottom.
    /// How far the entry is below the first one.
    virtual float TopOf(int part) const { return static_cast<float>((part - firstPart) / columns) * Pitch(); }
    // For a horizontal list this is a width. Learn and DrawPanel both use it, so a class with
    // uneven entries has to override it together with TopOf and Height.
    virtual float HeightOf(int /*part*/) const { return Pitch(); }
    // Rounds up to whole rows: 5 entries in two columns take 3 rows, and an empty list has height
    // 0.
    virtual float Height() const { return static_cast<float>((count + columns - 1) / columns) * Pitch(); }
    float Pitch() const { return isHorizontal ? cell.x : cell.y; }
    float ViewLength() const { return isHorizontal ? size.x : size.y; }
    // The largest offset that scrolling can reach, which is 0 if the content fits.
    float LastOffset() const { return std::max(Height() - ViewLength(), 0.0f); }

    /// Whether the script can change its length.
    virtual bool IsFixed() const { return false; }
    /// The names of what the script can do with it. Each takes a number of entries.
    virtual std::vector<const char*> Actions() const { return {"fill", "more", "less", "scroll"}; }

    // `columns` is a divisor in the layout, so it must be at least 1.
    int startCount = 0, columns = 1;
    Vec2 cell;
    // These equal the part numbers written in `scrollView`. Entries must stay below them, or Tap
    // and Learn would take an entry for the bar.
    static constexpr int kBar = 3000, kThumb = kBar + 1;
    bool staysIfItFits = false, hasBar = false, isHorizontal = false;
    // `firstPart` is the part number of the first entry shown. It is 1 except in Pages, where the
    // second list starts at 101.
    int count = 0, firstPart = 1;
    // How far the content's start lies above the window's start, or to the left of it. It is
    // negative if the content begins inside the window.
    float offset = 0;
    // Set while `offset` is no more than a guess.
    bool hasMoved = false;
};

/// A list with an item for each entry.
class Grid : public List {
public:
    // `makeList` and `arrangementOf` come from the words of List, so those must precede this
    // piece. `itemGrid` is separate because the snapping and paged kinds use the same grid with
    // other surroundings.
    static constexpr const char* kWords = R"lua(
        local function itemGrid(spec)
            return MyUIGrid{arrangement = arrangementOf(spec), maxPerLine = spec.columns, cellWidth = spec.cell[1],
                            cellHeight = spec.cell[2], isMoveTween = spec.slidesIn, animateSmoothly = spec.isSmooth}
        end
        function makers.grid(name, spec)
            return makeList(name, spec, itemGrid(spec))
        end)lua";
    // An item may be filled again with another entry, so its click callback is registered only the
    // first time and reads the current number from `indexes`. `first` keeps two lists in one
    // control apart: with 100, the first item tells "entry 100" and has the colour of part 101.
    // The load path must be set before the first SetData. For a grid, `more` and `less` equal
    // `fill`, as the count is absolute, and `scroll` does nothing but return 0.
    static constexpr const char* kScript = R"lua(
        -- Returns a function that makes an item show an entry.
        local function painterOf(control, Tell, Callback)
            local indexes = {}
            local body = require("Sample.Parts.item" .. control.number).body
            return function(item, index)
                if not indexes[item] then
                    UI.UIEventListenerBridge.RegistonClick(item, body, Callback(function()
                        Tell("entry " .. indexes[item])
                    end))
                end
                indexes[item] = index
                UI.UIWidgetBridge.SetColor(item, body, unpack(colorOf(control.number, index + 1)))
            end
        end
        -- Returns a function that fills the grid. Its entries have the numbers from `first` on.
        local function fillerOf(control, id, part, first, Tell, Callback, onFilled)
            local Paint = painterOf(control, Tell, Callback)
            local filled = Callback(function(items, last)
                for i = 0, last do
                    Paint(items[i], first + i)
                end
                if onFilled then
                    onFilled()
                end
            end)
            UI.MyUIGridBridge.SetItemLoadPath(id, part, "item" .. control.number)
            return function(count)
                UI.MyUIGridBridge.SetData(id, part, filled, count)
                return count
            end
        end
        function listen.grid(control, id, part, Tell, Callback)
            local Fill = fillerOf(control, id, part, 0, Tell, Callback)
            control.act = {fill = Fill, more = Fill, less = Fill, scroll = function() return 0 end}
            Fill(control.count)
        end)lua";

    std::string Kind() const override { return "grid"; }
    // Takes `slidesIn` from SlidesIn, so that the client's animation and the model's answer can't
    // differ.
    std::string Settings() const override {
        return List::Settings() + "isSmooth = " + (isSmooth ? "true" : "false") +
               ", slidesIn = " + (SlidesIn() ? "true" : "false") + ",";
    }
    // Leaves the offset to Learn in place of predicting it as List does. A scroll must not touch
    // the count: the script returns 0 for it, which would empty the model's list.
    void Do(const std::string& action, int value) override {
        if (action != "scroll") {
            count = value;
        }
        hasMoved = true;
    }

    /// Whether its entries slide to their places one after the other, those out of view as well.
    bool SlidesIn() const { return staysIfItFits; }

    bool isSmooth = false;
};

/// A list with entries of different heights. A row is as high as its highest entry.
class Table : public Grid {
public:
    // Gives no cell size to the table, since the script sizes the items and the table arranges
    // them by that.
    static constexpr const char* kWords = R"lua(
        function makers.table(name, spec)
            return makeList(name, spec, MyUITable{columns = spec.columns, isMoveTween = spec.slidesIn})
        end)lua";
    // Heights repeat every three entries: with a cell height of 40 and a growth of 20 they are 40,
    // 60, 80, then 40 again. SetRect starts at `-height`, so an item grows downwards from its top.
    // The collider is resized with it, so that touches match what is seen, and Reposition comes
    // last because it needs the new heights. `grow(7)` sets 7 % 4 * 10 = 30 and returns it, so the
    // model gets the growth itself and not the number asked for.
    static constexpr const char* kScript = R"lua(
        function listen.table(control, id, part, Tell, Callback)
            local Paint = painterOf(control, Tell, Callback)
            local body = require("Sample.Parts.item" .. control.number).body
            local items, growth = {}, 20
            local function Resize()
                for i, item in ipairs(items) do
                    local width, height = control.cell[1], control.cell[2] + (i - 1) % 3 * growth
                    UI.UIWidgetBridge.SetRect(item, body, 0, -height, width, height)
                    UI.UIWidgetBridge.ResizeCollider(item, body)
                end
                UI.MyUITableBridge.Reposition(id, part)
                return growth
            end
            local filled = Callback(function(...)
                items = {...}
                for i, item in ipairs(items) do
                    Paint(item, i - 1)
                end
                Resize()
            end)
            local function Fill(count)
                UI.MyUITableBridge.SetData(id, part, filled, count)
                return count
            end
            UI.MyUITableBridge.SetItemLoadPath(id, part, "item" .. control.number)
            control.act = {fill = Fill, grow = function(count)
                growth = count % 4 * 10
                return Resize()
            end}
            Fill(control.count)
        end)lua";

    std::string Kind() const override { return "table"; }
    // Has to match the keys of `control.act` in `listen.table`, because the script calls the named
    // function without checking that it exists.
    std::vector<const char*> Actions() const override { return {"fill", "grow"}; }
    // The script's `growth` is a local that begins at 20 each time the window starts, so one from
    // an earlier opening mustn't stay in the model.
    void Start(Told& told) override {
        growth = 20;
        Grid::Start(told);
    }
    void Do(const std::string& action, int value) override {
        (action == "grow" ? growth : count) = value;
        hasMoved = true;
    }
    // Adds up the highest entry of each row before the one that holds `part`. With two columns, a
    // cell height of 40 and a growth of 20, the rows before part 5 are 60 and 80 high, so its top
    // is 140.
    float TopOf(int part) const override {
        float top = 0;
        // The condition holds only for rows that end before `part`, so its own row isn't added.
        for (int first = 1; first + columns <= part; first += columns) {
            float height = 0;
            // The last row may be incomplete, and entries that don't exist mustn't raise it.
            for (int other = first; other < first + columns && other <= count; ++other) {
                height = std::max(height, HeightOf(other));
            }
            top += height;
        }
        return top;
    }
    // Parts count from 1 as the script's `i` does, so both get the same height from the same
    // remainder.
    float HeightOf(int part) const override { return cell.y + static_cast<float>((part - 1) % 3 * growth); }
    // A part that is `columns` past the last one lies in the row after it, so its top is the end
    // of the content. For an empty list no row is added, and the result is 0.
    float Height() const override { return TopOf(count + columns); }

    /// Of three entries, the second is higher by this, and the third by twice as much.
    int growth = 20;
};

/// Pages that come to rest with one of them at the centre of the view.
class Snap : public Grid {
public:
    // The items have their origin in the centre, and the grid's node stays at the centre of the
    // view, so the top left placement of `makeList` isn't used. The grid is bound under the
    // control's name, which is what `listen.grid` expects to receive.
    static constexpr const char* kWords = R"lua(
        function makers.snap(name, spec)
            makeItem(spec, true)
            return square(name, spec, 0, scrollView(spec, {
                bind = {[name] = "MyUIGrid"}, itemGrid(spec), UICenterOnChild{nextPageThreshold = spec.threshold},
            }))
        end)lua";
    // Copies the function as it is at this point, so it must come after the script of Grid; before
    // it, the value would be nil and the control would not be started.
    static constexpr const char* kScript = R"lua(
        listen.snap = listen.grid)lua";

    std::string Kind() const override { return "snap"; }
    std::string Settings() const override {
        return Grid::Settings() + "threshold = " + std::to_string(threshold) + ",";
    }
    // Here the centre of the view counts and not the ends of the content, so a negative offset can
    // be right. With a page of 100 in a view of 150, page 0 rests at -25 and page 1 at 75.
    bool IsAtRest(float tolerance) const override {
        const float page = (offset + ViewLength() / 2) / Pitch() - 0.5f;
        // The distance to the nearest whole page is turned back into units before it is compared.
        // The limits of half a page exclude places before the first page and after the last, and
        // with no pages nothing passes.
        return std::abs(page - std::round(page)) * Pitch() < tolerance && page > -0.5f &&
               page < static_cast<float>(count) - 0.5f;
    }

    int threshold = 0;
};

/// Two lists in one scroll view, of which one is shown, as below tabs.
class Pages : public Grid {
public:
    // Only the first page starts active, in step with `shown = 1` in the script. Both pages, the
    // scroll view and its node are bound by separate names, because the script switches the pages
    // but moves the view that they share.
    static constexpr const char* kWords = R"lua(
        function makers.pages(name, spec)
            makeItem(spec)
            local pages = {at = {-spec.size[1] / 2, spec.size[2] / 2}}
            for i = 1, 2 do
                pages[i] = group("page" .. i, {bind = {[name .. "page" .. i] = "MyUIGrid"}, active = i == 1, itemGrid(spec)})
            end
            return square(name, spec, 0, scrollView(spec, pages, {
                [name] = "MyUIScrollView", [name .. "view"] = "SceneNode",
            }))
        end)lua";
    // `3 - shown` is the other page. `Restore` is work that waits until the shown page has been
    // emptied: it moves the view back to the saved position and fills the page. Fill drops it when
    // the shown page gets new content, which also makes it run just once, but keeps it when the
    // hidden page is prepared. Turn completes it first, as it refers to the page shown until then.
    // `back` returns 0 and no count, and `scroll(15)` asks for half of the way, with 30 or more
    // for the end.
    static constexpr const char* kScript = R"lua(
        function listen.pages(control, id, part, Tell, Callback, parts)
            local name, shown, Restore = "c" .. control.number, 1, nil
            local fill, counts = {}, {0, 0}
            for i = 1, 2 do
                local function onFilled()
                    if i == shown and Restore then
                        Restore()
                    end
                end
                fill[i] = fillerOf(control, id, parts[name .. "page" .. i], (i - 1) * 100, Tell, Callback, onFilled)
            end
            local function Fill(page, count)
                Restore = page ~= shown and Restore or nil
                counts[page] = count
                return fill[page](count)
            end
            local function Turn()
                if Restore then
                    Restore()
                end
                shown = 3 - shown
                for i = 1, 2 do
                    UI.SceneNodeBridge.SetActive(id, parts[name .. "page" .. i], i == shown)
                end
            end
            control.act = {
                fill = function(count) return Fill(shown, count) end,
                prepare = function(count) return Fill(3 - shown, count) end,
                turn = function(count)
                    Turn()
                    return Fill(shown, count)
                end,
                -- Returns to a list that may have been filled before, and shows it from its start.
                back = function()
                    Turn()
                    if UI.SceneNodeBridge.activeInHierarchy(id, parts[name .. "view"]) then
                        UI.UIScrollViewBridge.ResetPosition(id, part)
                    else  -- A closed view ignores that, but looks at new content when it opens.
                        Fill(shown, counts[shown])
                    end
                    return 0
                end,
                scroll = function(count)
                    local bridge = UI.UIScrollViewBridge
                    if bridge[control.isHorizontal and "shouldMoveHorizontally" or "shouldMoveVertically"](id, part) then
                        local amount = math.min(count / 30, 1)
                        bridge.SetDragAmount(id, part, amount, amount, true)
                    end
                    return 0
                end,
                -- Empties the list first, and returns to its old position before it is filled.
                restore = function(count)
                    local function Position()
                        local position = UI.TransformBridge.GetLocalPosition(id, parts[name .. "view"])
                        return position.x, position.y
                    end
                    local oldX, oldY = Position()
                    Fill(shown, 0)
                    function Restore()
                        local x, y = Position()
                        UI.UIScrollViewBridge.MoveRelative(id, part, oldX - x, oldY - y, 0)
                        Fill(shown, count)
                    end
                    return count
                end,
            }
            Fill(1, control.count)
        end)lua";

    std::string Kind() const override { return "pages"; }
    // These are the keys of `control.act` in `listen.pages`. There is no `more` or `less`, so the
    // names inherited from List wouldn't do.
    std::vector<const char*> Actions() const override {
        return {"fill", "prepare", "turn", "back", "scroll", "restore"};
    }
    // The script begins with page 1 shown and page 2 empty, so the model returns to that before
    // the first page is filled.
    void Start(Told& told) override {
        firstPart = 1;
        hiddenCount = 0;
        Grid::Start(told);
    }
    // Keeps the counts of both pages while only one is drawn. With 5 shown, `prepare` with 8 and
    // then `back` give 8 shown and 5 hidden; `turn` with 3 then shows 3 and hides 8.
    void Do(const std::string& action, int value) override {
        if (action == "turn" || action == "back") {
            // Switches between 1 and 101, the first parts of the two pages. The counts must be
            // swapped before a new value is stored, or `turn` would overwrite the count of the
            // page it leaves.
            firstPart = 102 - firstPart;
            std::swap(count, hiddenCount);
        }
        if (action == "prepare") {
            // The hidden page isn't drawn, so its new count waits here until the pages are
            // switched.
            hiddenCount = value;
        } else if (action != "back") {
            // `back` doesn't get here, because its value of 0 isn't a count and would empty the
            // page.
            Grid::Do(action, value);
        }
        // Needed for `prepare` and `back`, which don't pass through Grid::Do.
        hasMoved = true;
    }

    int hiddenCount = 0;
};

/// A long list that is made of a few rows.
class Wrap : public List {
public:
    // Makes two rows more than it takes to cover the view, so that some can move to the other end:
    // a view of 300 with a pitch of 40 gets 10 rows. The names have two digits so that their
    // alphabetical order is the order of their numbers. Real indexes fall from 0 on the way down,
    // so 50 entries need a `minIndex` of -49.
    static constexpr const char* kWords = R"lua(
        function makers.wrap(name, spec)
            local width, pitch = unpack(spec.cell)
            local rows = {
                at = {0, (spec.size[2] - pitch) / 2}, bind = {[name] = "UIWrapContent"},
                UIWrapContent{itemSize = pitch, minIndex = 1 - spec.count},
            }
            for i = 0, math.ceil(spec.size[2] / pitch) + 1 do
                table.insert(rows, square(("row%02d"):format(i), {
                    number = spec.number, size = spec.cell, at = {0, -i * pitch}, depth = 4, bind = name .. "row" .. i,
                }, 0, {collider(width, pitch), UIDragScrollView{}}))
            end
            return square(name, spec, 0, scrollView(spec, rows))
        end)lua";
    // An entry's number is the negated real index: index -4 is entry 4, in the colour of part 5.
    // `rawget` returns nil for a missing row, which ends the loop. The callback is registered
    // before the rows are sorted, so that it can hear of their first placement. The returned
    // function is run by `actions.destroy`, which unregisters the callback before its id is
    // removed.
    static constexpr const char* kScript = R"lua(
        function listen.wrap(control, id, part, Tell, Callback, parts)
            local indexes = {}
            local function Row(i)
                return rawget(parts, "c" .. control.number .. "row" .. i)
            end
            UI.UIWrapContentBridge.RegOnInitializeItem(id, part, Callback(function(row, realIndex)
                indexes[row] = 0 - realIndex
                UI.UIWidgetBridge.SetColor(id, Row(row), unpack(colorOf(control.number, 1 - realIndex)))
            end))
            local i = 0
            while Row(i) do
                local row = i
                UI.UIEventListenerBridge.RegistonClick(id, Row(row), Callback(function()
                    Tell("entry " .. indexes[row])
                end))
                i = i + 1
            end
            UI.UIWrapContentBridge.SortAlphabetically(id, part)
            return function() UI.UIWrapContentBridge.UnRegOnInitializeItem(id, part) end
        end)lua";

    std::string Kind() const override { return "wrap"; }
    // The length is set in the description through `minIndex`, and `listen.wrap` offers no `act`.
    bool IsFixed() const override { return true; }
};

/// Titles that open and close at a touch. Below an open one are its entries.
class Tree : public List {
public:
    // Title n has n entries. Titles have the part n * 10 + 1 and their entries follow, so a title
    // can have nine entries at most before the numbers meet. The loops in the script repeat this
    // 4.
    static constexpr int kTitles = 4;
    // The words below contain the same 50 and 40 as literals, both for the items and for MyTree,
    // so a change has to be made in all of these places.
    static constexpr float kTitleHeight = 50, kEntryHeight = 40;
    // Titles and entries are separate views, each with a part named "body", so the script can use
    // one `body` for both.
    static constexpr const char* kWords = R"lua(
        function makers.tree(name, spec)
            local width = spec.size[1]
            for kind, row in pairs{title = {50, MyTreeTitleItem{}}, entry = {40, MyTreeItem{}}} do
                view(kind .. spec.number, {
                    UIWidget{mWidth = width, mHeight = row[1], mPivot = "eTopLeft"}, row[2],
                    square("body", {number = spec.number, size = {width, row[1]}, at = {width / 2, -row[1] / 2}, depth = 4,
                                    bind = "body"}, 0, {collider(width, row[1]), UIDragScrollView{}}),
                })
            end
            return square(name, spec, 0, scrollView(spec, {
                at = {-width / 2, spec.size[2] / 2}, bind = {[name] = "MyTree"},
                MyTree{itemTitleHeight = 50, itemHeight = 40, uiScrollView = here("..")},
            }))
        end)lua";
    // Build passes all rows with their parents and open states. In the result the titles have the
    // indexes 1 to 4, and the entries of open titles are read from 6 on. Rows can be used again,
    // so a click looks up the current entry; a multiple of 10 is a title, which is toggled before
    // the tree is built again. The item views load later, when the window may be gone, so its `id`
    // is compared before the tree is touched, but `Menus.loads` goes down in either case. The
    // returned function releases the resources loaded under this id.
    static constexpr const char* kScript = R"lua(
        function listen.tree(control, id, part, Tell, Callback)
            local isOpen, entries = {}, {}
            local body = require("Sample.Parts.title" .. control.number).body
            local function Build()
                local offsets, ids, parents, expanded = {}, {}, {}, {}
                local function Add(name, parent)
                    local i = #ids + 1
                    offsets[i], ids[i], parents[i], expanded[i] = 0, name, parent, isOpen[name] == true
                end
                for title = 1, 4 do
                    Add(title .. "", "0")
                    for entry = 1, title do
                        Add(title .. "." .. entry, title .. "")
                    end
                end
                local rows = UI.MyTreeBridge.SetData(id, part, offsets, ids, parents, ids, expanded)
                local next = 6
                local function Show(row, entry)
                    if not entries[row] then
                        UI.UIEventListenerBridge.RegistonClick(row, body, Callback(function()
                            local index = entries[row]
                            Tell("entry " .. index)
                            if index % 10 == 0 then
                                local title = index / 10 .. ""
                                isOpen[title] = not isOpen[title]
                                Build()
                            end
                        end))
                    end
                    entries[row] = entry
                    UI.UIWidgetBridge.SetColor(row, body, unpack(colorOf(control.number, entry + 1)))
                end
                for title = 1, 4 do
                    Show(rows[title], title * 10)
                    for entry = 1, isOpen[title .. ""] and title or 0 do
                        Show(rows[next], title * 10 + entry)
                        next = next + 1
                    end
                end
            end
            local kinds = {"title" .. control.number, "entry" .. control.number}
            Menus.loads = Menus.loads + 1
            UIResFacade.LoadByPath(0, LuaCallBackMgr.RegisterOnce(function(unused)
                Menus.loads = Menus.loads - 1
                UIResFacade.DestroyObject(unused)
                if control.window.id == id then
                    UI.MyTreeBridge.SetTitleAndItemName(id, part, unpack(kinds))
                    Build()
                end
            end), false, kinds, false, id)
            return function() UIResFacade.DestroyResourcesByUid(id) end
        end)lua";

    std::string Kind() const override { return "tree"; }
    // The rows appear only after a load that begins when the window starts.
    bool TakesTime() const override { return true; }
    // The length follows from the open titles, and the script offers no action that changes it.
    bool IsFixed() const override { return true; }
    // Goes past List::Start, as there is no count to fill. The script starts with an empty
    // `isOpen`, so no title may stay open here.
    void Start(Told& told) override {
        Control::Start(told);
        open.clear();
        offset = 0;
        hasMoved = false;
    }
    // Walks down from the content's top, because a row's place depends on the open titles above
    // it. If only title 1 is open, title 2 begins 90 below the start.
    void DrawPanel(Picture& picture, Vec2 center) const override {
        const Rect window = Around(center + at, size);
        float top = window.Top() + offset;
        const auto add = [&](int entry, float height) {
            // Done before the row is added, since a Rect is given by its lower edge.
            top -= height;
            picture.Add(number, entry + 1, Intersection(window, {window.x, top, size.x, height}), true);
        };
        for (int title = 1; title <= kTitles; ++title) {
            add(title * 10, kTitleHeight);
            // A closed title gives a limit of 0, so its entries take no room.
            for (int entry = 1; entry <= (open.contains(title) ? title : 0); ++entry) {
                add(title * 10 + entry, kEntryHeight);
            }
        }
    }
    // Reports the touch as in a list, then toggles a title just as the script does: part 21 tells
    // "entry 20" and switches title 2.
    void Tap(int part, Vec2 point, Told& told) override {
        List::Tap(part, point, told);
        // Without the limit at the bar, the thumb's part 3001 would pass for title 300.
        if (part > 0 && part < kBar && (part - 1) % 10 == 0) {
            const int title = (part - 1) / 10;
            // `erase` returns 0 if the title was closed, so one lookup decides between closing and
            // opening.
            if (open.erase(title) == 0) {
                open.insert(title);
            }
            hasMoved = true;  // The entries may have to come back into view.
        }
    }
    // Applies an event from the script to the model. The number starts after the six characters of
    // "entry ", and `std::stoi` throws if there is none. What Tap tells goes into `none`, as the
    // event has already been reported.
    void Hear(const std::string& event) override {
        Told none;
        Tap(std::stoi(event.substr(6)) + 1, {}, none);
    }
    // Adds the heights of the titles before the wanted one, with their entries if open. If only
    // title 1 is open, part 23 has the top 90 + 50 + 40 = 180. A number that belongs to no title
    // runs through the loop and gives the height of the whole tree.
    float TopOf(int part) const override {
        float top = 0;
        for (int title = 1; title <= kTitles; ++title) {
            const int first = title * 10 + 1;
            // Covers the title and its entries: parts 21 to 23 for title 2, whether it is open or
            // not.
            if (part >= first && part <= first + title) {
                return top + (part > first ? kTitleHeight + static_cast<float>(part - first - 1) * kEntryHeight : 0);
            }
            top += kTitleHeight + (open.contains(title) ? static_cast<float>(title) * kEntryHeight : 0);
        }
        return top;
    }
    float HeightOf(int part) const override { return (part - 1) % 10 == 0 ? kTitleHeight : kEntryHeight; }
    // No title has part 0, so TopOf adds up all rows.
    float Height() const override { return TopOf(0); }

    // The numbers of the open titles, from 1 to kTitles; it must stay in step with `isOpen` in the
    // script.
    std::set<int> open;
};

}  // namespace menus
