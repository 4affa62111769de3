-- Encodes a table as the "key=value" lines of "buildconfig.txt" and "start_config.txt".
return function(settings)
    local lines = {}
    for key, value in pairs(settings) do
        local text = tostring(value)
        assert(not text:find("[=\n]"), "The value of " .. key .. " has a \"=\" or a line break.")
        lines[#lines + 1] = key .. "=" .. text .. "\n"
    end
    table.sort(lines)
    return table.concat(lines)
end
