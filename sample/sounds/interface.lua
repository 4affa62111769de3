-- The click of buttons.
sound{name = "click", seconds = 0.15, notes = {
    {key = 86, level = 0.35, attack = 0.001, decay = 0.018, harmonics = {1, 0.3}},
    {key = 74, level = 0.25, attack = 0.001, decay = 0.012},
}}
