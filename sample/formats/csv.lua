-- Reads tables in the client's text form. Title lines come first, then four header rows (the control row, the names, the
-- types and a free row), then the data. The first cell of each line is a label. Cells cannot contain commas.
local csv = {}

local isNumeric = {int = true, uint = true, number = true, double = true}

-- Raises an error if the row does not fit the types of its table. `where` is the head of the message.
function csv.checkRow(where, types, row)
    if #row ~= #types then
        error(("%s: A row has %d cells, not %d."):format(where, #row, #types), 0)
    end
    for column, type in ipairs(types) do
        local cell = row[column]
        if isNumeric[type] and cell ~= "" and not tonumber(cell) then
            error(("%s: \"%s\" is in a column for numbers."):format(where, cell), 0)
        end
    end
end

local function cellsOf(line)
    local cells = {}
    for cell in line:gmatch(",([^,]*)") do
        cells[#cells + 1] = cell
    end
    return cells
end

-- Returns {types, rows}. `path` is for error messages.
function csv.parse(text, path)
    local lines, control, rows = {}, nil, {}
    for line in (text .. "\n"):gmatch("(.-)\r?\n") do
        lines[#lines + 1] = line
        control = control or line:find("控制列,", 1, true) and #lines
    end
    assert(control and lines[control + 3], path .. ": The table lacks its header rows.")
    local types = cellsOf(lines[control + 2])
    for i = control + 4, #lines do
        if lines[i] ~= "" then
            rows[#rows + 1] = cellsOf(lines[i])
            csv.checkRow(("%s:%d"):format(path, i), types, rows[#rows])
        end
    end
    return {types = types, rows = rows}
end

return csv
