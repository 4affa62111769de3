-- The music of the grove, and its birds.
tune("blossom", 0.45, {{55, 62, 71}, {52, 59, 67}, {48, 60, 67}, {50, 57, 66}}, {
    {0, 74}, {1, 79}, {2.5, 83}, {4, 81}, {5, 79}, {6, 74},
    {8, 76}, {9.5, 79}, {10.5, 83}, {12, 79}, {14, 76},
    {16, 72}, {17, 76}, {18, 79}, {20, 84}, {21.5, 83}, {22.5, 79},
    {24, 81}, {25.5, 78}, {27, 74}, {28, 69}, {30, 74},
})

-- Each song is {at, key, notes}.
local chirps = {}
for _, song in ipairs{{0.8, 100, 4}, {2.9, 104, 2}, {4.1, 97, 6}, {7.4, 105, 3}, {8.6, 99, 4}, {11.2, 103, 5}} do
    for i = 0, song[3] - 1 do
        table.insert(chirps, {at = song[1] + 0.11 * i, key = song[2] + i % 2 * 3, level = 0.2, attack = 0.015,
                              decay = 0.025})
    end
end
sound{name = "birds", loop = true, fadeOut = 1.5, seconds = 13, notes = chirps}
