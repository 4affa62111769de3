-- Parses a table in the client's text form and returns {types, rows}. Title lines come first, then four header rows
-- (the control row, the names, the types and a free row), then the data. The first cell of each line is a label.
-- Cells cannot contain commas.
local function cellsOf(line)
    local cells = {}
    for cell in line:gmatch(",([^,]*)") do
        cells[#cells + 1] = cell
    end
    return cells
end

return function(text)
    text = text:gsub("\r\n", "\n")  -- as spreadsheets save it
    local types, data = text:match("控制列,.-\n.-\n(.-)\n.-\n(.*)")
    assert(types, "A table lacks its header rows.")
    local rows = {}
    for line in data:gmatch("[^\n]+") do
        rows[#rows + 1] = cellsOf(line)
    end
    return {types = cellsOf(types), rows = rows}
end
