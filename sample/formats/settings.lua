-- Encodes a table as the "key=value" lines of "buildconfig.txt" and "start_config.txt".
return function(settings)
    local lines = {}
    for key, value in pairs(settings) do
        lines[#lines + 1] = key .. "=" .. tostring(value) .. "\n"
    end
    table.sort(lines)
    return table.concat(lines)
end
