-- The music of the login screens and of the world, and the sound of the lake.

local BEATS_PER_BAR = 8

-- Adds a loop with a chord for each bar and a plucked melody with an echo. The melody is a list of {beat, key}.
function tune(name, beatSeconds, chords, melody)
    local notes = {}
    for bar, chord in ipairs(chords) do
        for i, key in ipairs(chord) do
            notes[#notes + 1] = {at = ((bar - 1) * BEATS_PER_BAR + (i - 1) / 2) * beatSeconds, key = key, level = 0.15,
                                 attack = 0.9, decay = 2, harmonics = {1, 0.25}}
        end
    end
    for _, note in ipairs(melody) do
        local at, key = note[1] * beatSeconds, note[2]
        notes[#notes + 1] = {at = at, key = key, level = 0.18, decay = 0.7, harmonics = {1, 0.35, 0.12}}
        notes[#notes + 1] = {at = at + 0.75 * beatSeconds, key = key, level = 0.04, attack = 0.03, decay = 0.6}
    end
    sound{name = name, music = true, loop = true, fadeOut = 1.5, seconds = #chords * BEATS_PER_BAR * beatSeconds,
          notes = notes}
end

-- Four bars in D major pentatonic.
tune("lake", 0.6, {{50, 57, 66}, {47, 54, 62}, {43, 55, 62}, {45, 57, 64}}, {
    {0, 74}, {1.5, 78}, {2, 81}, {4, 78}, {5, 76}, {6, 74},
    {8, 71}, {9.5, 74}, {10, 78}, {12, 76}, {14, 74},
    {16, 71}, {17, 74}, {18, 83}, {20, 81}, {21.5, 78}, {22, 74},
    {24, 76}, {26, 69}, {27, 71}, {28, 76},
})

-- The same scale from B, slower and with more silence.
tune("dusk", 0.75, {{47, 54, 62}, {43, 50, 59}, {50, 57, 66}, {45, 52, 61}}, {
    {1, 71}, {2.5, 74}, {4, 76}, {11, 78}, {12, 76}, {13.5, 74},
    {17, 81}, {18.5, 78}, {20, 76}, {27, 69}, {28, 71}, {30, 66},
})

-- Two waves run up the shore. It is silent at both ends, where the loop begins anew.
local smoothed = 0
sound{name = "shore", loop = true, fadeOut = 1.5, seconds = 9, wave = function(seconds)
    local swell = math.sin(seconds / 4.5 * math.pi) ^ 2
    smoothed = smoothed + (random(-1, 1) - smoothed) * (0.05 + 0.2 * swell)
    return 0.3 * smoothed * swell
end}
