-- The login screen. lua/Sample/LoginView.lua drives it. `decoration` is a list of further nodes.
function loginScreen(decoration)
    view("login", {
        UIPanel{},
        backdrop(),
        label("title", {
            text = "Lantern Lake", at = {190, 222}, fontSize = 76,
            fields = {mApplyGradient = true, mGradientTop = {1, 0.98, 0.88, 1}, mGradientBottom = {1, 0.72, 0.4, 1},
                      mEffectStyle = "eShadow", mEffectColor = {0.05, 0.03, 0.12, 0.7}, mEffectDistance = {2, 3}},
        }),
        label("subtitle", {text = "灯 湖 夜 渡", at = {190, 156}, fontSize = 28, color = {1, 0.9, 0.8, 0.85}}),
        window("card", {
            at = {0, -150}, size = {460, 170},
            button("enter", {text = "Enter the world", at = {0, 24}, size = {300, 64}, fontSize = 26, primary = true,
                             bind = "enter"}),
            label("status", {at = {0, -46}, color = colors.faint, bind = "status"}),
        }),
        decoration,
    })
end

loginScreen{}
