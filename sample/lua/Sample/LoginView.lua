-- The login screen: a click logs in, and the status line shows what the server answers.
local Texts = require("Sample.Texts")
local View = require("Sample.View")
local CLog = ZUroz.Log.CLogLib.CLog
local UILabelBridge = luaBridge.UIBridge.UILabelBridge

LoginView = {view = nil}

function LoginView.SetStatus(text)
    local view = LoginView.view
    if view then
        UILabelBridge.textSet(view.id, view.parts.status, text)
        CLog.InfoU("Status: " .. UILabelBridge.text(view.id, view.parts.status))
    end
end

function LoginView.Open(onShown)
    View.Open("login", luaBridge.load.UIShowFacade.DefaultUI, function(view)
        LoginView.view = view
        LoginView.SetStatus(Texts.notConnected)
        LuaSoundBridgeMgr.BindSlider(view)
        LuaSoundBridgeMgr.SetMusic("lake")
        view:PlayEffect("sparks", "sparks")
        view:OnClick("enter", function()
            if LoginManager.Login() then
                LoginView.SetStatus("Connecting...")
            end
        end)
    end, onShown)
end

function LoginView.Close()
    if LoginView.view then
        LoginView.view:Close()
        LoginView.view = nil
    end
end
